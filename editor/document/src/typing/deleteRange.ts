import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  CommentRangeIdentity,
  ComplexFieldEndIdentity,
  CursorDirection,
  type CursorLike,
  type FieldLockNode,
  findAncestor,
  findCommonParent,
  hasVisibleContent,
  isDisplayedUnsupportedNode,
  isPositionMarker,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  Range,
  SectionIdentity,
  type SectionNode,
  TableCellIdentity,
  TableIdentity,
  TextIdentity,
  type TextNode,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isBlankSection } from "../editing/isBlankSection.ts";
import { findMarkerDestination, isMarker, isNonFormField, isStartMarker, otherMarkerOf } from "../editing/markers.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import {
  cursorAfter,
  cursorBefore,
  endOf,
  offsetOf,
  paragraphOf,
  startOf,
  toCaretPosition,
} from "../positions/positions.ts";
import { compareCursors } from "../positions/rangeBetween.ts";
import { leavesIn, selectedCells } from "../positions/selectedNodes.ts";

/** The position where a range was deleted. */
export interface DeletionGap {
  /** The position before the content marked as deleted. */
  readonly caret: CursorLike;
  /**
   * The exact position for replacement text: inside all links and controls that contained the old text, and before the
   * content marked as deleted.
   */
  readonly position?: CursorLike;
  /** The start markers of comments whose text was all deleted. */
  readonly emptiedMarkers?: readonly ModelTreeNode[];
}

/**
 * Deletes a range within a command, and returns its position. A table is only deleted if the range extends beyond it;
 * otherwise its cells are emptied. Every cell and section keeps its last paragraph. Links, fields, bookmarks and
 * comments are deleted if the range contains them completely.
 */
export function deleteRange(range: Range): CursorLike {
  return deleteToGap(range).caret;
}

/**
 * Deletes a range like `deleteRange`, for inserting other content there. Fields that become empty are kept if `isKept`
 * is true for them. If `isRetyped` is true and only text is deleted, the first text node is kept for the new text, so
 * that concurrent text and carets of other users keep their side of it.
 */
export function deleteToGap(
  range: Range,
  isKept: (field: FieldLockNode) => boolean = () => false,
  isRetyped = false,
): DeletionGap {
  if (range.isCaret) return { caret: range.from };
  if (range.isCellRange) {
    const gaps = selectedCells([range]).map((cell) => deleteToGap(textOf(cell)));
    return {
      ...gaps[0],
      caret: toCaretPosition(gaps[0]!.caret),
      emptiedMarkers: gaps.flatMap(({ emptiedMarkers: emptied = [] }) => emptied),
    };
  }
  const { from, to } = range;
  const leaves = [...leavesIn(range)];
  const tables = wholeTablesIn(range, leaves);
  const isInWholeTable = (node: ModelTreeNode) => tables.size > 0 && findAncestor(node, (above) => tables.has(above));
  const own = leaves.filter((node) => !isInWholeTable(node));
  const caret = commandManager.keep(from);
  const [left, right] = [marksBeside(from), marksBeside(to)];
  const reached = new Set([...left, ...leaves, ...right]);
  const kept = findKeptNodes(own, reached);
  const emptyFields = left.filter(isNonFormField).filter((field) => right.includes(field.end));
  const emptiedFields = emptyFields.filter((field) => !isKept(field));
  const emptied = [...left, ...own].filter((mark) => CommentRangeIdentity.is(mark) && reached.has(mark.end));
  // If the kept field is nested in a deleted one, the new text goes into both.
  const keptField = emptyFields.find(isKept);
  const innerFields = keptField ? emptyFields.slice(0, emptyFields.indexOf(keptField)) : emptiedFields;
  const successor = isRetyped && !innerFields.length ? findReusableText(own, kept, range) : undefined;
  const first = innerFields.at(-1) ?? successor;
  const place = own[0] && commandManager.keep(first ? cursorBefore(first) : insertionStartOf(own, kept, from));
  const marks = own.filter(ParagraphGlyphIdentity.is);
  const paragraphs = marks.map((mark) => mark.parent as ParagraphNode);
  const whole = new Set(paragraphs.filter((node) => !node.isLastParagraph && canDeleteWhole(node, from, kept)));
  // A paragraph mark that is deleted alone is deleted with its section break. Otherwise the break stays with the rest
  // of the section.
  for (const node of own.length > 1 ? paragraphs : []) {
    let above = node.prevSibling;
    while (whole.has(above as ParagraphNode)) above = above!.prevSibling;
    if (node.glyphNode.isSectionSplitter() && ParagraphIdentity.is(above) && canDeleteWhole(node, from, kept))
      whole.add(node);
  }

  // Deleting a whole paragraph would leave the markers of fields that extend beyond it.
  const longFields = [...left, ...own].filter(
    (node) => isNonFormField(node) && node.parent !== node.end.parent && reached.has(node.end),
  );
  for (const node of new Set([...tables, ...emptiedFields, ...longFields])) edit().deleteElement(node);
  for (const node of own.toReversed()) {
    if (node.destroyed || kept.has(node) || node.isSentinel || whole.has(node.parent as ParagraphNode)) continue;
    const start = node === from.node ? offsetOf(from) : 0;
    const end = node === to.node ? offsetOf(to) : node.length;
    if (TextIdentity.is(node) && (node === successor || end - start < node.length))
      edit().deleteText(node, start, end - start);
    else edit().deleteElement(node);
  }
  for (const paragraph of whole) edit().deleteElement(paragraph);
  // In reverse order, so that each paragraph is joined with what is left of all later ones.
  for (const paragraph of paragraphs.reverse()) if (!whole.has(paragraph)) removeMark(paragraph);
  // The position isn't kept through the deletion of its whole paragraph, which moves the markers of comments.
  const isLost = place && !ParagraphIdentity.is(place.cursor.node.parent);
  const inside = isLost && emptied.find((mark) => mark.hasRoot && !CommentRangeIdentity.is(mark.nextSibling));
  const position = inside ? cursorAfter(inside) : place?.cursor;
  return { caret: toCaretPosition(caret.cursor), position, emptiedMarkers: emptied };
}

