import {
  CursorDirection,
  type CursorLike,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { beginParagraphOutside } from "../fields/leaveFieldsAt.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, startOf } from "../positions/positions.ts";
import { findSplitNode, insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { beginSectionAt, sectionBlockOf } from "./breaks.ts";
import { changeGeometry, findChangeFault } from "./changeGeometry.ts";
import type { GeometryChange, GeometryFault } from "./geometry.ts";
import { sectionOf, sectionsBetween, selectedSections } from "./sections.ts";

/** Whether the selection is a single range in the body. */
export function canSetColumns(): boolean {
  const { ranges, first } = editorSelection;
  return ranges.length === 1 && first.from.node.closestRoot.isRoot;
}

/**
 * Sets the columns of the current section. If text is selected, puts it into a section of its own, including all of a
 * partly selected table. If the columns don't fit, changes nothing and returns the reason.
 */
export const setSectionColumns = command(
  { actionName: "setSectionColumns" },
  (cols: GeometryChange["cols"]): GeometryFault | undefined => {
    if (!canSetColumns()) return undefined;
    const changeOf = () => ({ cols });
    const fault = findChangeFault(selectedSections(), changeOf);
    if (fault) return fault;
    return changeGeometry(editorSelection.kind === "text" ? isolateSelection() : selectedSections(), changeOf);
  },
);

/** Inserts section breaks around the selection if necessary, and returns the sections between them. */
function isolateSelection() {
  const [from, to] = [editorSelection.first.from, editorSelection.first.to].map((end) => commandManager.keep(end));
  const following = blockBehind(to!.cursor);
  const last = following.prevSibling!;
  if (!following.isSentinel) beginSectionAt(following, "continuous");
  // The last paragraph of the selection may be split again by the first break.
  const isLast = sectionBlockOf(from!.cursor.node) === last;
  const first = blockFrom(from!.cursor);
  const section = beginSectionAt(first, "continuous");
  editorSelection.selectBetween(ParagraphIdentity.is(first) ? startOf(first) : from!.cursor, to!.cursor);
  return sectionsBetween(section, isLast ? section : sectionOf(last));
}

/** Returns the block after the end of a range, or the end of its section. Splits the paragraph there if necessary. */
function blockBehind(end: CursorLike): ModelTreeNode {
  const block = sectionBlockOf(end.node);
  if (!ParagraphIdentity.is(block)) return block.nextSibling!;
  const hasMark = ParagraphGlyphIdentity.is(end.node) && end.direction === CursorDirection.RIGHT;
  if (hasMark || isAtEndOfParagraph(end)) return beginParagraphOutside(block.tail!) ?? block.nextSibling!;
  const kept = commandManager.keep(end);
  return beginParagraphOutside(findSplitNode(end)) ?? splitAt(kept.cursor);
}

function blockFrom(start: CursorLike): ModelTreeNode {
  const block = sectionBlockOf(start.node);
  if (!ParagraphIdentity.is(block)) return block;
  if (isAtStartOfParagraph(start)) return beginParagraphOutside(block.firstChild!, "prev") ?? block;
  const kept = commandManager.keep(start);
  return beginParagraphOutside(findSplitNode(start), "prev") ?? splitAt(kept.cursor);
}

function splitAt(place: CursorLike): ModelTreeNode {
  editorSelection.setCaret(place);
  return insertParagraphMark()!;
}
