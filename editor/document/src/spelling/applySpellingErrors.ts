/*
 * Brings the marks on a paragraph's text nodes in line with its current misspelt words. The order
 * matters: all marks are invalidated, those still needed are restored or created, and whatever is
 * still invalid is deleted.
 */
import { runInAction } from "@zorvy/signals";
import {
  type CursorLike,
  type SpellingError,
  type SpellingErrorEntry,
  SpellingErrorIgnoreRange,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import type { PlainText } from "../positions/PlainText.ts";
import type { CheckableWord } from "./checkableWordsOf.ts";

/**
 * Marks the misspelt words of a paragraph, and returns their errors. Removes outdated marks. An error that was marked
 * already keeps its object.
 */
export function applySpellingErrors(misspelt: readonly CheckableWord[], source: PlainText): SpellingError[] {
  return runInAction(() => {
    const nodes = [...source.paragraph.effectiveChildren].filter(TextIdentity.is);
    for (const node of nodes) node.invalidateSpellingErrors();
    const errors = misspelt.map((word) => mark(word, source));
    for (const node of nodes) {
      // Iterates over a copy, because deleting changes the collection being read.
      for (const error of [...node.spellingErrors]) if (error.invalidated) node.deleteSpellingError(error);
    }
    return errors;
  });
}

function mark({ start, end }: CheckableWord, source: PlainText): SpellingError {
  const { from, to } = source.rangeOf(start, end);
  const entry = { from, to, word: source.text.slice(start, end) };
  const nodes = source
    .nodeRangesOf(start, end)
    .map(({ node }) => node)
    .filter(TextIdentity.is);
  const ignored = isIgnored(entry, nodes[0]!);
  // Searching the first node is enough, because an error is added to each text node its word
  // touches. Reusing the object keeps identity comparisons valid, such as the one that leaves out
  // the word being typed. If the ignored state has changed, nothing matches and a new object
  // replaces the old one.
  const known = [...nodes[0]!.spellingErrors].find((error) => error.ignored === ignored && isSame(error.entry, entry));
  const error = known ?? { entry, nodes: new Set(), invalidated: false, ignored };
  for (const node of nodes) node.addSpellingError(error).restoreSpellingError(error);
  return error;
}

function isIgnored(entry: SpellingErrorEntry, node: TextNode): boolean {
  const ranges = node.hasAnchorMeta ? node.anchorMeta.allRefs() : [];
  return ranges.some((range) => range instanceof SpellingErrorIgnoreRange && range.isErrorIgnored(entry));
}

function isSame(a: SpellingErrorEntry, b: SpellingErrorEntry): boolean {
  const isAt = (one: CursorLike, other: CursorLike) => one.node === other.node && one.index === other.index;
  return isAt(a.from, b.from) && isAt(a.to, b.to) && a.word === b.word;
}
