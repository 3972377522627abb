import uFuzzy from "@leeoniya/ufuzzy";

export interface FuzzyMatch<Item> {
  item: Item;
  /** Higher is better. */
  score: number;
  /** Where in the item's text the match begins. */
  start: number;
}

export interface FuzzyOptions<Item> {
  selector(item: Item): string;
  /** They order equal scores, each in its turn. After them the order of the list holds. */
  tiebreakers?: readonly ((first: FuzzyMatch<Item>, second: FuzzyMatch<Item>) => number)[];
  /** Adds, after the matches, what differs from the query by one slip in each word. */
  typoSearch?: boolean;
  /** The order for an empty query. */
  emptySort?(first: Item, second: Item): number;
}

/** Lets words be of any alphabet. By itself the library knows only the Latin one. */
const ANY_SCRIPT: uFuzzy.Options = {
  unicode: true,
  interSplit: "[^\\p{L}\\d']+",
  intraSplit: null,
  interBound: "[^\\p{L}\\d]",
  intraBound: "\\p{L}\\d|\\d\\p{L}|\\p{Ll}\\p{Lu}",
  intraChars: "[\\p{L}\\d']",
  intraContr: "'\\p{L}{1,2}\\b",
};

/** Returns a function from a query to the items that have its letters in their order, the best first. */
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

/** Letters that stand together count most, then beginning the text, then beginning a word. */
function scoreOf({ intraIns, interLft2, start }: uFuzzy.Info, at: number): number {
  return (start[at] === 0 ? 2 : 0) + 2 * interLft2[at]! - 5 * intraIns[at]!;
}

/** Nobody types the dots of "ё" or "İ" to find something. */
function fold(text: string): string {
  return text.toLowerCase().replaceAll("ё", "е").replaceAll("i̇", "i").replaceAll("ı", "i");
}
