import { BreakIdentity, type Snapshot, TabIdentity, TextIdentity } from "@zorvy/zizove";
import { removeInvalidCharacters } from "../../typing/typeText.ts";
import { type Fragment, newParagraph } from "../Fragment.ts";

/** Converts text to a fragment with a paragraph for each line. */
export function textToFragment(text: string): Fragment {
  const blocks = text.split(/\r\n|[\r\n\u2029]/).map((line) => newParagraph(leavesOfText(line)));
  return { blocks, inlineLastParagraph: true, lists: {}, images: {} };
}

/** Converts a line of external text to nodes. Removes characters that are invalid in files. */
export function leavesOfText(line: string): Snapshot[] {
  const pieces = removeInvalidCharacters(line).split(/([\t\v\u2028])/);
  return pieces.filter(Boolean).map((value) => {
    if (value === "\t") return { _typeName: TabIdentity._typeName };
    return /^[\v\u2028]/.test(value)
      ? { _typeName: BreakIdentity._typeName }
      : { _typeName: TextIdentity._typeName, value };
  });
}