/**
 * Returns the text node to reuse if all of the text is replaced, and the range contains only text and whole bookmarks.
 * Tracked changes always get a new text node.
 */
function findReusableText(
  leaves: readonly ModelTreeNode[],
  kept: ReadonlySet<ModelTreeNode>,
  { from }: Range,
): TextNode | undefined {
  const first = leaves.find(TextIdentity.is);
  if (!first || trackingSwitch.isTracking || first.ins || first.del) return undefined;
  const isWhole = first !== from.node || offsetOf(from) === 0;
  const goesAlong = (node: ModelTreeNode) =>
    node.parent === first.parent &&
    !kept.has(node) &&
    [TextIdentity, BookmarkIdentity, BookmarkEndIdentity].some((kind) => kind.is(node));
  return isWhole && leaves.every(goesAlong) ? first : undefined;
}

/** Returns the position for new text before the whole range, inside the same markers. */
function insertionStartOf(
  leaves: readonly ModelTreeNode[],
  kept: ReadonlySet<ModelTreeNode>,
  from: CursorLike,
): CursorLike {
  const [first] = leaves as [ModelTreeNode];
  let start = first === from.node ? from : cursorBefore(first);
  for (const node of leaves) {
    if (node.parent!.parent !== first.parent!.parent) break;
    if (!kept.has(node)) continue;
    if (isStartMarker(node) || markerNestingOf(node) > 0) break;
    start = cursorAfter(node);
  }
  return start;
}

/** Returns the range of the whole content of a cell or a story. */
export function contentRangeOf(container: ModelTreeNode): Range {
  const [from, to] = [container.head!, container.tail!];
  const leaves = [...nodesBetween(from, to)].filter(
    ({ parent, isSynthetic }) => !isSynthetic && ParagraphIdentity.is(parent),
  );
  return new Range(cursorBefore(leaves[0]!), cursorAfter(leaves.at(-1)!));
}

/**
 * Returns the range that a user would select as the text of a cell. A form field or content control around all of the
 * text is excluded, so that it remains and can be filled in again.
 */
function textOf(cell: ModelTreeNode): Range {
  const content = contentRangeOf(cell);
  const leaves = [...leavesIn(content)].slice(0, -1);
  const [first, last] = [leaves.findIndex(isText), leaves.findLastIndex(isText)];
  const around = [...leaves.slice(0, first), ...leaves.slice(last + 1)];
  const isForm =
    first > 0 &&
    around.every((node) => isMarker(node) || markerNestingOf(node)) &&
    areMarkersBalanced(around.filter(isRaw));
  return isForm ? new Range(cursorBefore(leaves[first]!), cursorAfter(leaves[last]!)) : content;
}

function isText(node: ModelTreeNode): boolean {
  return node.length > 0 && !ParagraphGlyphIdentity.is(node);
}

function isRaw(node: ModelTreeNode): boolean {
  return node instanceof UnsupportedTreeNode;
}

/** Returns the markers directly outside one end of a range. */
function marksBeside(end: CursorLike): ModelTreeNode[] {
  const isStart = end.direction !== CursorDirection.RIGHT;
  const side = isStart ? "prevSibling" : "nextSibling";
  const marks: ModelTreeNode[] = [];
  if (isStart ? end.index > 0 : end.index < end.node.size) return marks;
  for (let node = end.node[side]; node && !node.length; node = node[side]) if (isMarker(node)) marks.push(node);
  return marks;
}

