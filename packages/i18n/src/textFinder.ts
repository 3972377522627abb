import { foldCase } from "./foldCase.ts";

/** Makes alike what a reader takes for the same. Every character keeps its length. */
export function foldText(text: string, ignoreCase: boolean, language?: string): string {
  const plain = text.replace(/[\u00a0\u202f]/g, " ").replaceAll("\u2011", "-");
  return ignoreCase ? foldCase(plain.replaceAll("İ", "i"), language).replaceAll("ς", "σ") : plain;
}

/**
 * Makes what tells where a text first has what is sought, as a reader sees it, from a place on. It gives -1 if there is
 * none.
 */
export function textFinder(sought: string, ignoreCase = true): (text: string, from?: number) => number {
  const part = foldText(sought, ignoreCase);
  let [last, folded] = ["", ""];
  return (text, from = 0) => {
    // Whoever looks for all places asks again and again.
    if (text !== last) folded = foldText((last = text), ignoreCase);
    return folded.indexOf(part, from);
  };
}
