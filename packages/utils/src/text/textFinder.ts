import { foldText, hasSameI } from "./foldText.ts";

/** Makes what tells where a text first has what is sought, as a reader sees it, from a place on. It gives -1 if there is none. */
export function textFinder(sought: string, ignoreCase = true): (text: string, from?: number) => number {
  const part = foldText(sought, ignoreCase);
  let [last, folded] = ["", ""];
  return (text, from = 0) => {
    // Whoever looks for all places asks again and again.
    if (text !== last) folded = foldText((last = text), ignoreCase);
    let at = folded.indexOf(part, from);
    while (at >= 0 && ignoreCase && !hasSameI(text, sought, at)) at = folded.indexOf(part, at + 1);
    return at;
  };
}
