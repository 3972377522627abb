import {
  type CursorLike,
  findAncestor,
  hasVisibleContent,
  isPositionMarker,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { isBlankSection } from "../editing/isBlankSection.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { beginParagraphOutside } from "../fields/leaveFields.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { characterBefore, isAtStartOfParagraph, paragraphOf, startOf } from "../places/places.ts";
import { cutAt, insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { insertBreak } from "../typing/typeText.ts";

export const sectionBreakTypes = ["nextPage", "continuous", "evenPage", "oddPage"] as const;
export type SectionBreakType = (typeof sectionBreakTypes)[number];

/** Pages, columns and sections end only in the text of the body: not in a table, a header or a footer. */
export function canBreak(): boolean {
  const { from, isCellRange } = editorSelection.first;
  return !isCellRange && SectionIdentity.is(paragraphOf(from).parent);
}

/** Ends the page, and the paragraph with it: what begins the next page can be a heading by itself. */
export const insertPageBreak = command({ actionName: "insertPageBreak" }, () => {
  if (!canBreak()) return;
  insertBreak("page");
  endParagraph(characterBefore(editorSelection.caret!)!.from);
});

/** Ends the column. A list item that begins there takes its number along. */
export const insertColumnBreak = command({ actionName: "insertColumnBreak" }, () => {
  if (!canBreak()) return;
  insertBreak("column");
  const { from } = characterBefore(editorSelection.caret!)!;
  if (isListItem(paragraphOf(from)) && isAtStartOfParagraph(from)) endParagraph(from);
});

/**
 * Begins a paragraph at the caret. Where all that the one above keeps is the break, it takes no number: its text has
 * gone on.
 */
function endParagraph(placeOfBreak = editorSelection.caret!): ParagraphNode {
  const isBare = isAtStartOfParagraph(placeOfBreak);
  const next = insertParagraphMark()!;
  const above = next.prevSibling as ParagraphNode;
  if (isBare && isListItem(above)) leaveList([above]);
  return next;
}

/** Begins a new section where the selection begins, which stays selected. */
export const insertSectionBreak = command({ actionName: "insertSectionBreak" }, (type: SectionBreakType) => {
  if (!canBreak()) return;
  const { from, to, isCaret } = editorSelection.first;
  const end = commandManager.keep(to);
  editorSelection.setCaret(from);
  // The break goes before a field in which a selection begins, so that all of the selection is behind it.
  const caret = editorSelection.caret!;
  const first =
    beginParagraphOutside(cutAt(caret), isCaret ? "next" : "prev") ?? wholeParagraphAt(caret) ?? endParagraph();
  beginSectionAt(first, type);
  if (isCaret) editorSelection.setCaret(startOf(first));
  else editorSelection.selectBetween(editorSelection.caret!, end.cursor);
});

/**
 * Returns the paragraph that has all its text after a caret, or `undefined`. The break before it belongs to the
 * paragraph above, or else to a new one without the style of a heading.
 */
function wholeParagraphAt(caret: CursorLike): ParagraphNode | undefined {
  const paragraph = paragraphOf(caret);
  if (!isAtStartOfParagraph(caret) || !hasVisibleContent(paragraph)) return undefined;
  if (paragraph.prevSibling!.isSentinel) edit().addToElement(paragraph, new ParagraphNode(), "prev");
  return paragraph;
}

/** The paragraph or the outermost table of a section in which a node stands. */
export function blockOf(node: ModelTreeNode): ModelTreeNode {
  return findAncestor(node, ({ parent }) => SectionIdentity.is(parent))!;
}

/**
 * Makes a block the first of a section, unless it is that already, within a command. The new section has the pages of
 * the old one, and goes on with its headers, footers and numbers.
 */
export function beginSectionAt(block: ModelTreeNode, type: SectionBreakType): SectionNode {
  const old = block.parent as SectionNode;
  let first = block;
  while (isPositionMarker(first.prevSibling)) first = first.prevSibling!;
  if (first.prevSibling === old.head) return old;
  if (!ParagraphIdentity.is(first.prevSibling)) edit().addToElement(first, new ParagraphNode(), "prev");
  const { plain } = trackingSwitch;
  // The properties of a section are its break, and have to be written even if they say nothing.
  plain.updateElement(old, { unsupported: { __isImplied: undefined } });
  const inherited = { defaultId: undefined, evenId: undefined, firstId: undefined };
  const section = edit().splitElement(first, { header: inherited, footer: inherited }) as SectionNode;
  // In a file the break and the mark that holds it are one: a break that is there for good needs its mark for good.
  if (!old.tail!.ins) plain.updateElement(old.lastChild!.tail!, { ins: undefined, del: undefined });
  plain.updateSectionProperties(section, { type });
  // The first page and the first number stay with the text that the old section began with. Rejecting a tracked break
  // leaves the beginning of the old section.
  const added = isBlankSection(old) && !trackingSwitch.isTracking ? old : section;
  plain.updateSectionProperties(added, { titlePg: false, pgNumType: { start: undefined } });
  return section;
}
