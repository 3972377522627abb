import { compareStructural } from "@zorvy/signals";
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  type CursorLike,
  InsRevisionNode,
  isTextNodeBase,
  ModelTreeNode,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  Range,
  type Snapshot,
  TocIdentity,
  UnsupportedTreeNode,
  type Wrapper,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { isMarker, otherMarkerOf } from "../../editing/markers.ts";
import { placeholderTextAround } from "../../editing/placeholderTextAround.ts";
import { splitTextAtRangeEdges } from "../../editing/splitText.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { findTocPosition } from "../../fields/contents/findTocPosition.ts";
import { leaveToc } from "../../fields/contents/leaveToc.ts";
import { secondHalfDataOf } from "../../instructions/snapshots.ts";
import { isHeading } from "../../lists/clauses.ts";
import { isListItem } from "../../lists/listDefinitions.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import {
  characterAfter,
  cursorAfter,
  cursorBefore,
  endOf,
  isAtStartOfParagraph,
  lastNodeOf,
  paragraphMarkBefore,
  paragraphOf,
  toCaretPosition,
} from "../../positions/positions.ts";
import { isWhollyIn, leavesIn, selectedParagraphs } from "../../positions/selectedNodes.ts";
import { isResolvedInPlace, moveIdOf, revisionsOfMoves, trackAsMove } from "../../tracking/newRevision.ts";
import { areMarkersBalanced, joinWithNextParagraph } from "../../typing/deleteRange.ts";
import { copiedMarkersAround } from "../copy/copyContentOf.ts";
import { copyRangesToModelFragment } from "../copy/copyRanges.ts";
import { widenRange } from "../copy/widenRange.ts";
import { cutRanges } from "../cutRanges.ts";
import { effectiveRunProperties } from "../effectiveProperties.ts";
import { type Fragment, withDescendants } from "../Fragment.ts";
import { insertBlocks } from "../paste/insertBlocks.ts";
import { pasteFragment } from "../paste/pasteFragment.ts";
import {
  hasWholeParagraphs,
  isAtEdgeOfText,
  isEmptyParagraph,
  removeEmptiedParagraph,
  removeNewParagraph,
} from "../wholeParagraphs.ts";
import { isInOrNextTo } from "./isInOrNextTo.ts";
import { canLeaveDeletedCopies, leaveDeletedCopies } from "./leaveDeletedCopies.ts";

/** Inserts a copy of some ranges at a position, and selects it. */
export const copyContentTo = command({ actionName: "copyContent" }, (target: CursorLike, ranges: readonly Range[]) => {
  const fragment = copyRangesToModelFragment(ranges);
  if (!fragment) return;
  editorSelection.setCaret(target);
  pasteFragment(fragment, { selectPasted: true });
});

/**
 * Moves the content of some ranges to a position outside them, and selects it there. While changes are tracked, this is
 * recorded as a deletion and an insertion.
 */
export const moveTextRange = command(
  { actionName: "moveTextRange" },
  (pointed: CursorLike, ranges: readonly Range[]) => {
    if (ranges[0]!.isCaret || ranges.some((range) => isInOrNextTo(range, pointed))) return;
    const selected = widenRange(ranges[0]!);
    const isWhole = hasWholeParagraphs(selected);
    const forParagraphs = isWhole || selected.isCellRange || selected.from.node.parent !== selected.to.node.parent;
    const wanted = leaveToc(pointed, { forParagraphs });
    const target = isWhole && !isEmptyParagraph(paragraphOf(selected.to)) ? removeNewParagraph(wanted) : wanted;
    const staysApart = isWhole && staysApartAt(target, selected);
    const wide = staysApart ? withMark(selected) : selected;
    const adjacent = paragraphOf(target);
    const isThere =
      isInOrNextTo(wide, target) ||
      (isAtStartOfParagraph(target) && paragraphMarkBefore(adjacent) === wide.to.node) ||
      isDirectlyAfter(paragraphOf(wide.from), target) ||
      (isEmptyParagraph(adjacent) && isDirectlyAfter(adjacent, endOf(paragraphOf(wide.to))));
    // There is at most an empty paragraph between the two.
    if (isThere && (staysApart || (isWhole && isEmptyParagraph(adjacent)))) {
      removeEmptiedParagraph(adjacent);
      editorSelection.select([ranges[0]!]);
      return;
    }
    const range = withoutLastMark(wide);
    const position = commandManager.keep(target);
    const emptied = isWhole && !ParagraphGlyphIdentity.is(range.to.node) && (range.to.node.parent as ParagraphNode);
    if (canMoveNodes(range, target)) {
      const list = isItemOfText(adjacent) ? adjacent.numPr.numId : undefined;
      trackAsMove(() => {
        (emptied && staysApart ? moveEnd : moveNodes)(splitTextAtRangeEdges(range), position, staysApart);
        if (isWhole && list) joinList(list);
        if (emptied) removeEmptiedParagraph(emptied);
      });
      return;
    }
    const moved = wide === selected ? ranges : [wide];
    const fragment = copyRangesToModelFragment(moved, !trackingSwitch.isTracking);
    if (!fragment) return;
    if (trackingSwitch.isTracking) removeBookmarks(fragment);
    trackAsMove(() => {
      cutRanges(moved);
      editorSelection.setCaret(position.cursor);
      pasteFragment(fragment, { selectPasted: true, isWhole: staysApart });
      if (emptied) removeEmptiedParagraph(emptied);
    });
  },
);

