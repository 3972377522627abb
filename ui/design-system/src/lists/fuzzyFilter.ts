import uFuzzy from "@leeoniya/ufuzzy";

export interface FuzzyMatch<Item> {
  item: Item;
  /** Higher is better. */
  score: number;
  /** The index of the match in the item's text. */
  start: number;
}

export interface FuzzyOptions<Item> {
  selector(item: Item): string;
  /** Functions that sort matches with equal scores, tried one after another. Finally, the order of `items` applies. */
  tiebreakers?: readonly ((first: FuzzyMatch<Item>, second: FuzzyMatch<Item>) => number)[];
  /** Whether to append items that differ from the query by one typo per word. */
  typoSearch?: boolean;
  /** The order for an empty query. */
  emptySort?(first: Item, second: Item): number;
}

/** Supports words in all scripts. By default, the library only supports Latin. */
const ANY_SCRIPT: uFuzzy.Options = {
  unicode: true,
  interSplit: "[^\\p{L}\\d']+",
  intraSplit: null,
  interBound: "[^\\p{L}\\d]",
  intraBound: "\\p{L}\\d|\\d\\p{L}|\\p{Ll}\\p{Lu}",
  intraChars: "[\\p{L}\\d']",
  intraContr: "'\\p{L}{1,2}\\b",
};

/**
 * Returns a function that finds the items that contain the letters of a query in the same order, best matches first.
 */
export function fuzzyFilter<Item>(items: readonly Item[], options: FuzzyOptions<Item>): (query: string) => Item[] {
  const { selector, tiebreakers = [], typoSearch, emptySort } = options;
  const texts = items.map((item) => fold(selector(item)));
  const withGaps = new uFuzzy({ ...ANY_SCRIPT, intraIns: Infinity });
  const withTypos = new uFuzzy({ ...ANY_SCRIPT, intraMode: 1 });

  const rank = (search: uFuzzy, needle: string): Item[] => {
    const found = search.info(search.filter(texts, needle) ?? [], texts, needle);
    const matches = found.idx.map((index, at) => ({
      item: items[index]!,
      score: texts[index] === needle ? Infinity : scoreOf(found, at),
      start: found.start[at]!,
    }));
    const compare = (first: FuzzyMatch<Item>, second: FuzzyMatch<Item>) =>
      tiebreakers.reduce((order, tiebreaker) => order || tiebreaker(first, second), second.score - first.score);
    return matches.sort(compare).map(({ item }) => item);
  };

  return (query) => {
    const needle = fold(query.trim());
    if (!needle) return emptySort ? items.toSorted(emptySort) : [...items];
    if (!/[\p{L}\d]/u.test(needle)) return [];
    const matches = rank(withGaps, needle);
    return typoSearch ? [...new Set([...matches, ...rank(withTypos, needle)])] : matches;
  };
}

/** Consecutive letters count most, then a match at the start of the text, then one at the start of a word. */
function scoreOf({ intraIns, interLft2, start }: uFuzzy.Info, at: number): number {
  return (start[at] === 0 ? 2 : 0) + 2 * interLft2[at]! - 5 * intraIns[at]!;
}

/** Removes the dots of "ё" and "İ", which users don't type in a search. */
function fold(text: string): string {
  return text.toLowerCase().replaceAll("ё", "е").replaceAll("i̇", "i").replaceAll("ı", "i");
}
