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
import { beginParagraphOutside } from "../fields/leaveFieldsAt.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterBefore, isAtStartOfParagraph, paragraphOf, startOf } from "../positions/positions.ts";
import { findSplitNode, insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { insertBreak } from "../typing/typeText.ts";

export const sectionBreakTypes = ["nextPage", "continuous", "evenPage", "oddPage"] as const;
export type SectionBreakType = (typeof sectionBreakTypes)[number];

/** Whether a page, column or section break can be inserted: only in the body, outside tables. */
export function canInsertBreak(): boolean {
  const { from, isCellRange } = editorSelection.first;
  return !isCellRange && SectionIdentity.is(paragraphOf(from).parent);
}

/** Inserts a page break and ends the paragraph, so that the text on the next page can be a separate heading. */
export const insertPageBreak = command({ actionName: "insertPageBreak" }, () => {
  if (!canInsertBreak()) return;
  insertBreak("page");
  endParagraph(characterBefore(editorSelection.caret!)!.from);
});

/**
 * Inserts a column break. If it is before the text of a list item, the item moves to the next column with its number.
 */
export const insertColumnBreak = command({ actionName: "insertColumnBreak" }, () => {
  if (!canInsertBreak()) return;
  insertBreak("column");
  const { from } = characterBefore(editorSelection.caret!)!;
  if (isListItem(paragraphOf(from)) && isAtStartOfParagraph(from)) endParagraph(from);
});

/**
 * Begins a new paragraph at the caret. If the previous paragraph only contains the break, its list number is removed.
 */
function endParagraph(placeOfBreak = editorSelection.caret!): ParagraphNode {
  const isBare = isAtStartOfParagraph(placeOfBreak);
  const next = insertParagraphMark()!;
  const above = next.prevSibling as ParagraphNode;
  if (isBare && isListItem(above)) leaveList([above]);
  return next;
}

/** Begins a new section at the start of the selection, which stays selected. */
export const insertSectionBreak = command({ actionName: "insertSectionBreak" }, (type: SectionBreakType) => {
  if (!canInsertBreak()) return;
  const { from, to, isCaret } = editorSelection.first;
  const end = commandManager.keep(to);
  editorSelection.setCaret(from);
  // If the selection begins in a field, the break goes before that field, so that the whole selection is in the new
  // section.
  const caret = editorSelection.caret!;
  const first =
    beginParagraphOutside(findSplitNode(caret), isCaret ? "next" : "prev") ??
    paragraphStartingAt(caret) ??
    endParagraph();
  beginSectionAt(first, type);
  if (isCaret) editorSelection.setCaret(startOf(first));
  else editorSelection.selectBetween(editorSelection.caret!, end.cursor);
});

/**
 * Returns the paragraph if the caret is before all its text, otherwise `undefined`. Inserts an empty paragraph for the
 * section break if there is none before.
 */
function paragraphStartingAt(caret: CursorLike): ParagraphNode | undefined {
  const paragraph = paragraphOf(caret);
  if (!isAtStartOfParagraph(caret) || !hasVisibleContent(paragraph)) return undefined;
  if (paragraph.prevSibling!.isSentinel) edit().addToElement(paragraph, new ParagraphNode(), "prev");
  return paragraph;
}

/** Returns the paragraph or outermost table of a section that contains a node. */
export function sectionBlockOf(node: ModelTreeNode): ModelTreeNode {
  return findAncestor(node, ({ parent }) => SectionIdentity.is(parent))!;
}

/**
 * Makes a block the first one of a section, within a command. The new section has the same page setup, and inherits
 * headers, footers and page numbers.
 */
export function beginSectionAt(block: ModelTreeNode, type: SectionBreakType): SectionNode {
  const old = block.parent as SectionNode;
  let first = block;
  while (isPositionMarker(first.prevSibling)) first = first.prevSibling!;
  if (first.prevSibling === old.head) return old;
  if (!ParagraphIdentity.is(first.prevSibling)) edit().addToElement(first, new ParagraphNode(), "prev");
  const { plain } = trackingSwitch;
  // A section's properties represent its break, so they must be saved even if they are empty.
  plain.updateElement(old, { unsupported: { __isImplied: undefined } });
  const inherited = { defaultId: undefined, evenId: undefined, firstId: undefined };
  const section = edit().splitElement(first, { header: inherited, footer: inherited }) as SectionNode;
  // In a file, the section break is stored in a paragraph mark. If the break isn't a revision, its mark can't be one
  // either.
  if (!old.tail!.ins) plain.updateElement(old.lastChild!.tail!, { ins: undefined, del: undefined });
  plain.updateSectionProperties(section, { type });
  // Settings of the first page and page number stay with the text at the start of the old section. While changes are
  // tracked, they stay with the first section, because rejecting the break keeps that.
  const added = isBlankSection(old) && !trackingSwitch.isTracking ? old : section;
  plain.updateSectionProperties(added, { titlePg: false, pgNumType: { start: undefined } });
  return section;
}
