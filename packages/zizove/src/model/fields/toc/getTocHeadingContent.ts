/*
 * Reduces the inline nodes of a heading to text, tabs and breaks. One pass over the visible nodes
 * collects them and joins adjacent text, then the ends are trimmed. A heading without visible text
 * gives an empty array, which tells the caller to leave it out.
 */
import { BreakIdentity, NoBreakHyphenIdentity, TabIdentity, TextIdentity } from "../../../common/identities.ts";
import { isTextNodeBase } from "../../inline/TextNodeBase.ts";
import type { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import { isHiddenOrDeleted } from "../../revisions/isHiddenByRevision.ts";
import type { ResultInline } from "../FieldResultContent.ts";
import type { TocOptions } from "./readTocOptions.ts";

type Mutable<T> = { -readonly [Key in keyof T]: T[Key] };

/**
 * Returns the content of a heading for its table of contents entry: the visible text, with at most one tab unless
 * `preserveTabs` is set.
 */
export function getTocHeadingContent(
  heading: ParagraphNode,
  { preserveTabs, preserveLineBreaks }: TocOptions,
): ResultInline[] {
  const content: Mutable<ResultInline>[] = [];
  let hasTab = false;
  const addText = (value: string) => {
    const last = content.at(-1);
    if (last?.nodeType === "text") last.value += value;
    else content.push({ nodeType: "text", value });
  };
  for (let node = heading.effectiveFirstChild; node; node = node.effectiveNextSibling) {
    if (isHiddenOrDeleted(node) || (isTextNodeBase(node) && node.vanish)) continue;
    if (TextIdentity.is(node)) addText(node.value);
    else if (NoBreakHyphenIdentity.is(node)) addText("\u2011");
    else if (TabIdentity.is(node)) {
      // The first tab stays and later ones become spaces, so "A→b→c" gives "A→b c".
      if (preserveTabs) content.push({ nodeType: "tab" });
      else if (hasTab) addText(" ");
      else content.push({ nodeType: "tab", positionAfterText: true });
      hasTab = true;
    } else if (BreakIdentity.is(node)) {
      // A break without a type counts as a line break. Page and column breaks become spaces even
      // if line breaks are preserved.
      if (preserveLineBreaks && (node.type ?? "textWrapping") === "textWrapping") content.push({ nodeType: "break" });
      else addText(" ");
    }
  }
  if (!content.some((node) => node.nodeType === "text" && node.value.trim())) return [];

  const [first] = content;
  const last = content.at(-1);
  if (first?.nodeType === "text") first.value = first.value.trimStart();
  if (last?.nodeType === "text") last.value = last.value.trimEnd();
  // Trimming can leave an empty text, which must go before the check for a final tab. "A→ " first
  // becomes "A→" and then "A".
  const displayed = content.filter((node) => node.nodeType !== "text" || node.value);
  if (!preserveTabs && displayed.at(-1)?.nodeType === "tab") displayed.pop();
  return displayed;
}