/** Returns the outermost tables that are completely within a range. */
function wholeTablesIn({ from, to }: Range, leaves: readonly ModelTreeNode[]): Set<ModelTreeNode> {
  const { parent: common } = findCommonParent(from.node, to.node);
  const seen = new Set<ModelTreeNode>();
  const tables = new Set<ModelTreeNode>();
  for (const leaf of leaves) {
    if (!ParagraphGlyphIdentity.is(leaf) || !TableCellIdentity.is(leaf.parent!.parent)) continue;
    for (const table of findCommonParent(common, leaf).chainTo.filter(TableIdentity.is)) {
      if (tables.has(table)) break;
      if (seen.has(table)) continue;
      seen.add(table);
      if (compareCursors(toCaretPosition(from), startOf(table)) > 0 || compareCursors(to, endOf(table)) < 0) continue;
      tables.add(table);
      break;
    }
  }
  return tables;
}

/**
 * Returns the markers whose counterparts aren't deleted. Also returns invisible raw nodes, unless they are all complete
 * pairs.
 */
function findKeptNodes(leaves: readonly ModelTreeNode[], reached: ReadonlySet<ModelTreeNode>): Set<ModelTreeNode> {
  const halves = leaves.filter((node) => isMarker(node) && !reached.has(otherMarkerOf(node) ?? node));
  const raw = leaves.filter((node) => node instanceof UnsupportedTreeNode && !isDisplayedUnsupportedNode(node));
  return new Set(
    areMarkersBalanced(raw) ? halves : [...halves, ...raw.filter((node) => !("figure" in node && node.figure))],
  );
}

/** Whether raw nodes form complete, properly nested pairs. */
export function areMarkersBalanced(raw: readonly ModelTreeNode[]): boolean {
  let depth = 0;
  return raw.every((node) => (depth += markerNestingOf(node)) >= 0) && depth === 0;
}

/** Returns 1 for a raw start marker, -1 for a raw end marker, otherwise 0. */
export function markerNestingOf({ unsupported: { __opens, __closes, __tag, fldCharType } }: ModelTreeNode): number {
  if (__opens || fldCharType === "begin" || /Start$/.test(__tag)) return 1;
  return __closes || fldCharType === "end" || /End$/.test(__tag) ? -1 : 0;
}

/** Whether a node is the end marker of a link, field, bookmark, comment range or content control. */
export function isEndMarker(node: ModelTreeNode): boolean {
  return isMarker(node) ? !isStartMarker(node) : node instanceof UnsupportedTreeNode && markerNestingOf(node) < 0;
}

/** Whether a paragraph whose mark is deleted can be removed as a whole. */
function canDeleteWhole(paragraph: ParagraphNode, from: CursorLike, kept: ReadonlySet<ModelTreeNode>): boolean {
  const isCovered = paragraph !== from.node.parent || (from.node === paragraph.firstChild && offsetOf(from) === 0);
  return isCovered && ![...paragraph.stableChildren].some((node) => kept.has(node));
}

function removeMark(paragraph: ParagraphNode): void {
  const section = paragraph.parent!;
  if (paragraph.isLastInParent && SectionIdentity.is(section) && !section.isLast)
    edit().joinWithNext(section, { keepsPages: isBlankSection(section.nextSibling as SectionNode) });
  joinWithNextParagraph(paragraph);
}

/**
 * Joins a paragraph with the next one, including the markers between them. Before a table, only an empty paragraph can
 * be deleted.
 */
export function joinWithNextParagraph(paragraph: ParagraphNode): void {
  const between: ModelTreeNode[] = [];
  let next = paragraph.nextSibling!;
  for (; isPositionMarker(next); next = next.nextSibling!) between.push(next);
  if (ParagraphIdentity.is(next)) {
    for (const mark of between) trackingSwitch.plain.moveToChildElement(paragraph, mark, "prev");
    edit().joinWithNext(paragraph);
  } else if (TableIdentity.is(next) && !paragraph.isLastParagraph && !hasVisibleContent(paragraph)) {
    // A field that ends in this paragraph must not extend into the table.
    const ends = [...paragraph.stableChildren].filter(
      (node) => ComplexFieldEndIdentity.is(node) && (otherMarkerOf(node) ?? node).parent !== paragraph,
    );
    // Rejecting the deletion couldn't move other content of the paragraph, such as a floating picture, back out of the
    // table.
    const keepsContent = paragraph.hasContent && !paragraph.tail!.ins;
    if (trackingSwitch.isTracking && (ends.length || keepsContent)) {
      edit().joinWithNext(paragraph);
      return;
    }
    for (const end of ends) edit().moveToElement(...findMarkerDestination(end, otherMarkerOf(end)!, paragraph));
    const successor = paragraphOf(startOf(next));
    for (const mark of between.reverse()) trackingSwitch.plain.moveToChildElement(successor, mark);
    while (paragraph.hasContent) trackingSwitch.plain.moveToChildElement(successor, paragraph.tail!.prevSibling!);
    edit().deleteElement(paragraph);
  }
}
