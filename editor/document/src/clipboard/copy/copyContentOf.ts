import {
  type AnchorNode,
  ComplexFieldHyperlinkIdentity,
  type EffectiveCellMeta,
  findCommonParent,
  isPositionMarker,
  type ModelTreeNode,
  type NoteNode,
  ParagraphIdentity,
  type ParagraphNode,
  type Range,
  SectionIdentity,
  type TableCellNode,
  TableIdentity,
  type TableNode,
  TableRowIdentity,
  type TableRowNode,
  TextIdentity,
} from "@zorvy/zizove";
import { assignedCommentRanges, isRemainingTextSelected } from "../../comments/CommentRangeAnchors.ts";
import { linksAround } from "../../editing/markers.ts";
import { lastNodeOf, offsetOf } from "../../positions/positions.ts";
import { selectedCells } from "../../positions/selectedNodes.ts";
import { type IndexRange, isIndexInRange } from "../../positions/TableRect.ts";
import type { Fragment } from "../Fragment.ts";
import { widenRange } from "./widenRange.ts";

/** A child of a paragraph. For a text node, `text` is the copied part. */
export interface CopiedLeaf {
  readonly node: ModelTreeNode;
  readonly text?: string;
}

export interface CopiedParagraph {
  readonly node: ParagraphNode;
  readonly leaves: CopiedLeaf[];
  /** Whether the paragraph mark is copied as well. */
  readonly hasMark: boolean;
}

export interface CopiedTable {
  readonly node: TableNode;
  readonly columns: IndexRange;
  readonly rows: readonly { readonly node: TableRowNode; readonly cells: readonly CopiedCell[] }[];
}

export interface CopiedCell {
  readonly place: EffectiveCellMeta;
  /** The size of the cell within the copy, as in the model: 0 if the cell is covered. */
  colSpan: number;
  rowSpan: number;
  readonly blocks: readonly CopiedBlock[];
}

export type CopiedBlock = CopiedParagraph | CopiedTable;

/**
 * Returns the content of ranges in one story as it is displayed. Excludes text marked as deleted, unless `keepsChanges`
 * is true. All clipboard formats are created from this, so they are consistent. Cells are copied as a rectangle, and
 * links are always complete.
 */
export function copyContentOf(ranges: readonly Range[], keepsChanges = false): CopiedBlock[] {
  const blocks = ranges[0]!.isCellRange ? cellsIn(ranges, keepsChanges) : textIn(widenRange(ranges[0]!), keepsChanges);
  for (const { leaves } of copiedParagraphsOf(blocks)) dropEmptyLinks(leaves);
  return blocks;
}

/** Returns the content of a note in the same format. */
export function noteContentOf(note: NoteNode): CopiedBlock[] {
  return new ContentCollector(false).blocksOf(note);
}

/**
 * Returns the start markers around the first or last node of a range that are copied with the text, even if they are
 * outside the range: those of links, and of comments whose other text is all marked as deleted.
 */
export function copiedMarkersAround(node: ModelTreeNode, range: Range): AnchorNode[] {
  const comments = node.hasAnchorMeta ? assignedCommentRanges(node) : [];
  return [...linksAround(node), ...comments.filter((comment) => isRemainingTextSelected(comment, range))];
}

/** Removes links whose text is all marked as deleted. */
function dropEmptyLinks(leaves: CopiedLeaf[]): void {
  for (const leaf of leaves.splice(0)) {
    const before = leaves.at(-1)?.node;
    if (ComplexFieldHyperlinkIdentity.is(before) && before.end === leaf.node) leaves.pop();
    else leaves.push(leaf);
  }
}

/** Whether the copied content is only text of one paragraph, without its mark. */
export function isOnlyText([first, ...others]: readonly CopiedBlock[]): boolean {
  return !others.length && !("rows" in first!) && !first!.hasMark;
}