/** Whether a paragraph is a list item, but not a numbered heading. */
function isItemOfText(paragraph: ParagraphNode): boolean {
  return isListItem(paragraph) && !isHeading(paragraph);
}

/**
 * Lets the moved list items join the list that they are moved into, as pasted ones do. Otherwise both lists would be
 * numbered wrongly, because one may continue or restart the numbers of the other.
 */
function joinList(numId: number): void {
  const paragraphs = selectedParagraphs();
  const [first] = paragraphs as [ParagraphNode];
  const listOf = ({ styles }: ParagraphNode) => styles.ownStyles.getOwnParagraphStyle("numPr.numId");
  const old = isItemOfText(first) && listOf(first);
  if (!old || old === numId) return;
  for (const paragraph of paragraphs) {
    if (listOf(paragraph) === old) trackingSwitch.plain.updateParagraphStyles(paragraph, { numPr: { numId } });
  }
}

/** Removes bookmarks from a copy. The original ones are moved to the remaining text when the move is resolved. */
function removeBookmarks({ blocks }: Fragment): void {
  const isBookmark = ({ _typeName: type }: Snapshot) =>
    type === BookmarkIdentity._typeName || type === BookmarkEndIdentity._typeName;
  for (const node of withDescendants(blocks))
    node.children &&= node.children.filter((child: Snapshot) => !isBookmark(child));
}

/**
 * Whether whole paragraphs stay separate at a position. Without their last mark, they are joined with text around them,
 * and so is a single one in an empty paragraph.
 */
function staysApartAt(position: CursorLike, { from, to }: Range): boolean {
  const isSingle = from.node.parent === to.node.parent;
  return (
    ParagraphGlyphIdentity.is(to.node) ||
    isAtEdgeOfText(position) ||
    (!isSingle && isEmptyParagraph(paragraphOf(position)))
  );
}

/** Adds the last mark to whole paragraphs, unless it is the last one of a story or section. */
function withMark(range: Range): Range {
  const { node: mark } = characterAfter(range.to).from;
  const isSelected = ParagraphGlyphIdentity.is(range.to.node);
  return !isSelected && ParagraphGlyphIdentity.is(mark) && mark.isParagraphSplitter()
    ? new Range(range.from, cursorAfter(mark))
    : range;
}

/** Whether a paragraph directly follows the one that ends at a position. */
function isDirectlyAfter(paragraph: ParagraphNode, position: CursorLike): boolean {
  return paragraphMarkBefore(paragraph) === characterAfter(position).from.node;
}

/** Excludes the last mark of a story, which can neither be moved nor copied. */
function withoutLastMark(range: Range): Range {
  const { from, to } = range;
  const { node: mark } = to;
  if (!ParagraphGlyphIdentity.is(mark) || mark.isParagraphSplitter() || mark.isSectionSplitter()) return range;
  return mark !== from.node && mark.parent!.childrenCount > 1 ? new Range(from, cursorAfter(mark.prevSibling!)) : range;
}

/**
 * Whether the nodes themselves can be moved: if they are siblings, contain only complete pairs of markers, and don't
 * replace placeholder text.
 */
function canMoveNodes(range: Range, target: CursorLike): boolean {
  const { from, to } = range;
  if (range.isCellRange || placeholderTextAround(target.node)) return false;
  const last = to.node.parent as ParagraphNode;
  if (from.node.parent!.parent !== last.parent || from.node.closestRoot !== target.node.closestRoot) return false;
  if (ParagraphGlyphIdentity.is(to.node) && last.isLastParagraph) return false;
  const leaves = new Set(leavesIn(range));
  // While changes are tracked, splitting a paragraph at its end doesn't create a mark that can be moved.
  const beginsWithMark = ParagraphGlyphIdentity.is(characterAfter(from).from.node);
  if (trackingSwitch.isTracking && (beginsWithMark || !canLeaveDeletedCopies([...leaves]) || splitsMove(range)))
    return false;
  if ([...leaves].some(TocIdentity.is) && findTocPosition(target) !== target) return false;
  const isWhole = (mark: ModelTreeNode) => leaves.has(mark) && leaves.has(otherMarkerOf(mark) ?? mark);
  const raw = [...leaves].filter((node) => node instanceof UnsupportedTreeNode);
  const around = [from.node, lastNodeOf(to.node)].flatMap((edge) => copiedMarkersAround(edge, range));
  const marks = [...[...leaves].filter(isMarker), ...around];
  return marks.every(isWhole) && areMarkersBalanced(raw);
}

