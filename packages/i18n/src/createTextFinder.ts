import { foldCase } from "./foldCase.ts";

/** Normalises characters that look the same, such as non-breaking spaces. The length of the string stays the same. */
export function foldText(text: string, ignoreCase: boolean, language?: string): string {
  const plain = text.replace(/[\u00a0\u202f]/g, " ").replaceAll("\u2011", "-");
  return ignoreCase ? foldCase(plain.replaceAll("İ", "i"), language).replaceAll("ς", "σ") : plain;
}

/**
 * Returns a function that finds the first occurrence of `sought` in a string, starting at an index, or -1. Characters
 * that look the same are equal.
 */
export function createTextFinder(sought: string, ignoreCase = true): (text: string, from?: number) => number {
  const part = foldText(sought, ignoreCase);
  let [last, folded] = ["", ""];
  return (text, from = 0) => {
    // Cached, because callers that find all occurrences pass the same string repeatedly.
    if (text !== last) folded = foldText((last = text), ignoreCase);
    return folded.indexOf(part, from);
  };
}