/**
 * Whether text after the pasted content begins a new paragraph. The last mark of a story can't be deleted, so if this
 * were always true, pasting over everything would add a paragraph each time.
 */
export function includesLastMark(content: readonly CopiedBlock[]): boolean {
  const last = content.at(-1)!;
  if ("rows" in last) return true;
  const { effectiveGlyphNode: mark } = last.node;
  return last.hasMark && (mark.isParagraphSplitter() || mark.isSectionSplitter());
}

/** Returns whether a copy contains some or all rows of its table, or `undefined` if any columns are missing. */
export function wholeRowsOf({ node, columns, rows }: CopiedTable): Fragment["wholeRows"] {
  if (lacksColumns({ node, columns })) return undefined;
  return rows.length < node.meta.rowsCount ? "some" : "all";
}

/** Whether a copy of a table lacks some of its columns. */
export function lacksColumns({ node, columns }: Pick<CopiedTable, "node" | "columns">): boolean {
  return columns[0] > 0 || columns[1] < columnCountOf(node) - 1;
}

export function columnCountOf({ grid, meta }: TableNode): number {
  return grid?.length ?? meta.colsCount;
}

export function copiedParagraphsOf(blocks: readonly CopiedBlock[]): CopiedParagraph[] {
  return blocks.flatMap((block) =>
    "rows" in block
      ? block.rows.flatMap(({ cells }) => cells.flatMap((cell) => copiedParagraphsOf(cell.blocks)))
      : block,
  );
}

function cellsIn(ranges: readonly Range[], keepsChanges: boolean): CopiedBlock[] {
  const cells = selectedCells(ranges).filter((cell) => cell.effectiveMeta);
  if (!cells.length) return [];
  const columns = [...new Set(cells.map((cell) => cell.effectiveMeta!.gridColumn))];
  const rows = [...new Set(cells.map((cell) => cell.tableRow!))];
  const selected = new Set(cells.map((cell) => cell.effectiveMeta!.visibleNode));
  const read = (cell: TableCellNode) => (selected.has(cell) ? new ContentCollector(keepsChanges).blocksOf(cell) : []);
  return tableOf(rows, [Math.min(...columns), Math.max(...columns)], read, keepsChanges);
}

function textIn(range: Range, keepsChanges: boolean): CopiedBlock[] {
  const [first, last] = [range.from.node, lastNodeOf(range.to.node)];
  let { parent } = findCommonParent(first.effectiveParent!, last.effectiveParent!);
  while (ParagraphIdentity.is(parent) || TableRowIdentity.is(parent) || TableIdentity.is(parent)) {
    parent = parent.parent!;
  }
  const blocks = new ContentCollector(keepsChanges, range).blocksOf(parent);
  const paragraphs = copiedParagraphsOf(blocks);
  for (const start of copiedMarkersAround(first, range)) paragraphs[0]?.leaves.unshift({ node: start });
  for (const { end } of copiedMarkersAround(last, range)) paragraphs.at(-1)?.leaves.push({ node: end });
  return blocks;
}

/** Collects the content of a range or, without one, of whole containers. */
class ContentCollector {
  #state: "before" | "inside" | "after";
  readonly #aroundStart = new Set<ModelTreeNode>();
  readonly #last: ModelTreeNode | undefined;
  /** Content for the next paragraph: markers between blocks, and text whose paragraph mark is deleted. */
  #leaves: CopiedLeaf[] = [];

  constructor(
    private readonly keepsChanges: boolean,
    private readonly range?: Range,
  ) {
    this.#state = range ? "before" : "inside";
    this.#last = range && lastNodeOf(range.to.node);
    for (let node = range?.from.node; node; node = node.effectiveParent) this.#aroundStart.add(node);
  }