/**
 * Whether a range contains only part of the text that an earlier tracked move has inserted. Rejecting that move could
 * move the text between the two parts as well.
 */
function splitsMove(range: Range): boolean {
  const isWhole = isWhollyIn(range);
  const moves = [...leavesIn(range)].flatMap(({ ins }) => (ins && !isResolvedInPlace(ins) && moveIdOf(ins)) || []);
  return (
    moves.length > 0 &&
    revisionsOfMoves(moves).some(
      (mark) => InsRevisionNode.is(mark) && !isResolvedInPlace(mark) && !isWhole(mark.getTreeNode()!),
    )
  );
}

/** Moves the last paragraphs of a story. They get a new mark, because the last one can't be moved. */
function moveEnd(range: Range, target: { cursor: CursorLike }): void {
  const last = range.to.node.parent as ParagraphNode;
  // With the id of the last paragraph, both could have a formatting change with the same id.
  const data = secondHalfDataOf(last, crypto.randomUUID());
  const line = ModelTreeNode.from({ ...data, _typeName: last._typeName }) as ParagraphNode;
  const places = insertBlocks(toCaretPosition(target.cursor), {
    blocks: [line],
    leaves: [],
    looks: new Map(),
    staysApart: true,
  });
  const [start, behindLine] = places.map((position) => commandManager.keep(position));
  moveNodes(range, start!);
  editorSelection.selectBetween(editorSelection.first.from, behindLine!.cursor);
}

function moveNodes({ from, to }: Range, target: { cursor: CursorLike }, staysApart = false): void {
  const [first, last] = [from.node, lastNodeOf(to.node)];
  const hasMark = ParagraphGlyphIdentity.is(last);
  const head = first.parent as ParagraphNode;
  const isOneLine = !hasMark && head === last.parent;
  // The rest of the first paragraph becomes a paragraph of its own, and the text before and after the range is joined.
  const isSplit = !isOneLine && first !== head.firstChild;
  const end = commandManager.keep(cursorAfter(last));
  const firstBlock = isSplit ? edit().splitElement(first) : head;
  const lastParagraph = end.cursor.node.parent as ParagraphNode;
  const blocks = isOneLine ? [] : siblings(firstBlock, hasMark ? lastParagraph : lastParagraph.prevSibling!);
  const leaves = hasMark ? [] : siblings(isOneLine ? first : lastParagraph.firstChild!, last);
  if (trackingSwitch.isTracking) for (const nodes of [blocks, leaves]) leaveDeletedCopies(nodes);
  removeFromControls(blocks, paragraphOf(target.cursor));
  const gap = commandManager.keep(cursorBefore(head.tail!));
  const looks = new Map(leaves.filter(isTextNodeBase).map(({ _id, styles }) => [_id, effectiveRunProperties(styles)]));
  const tabStops = { tabs: lastParagraph.tabs, ind: lastParagraph.styles.ownStyles.getOwnParagraphStyle("ind") };
  const insertion = { blocks, leaves, looks, tabStops, staysApart };
  const places = insertBlocks(toCaretPosition(target.cursor), insertion).map((position) =>
    commandManager.keep(position),
  );
  if (isSplit) joinWithNextParagraph(gap.cursor.node.parent as ParagraphNode);
  editorSelection.selectBetween(places[0]!.cursor, places[1]!.cursor);
}

/**
 * Removes blocks from a content control if other blocks of it aren't moved. Otherwise the control would extend over
 * everything between them.
 */
function removeFromControls(blocks: readonly ModelTreeNode[], target: ModelTreeNode): void {
  const controlsOf = (block: ModelTreeNode | undefined): readonly Wrapper[] => block?.unsupported.__tags ?? [];
  const staying = [blocks[0]?.prevSibling, blocks.at(-1)?.nextSibling].flatMap(controlsOf);
  const isIn = (control: Wrapper, controls: readonly Wrapper[]) =>
    controls.some((other) => compareStructural(control, other));
  for (const block of blocks) {
    const isLeft = controlsOf(block).some((control) => isIn(control, staying) && !isIn(control, controlsOf(target)));
    if (isLeft) trackingSwitch.plain.updateElement(block, { unsupported: { __tags: undefined } });
  }
}

function siblings(first: ModelTreeNode, last: ModelTreeNode): ModelTreeNode[] {
  const nodes = [first];
  while (nodes.at(-1) !== last) nodes.push(nodes.at(-1)!.nextSibling!);
  return nodes;
}