  blocksOf(container: ModelTreeNode): CopiedBlock[] {
    const blocks: CopiedBlock[] = [];
    for (const node of this.#reachedIn(container)) {
      if (ParagraphIdentity.is(node)) blocks.push(...this.#paragraph(node));
      else if (TableIdentity.is(node)) blocks.push(...this.#table(node));
      else if (SectionIdentity.is(node)) for (const block of this.blocksOf(node)) blocks.push(block);
      else if (isPositionMarker(node)) this.#leaves.push({ node });
    }
    return blocks;
  }

  *#reachedIn(parent: ModelTreeNode): Generator<ModelTreeNode> {
    for (const node of parent.effectiveChildren) {
      if (this.#state === "after") return;
      if (!node.isSynthetic && (this.#state === "inside" || this.#aroundStart.has(node))) yield node;
    }
  }

  #paragraph(paragraph: ParagraphNode): CopiedParagraph[] {
    const { from, to } = this.range ?? {};
    let hasMark = false;
    for (const node of this.#reachedIn(paragraph)) {
      this.#state = node === this.#last ? "after" : "inside";
      if (node.isSentinel) hasMark = true;
      else if (node.effectiveDel && !this.keepsChanges) continue;
      else if (!TextIdentity.is(node)) this.#leaves.push({ node });
      else {
        const text = node.value.slice(
          node === from?.node ? from.index : 0,
          node === to?.node ? offsetOf(to) : Infinity,
        );
        this.#leaves.push({ node, text });
      }
    }
    const isJoined = !this.keepsChanges && paragraph.effectiveGlyphNode.effectiveDel !== undefined;
    let next = paragraph.effectiveNextSibling;
    while (isPositionMarker(next)) next = next!.effectiveNextSibling;
    if (isJoined && this.#state === "inside" && ParagraphIdentity.is(next)) return [];
    return [{ node: paragraph, leaves: this.#leaves.splice(0), hasMark: hasMark && !isJoined }];
  }

  #table(table: TableNode): CopiedTable[] {
    const contents = new Map<ModelTreeNode, CopiedBlock[]>();
    const rows: TableRowNode[] = [];
    for (const row of this.#reachedIn(table)) {
      for (const cell of this.#reachedIn(row)) contents.set(cell, this.blocksOf(cell));
      if (TableRowIdentity.is(row)) rows.push(row);
    }
    return tableOf(rows, [0, Infinity], (cell) => contents.get(cell) ?? [], this.keepsChanges);
  }
}

/**
 * Returns the copied part of a table, or an empty array if there are no cells. Merged cells that extend beyond it are
 * cut off.
 */
function tableOf(
  all: TableRowNode[],
  columns: IndexRange,
  read: (cell: TableCellNode) => CopiedBlock[],
  keepsChanges: boolean,
): CopiedTable[] {
  const table = all[0]?.table;
  if (!table || (table.effectiveDel && !keepsChanges)) return [];
  const { matrix, rowIndexByRow } = table.display.meta;
  const origins = new Map<EffectiveCellMeta, CopiedCell>();
  const copy = (position: EffectiveCellMeta): CopiedCell => {
    const origin = origins.get(position.origin);
    if (!origin) {
      origins.set(position.origin, { place: position, colSpan: 1, rowSpan: 1, blocks: read(position.visibleNode) });
      return origins.get(position.origin)!;
    }
    const isBelow = position.gridColumn === origin.place.gridColumn;
    if (isBelow) origin.rowSpan++;
    else if (position.rowIndex === origin.place.rowIndex) origin.colSpan++;
    return { place: position, colSpan: isBelow ? origin.colSpan : 0, rowSpan: isBelow ? 0 : 1, blocks: [] };
  };
  const rows = all.flatMap((node) => {
    const places = node.effectiveDel && !keepsChanges ? [] : (matrix[rowIndexByRow.get(node)!] ?? []);
    const cells = places.filter(({ gridColumn }) => isIndexInRange(columns, gridColumn)).map(copy);
    return cells.length ? { node, cells } : [];
  });
  return rows.length ? [{ node: table, columns, rows }] : [];
}
