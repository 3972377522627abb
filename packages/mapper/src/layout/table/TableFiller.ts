/*
 * Lays out table rows one at a time and turns the chosen ones into a finished block with
 * positions. A caller takes rows from `next`, may swap the last one for the part that `split`
 * returns, and passes the list to `finish`. Rows hold provisional cells until then, because the
 * final height of a merged cell depends on the rows below it. If rows are left over, `finish`
 * returns a place with the next row and the cells that were cut, from which another filler can
 * continue.
 */
import {
  type EffectiveCellMeta,
  ParagraphIdentity,
  type TableCellNode,
  type TableNode,
  type TableRowNode,
} from "@zorvy/zizove";
import { type Anchored, moveAnchored } from "../floats/Anchored.ts";
import { firstBlock } from "../flow/blocks.ts";
import type { FinishedBlock } from "../flow/FinishedBlock.ts";
import { beginningOf, type FlowPlace, type TablePlace } from "../flow/FlowPlace.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { CellLayout, RowLayout, TableLayout } from "../PageLayout.ts";
import { findColumnWidths } from "./columnWidths.ts";

/** A row that was laid out to see how high it is. */
export interface PendingRow {
  readonly node: TableRowNode;
  readonly index: number;
  readonly height: number;
  /** Whether the table may be divided below the row. */
  readonly mayEnd: boolean;
  readonly isRepeated: boolean;
  /** Whether the row goes on elsewhere. */
  readonly isSplit: boolean;
  /** The room of the border above the row, and of the one that ends the table below it. */
  readonly borderAbove: number;
  readonly borderBelow: number;
  /** The cells that begin here. */
  readonly cells: readonly PendingCell[];
}

/**
 * A cell as laid out in the row where it begins. `x` is relative to the left edge of the table,
 * and `lastRow` is an index in the matrix, not in the list of pending rows.
 */
interface PendingCell {
  readonly node: TableCellNode;
  readonly x: number;
  readonly width: number;
  readonly lastRow: number;
  /** Where its text begins here; nothing when all of it stands elsewhere. */
  readonly from: FlowPlace | undefined;
  readonly content: FilledFlow;
  /** The height of the text with the margins around it. */
  readonly height: number;
}

const nothing: FilledFlow = {
  blocks: [],
  height: 0,
  rest: undefined,
  endedBy: undefined,
  lastRead: undefined,
  anchored: [],
};
const noCells: TablePlace["cells"] = new Map();

/** Lays out the rows of a table that stand in one place, one after the other. */
export class TableFiller {
  readonly #widths: readonly number[];
  readonly #matrix: readonly (readonly EffectiveCellMeta[])[];
  readonly #headerCount: number;
  /** The rows that head the continuation and are still to come. */
  #headersLeft: number;
  #row: number;
  /** The cells that reach into the next row, with the height that they have had so far. */
  #open: { cell: PendingCell; height: number }[] = [];

  constructor(
    private readonly tools: FlowTools,
    readonly node: TableNode,
    private readonly y: number,
    private readonly available: number,
    private readonly start: TablePlace | undefined,
  ) {
    this.#widths = findColumnWidths(node, available);
    this.#matrix = node.effectiveMatrix;
    this.#headerCount = countHeaders(this.#matrix);
    this.#row = start?.row ?? 0;
    // Headers are repeated only if the continuation starts below them. With two header rows, a
    // start at row 5 repeats both, but a start at row 1 is still inside the header and repeats
    // none.
    this.#headersLeft = this.#row >= this.#headerCount ? this.#headerCount : 0;
    if (!start) this.#headersLeft = 0;
  }

  /** The next row, whole. */
  next(): PendingRow | undefined {
    if (this.#headersLeft) {
      const row = this.#layOutRow(this.#headerCount - this.#headersLeft--, true);
      // Merged header cells must not add to the height of the body rows that follow, whose indexes
      // don't continue those of the headers.
      if (!this.#headersLeft) this.#open = [];
      return row;
    }
    return this.#row < this.#matrix.length ? this.#layOutRow(this.#row++, false) : undefined;
  }

  #layOutRow(index: number, isRepeated: boolean): PendingRow {
    const places = this.#matrix[index]!;
    const node = places[0]!.positionNode.tableRow!;
    // Only the row at which the continuation starts takes up cells that were cut. A repeated
    // header is laid out from its beginning again.
    const begun = isRepeated || index !== this.start?.row ? noCells : this.start.cells;
    const cells: PendingCell[] = [];
    let column = node.styles.getTableRowStyle("gridBefore") ?? 0;
    let x = 0;
    for (let index = 0; index < column; index++) x += this.#widths[index] ?? 0;
    for (const place of places) {
      const width = this.#widths[column++] ?? 0;
      const { origin } = place;
      const cell = origin.positionNode;
      // A merged cell fills several places of the matrix but is laid out once, at its first
      // column, in its first row or in the row where it is continued.
      const beginsHere = origin.colIndex === place.colIndex && (origin.rowIndex === index || begun.has(cell));
      if (beginsHere) {
        let full = 0;
        // `column` has already moved on, so the first column of the cell is `column - 1`.
        for (let next = 0; next < origin.columns; next++) full += this.#widths[column - 1 + next] ?? 0;
        // A key with the value `undefined` means that the cell goes on without text. `has` tells
        // this apart from a cell that wasn't cut, which starts with its first block.
        const from = begun.has(cell) ? begun.get(cell) : firstPlace(cell);
        cells.push(this.#layOutCell(cell, x, full, origin.rowIndex + origin.rows - 1, from, Number.POSITIVE_INFINITY));
      }
      x += width;
    }

    let height = 0;
    // Only cells that end in this row determine its height. Those that reach further down wait in
    // `#open` for their last row.
    for (const cell of cells) if (cell.lastRow === index) height = Math.max(height, cell.height);
    // The last row of a merged cell has to provide what the rows above it lacked. A cell of height
    // 100 that has had 70 so far needs 30 here.
    for (const { cell, height: had } of this.#open) {
      if (cell.lastRow === index) height = Math.max(height, cell.height - had);
    }
    const borderAbove = thickestBorder(cells, "top");
    const borderBelow = index === this.#matrix.length - 1 ? thickestBorder(cells, "bottom") : 0;
    height += borderAbove + borderBelow;
    const asked = node.height ?? 0;
    // An exact height applies even if the text is higher. Otherwise the height is a minimum, which
    // isn't asked for again in a row that takes up cut cells.
    if (node.heightRule === "exact" && asked) height = asked;
    else if (!begun.size) height = Math.max(height, asked);

    this.#open = [...this.#open, ...cells.map((cell) => ({ cell, height: 0 }))]
      .filter(({ cell }) => cell.lastRow > index)
      .map((open) => ({ cell: open.cell, height: open.height + height }));
    const isHeader = index < this.#headerCount;
    return {
      node,
      index,
      height,
      mayEnd: !isHeader && !cells.every(({ node }) => this.#keepsNext(node)),
      isRepeated,
      isSplit: false,
      borderAbove,
      borderBelow,
      cells,
    };
  }

  #layOutCell(
    node: TableCellNode,
    x: number,
    width: number,
    lastRow: number,
    from: FlowPlace | undefined,
    height: number,
  ): PendingCell {
    const { start, end, top, bottom } = node.tcMar;
    const room = { width: Math.max(1, width - start - end), height: height - top - bottom };
    const content = from ? this.tools.fill(from, room) : nothing;
    return { node, x, width, lastRow, from, content, height: content.height + top + bottom };
  }

  #keepsNext(cell: TableCellNode): boolean {
    const first = firstBlock(cell);
    return ParagraphIdentity.is(first) && this.tools.paragraphs.read(first).format.keepNext;
  }

  /** The part of a row that fits into a height. Nothing when the row has to stay whole, unless it must begin here. */
  split(row: PendingRow, height: number, mustBegin: boolean): PendingRow | undefined {
    const isExact = row.node.heightRule === "exact";
    const staysWhole = isExact || row.isRepeated || row.node.styles.getTableRowStyle("cantSplit") === true;
    if (staysWhole && !mustBegin) return undefined;
    // An exact row that must begin here is returned undivided, even if it is higher than the room.
    if (isExact) return row;
    const cells: PendingCell[] = [];
    let used = 0;
    const borders = row.borderAbove + row.borderBelow;
    for (const { node, x, width, lastRow, from } of row.cells) {
      const cell = this.#layOutCell(node, x, width, lastRow, from, height - borders);
      cells.push(cell);
      used = Math.max(used, cell.height + borders);
    }
    if (used > height && !mustBegin) return undefined;
    return { ...row, cells, height: used, isSplit: true, mayEnd: true };
  }

  /**
   * Needs at least one row. The rows must be in the order in which `next` returned them, since the
   * last row of a merged cell is found by counting on from its first.
   */
  finish(rows: readonly PendingRow[]): FinishedBlock<TableLayout> {
    const last = rows.at(-1)!;
    const open = new Map<TableCellNode, FlowPlace | undefined>();
    const tops: number[] = [];
    let height = 0;
    for (const row of rows) {
      tops.push(height);
      height += row.height;
    }
    const layouts: RowLayout[] = [];
    const anchored: Anchored[] = [];
    const tableX = this.#x();
    for (const [place, row] of rows.entries()) {
      const cells: CellLayout[] = [];
      for (const pending of row.cells) {
        // A cell is cut if it reaches below the last row, or ends in a last row that is itself
        // divided. It is then filled again, up to the bottom of the last row, and what remains is
        // kept for the continuation.
        const isCut =
          !row.isRepeated && (pending.lastRow > last.index || (last.isSplit && pending.lastRow >= last.index));
        const lastPlace = isCut ? rows.length - 1 : place + pending.lastRow - row.index;
        const bottom = tops[lastPlace]! + rows[lastPlace]!.height;
        let cell = pending;
        if (isCut) {
          cell = this.#layOutCell(
            pending.node,
            pending.x,
            pending.width,
            pending.lastRow,
            pending.from,
            bottom - tops[place]!,
          );
          open.set(cell.node, cell.content.rest);
        }
        const finished = finishCell(cell, bottom - tops[place]!, row.borderAbove);
        cells.push(finished);
        for (const inCell of cell.content.anchored) {
          const x = tableX + cell.x + finished.content.x;
          const y = this.y + tops[place]! + finished.content.y;
          anchored.push({ ...moveAnchored(inCell, x, y), isInCell: true });
        }
      }
      const { node, height, isRepeated } = row;
      layouts.push({ node, y: tops[place]!, height, isRepeated, cells });
    }
    const { node, y } = this;
    // A divided row comes again in the continuation, a whole one doesn't: after row 4 the table
    // goes on at row 4 or 5.
    const next = last.isSplit ? last.index : last.index + 1;
    return {
      block: { kind: "table", node, x: tableX, y, width: this.#width, height, rows: layouts },
      rest: next < this.#matrix.length ? { block: node, row: next, cells: open } : undefined,
      anchored,
    };
  }

  get #width(): number {
    let width = 0;
    for (const column of this.#widths) width += column;
    return width;
  }

  /**
   * A table wider than the room has a negative `free`, so a centered one extends beyond both
   * sides: 700 in 600 starts at -50.
   */
  #x(): number {
    const alignment = this.node.styles.getTableStyle("jc");
    const free = this.available - this.#width;
    if (alignment === "center") return free / 2;
    return alignment === "end" || alignment === "right" ? free : this.node.indent;
  }
}

function firstPlace(cell: TableCellNode): FlowPlace | undefined {
  const first = firstBlock(cell);
  return first && beginningOf(first);
}

function finishCell({ node, x, width, content }: PendingCell, height: number, border: number): CellLayout {
  const { start, end, top, bottom } = node.tcMar;
  // Text that is too high stays at the top instead of moving up out of the cell. For a height of
  // 100, a border of 2, margins of 5 and 5 and text of 40, 48 are free, and centered text starts
  // at 2 + 5 + 24 = 31.
  const free = Math.max(0, height - border - top - bottom - content.height);
  const shift = node.vAlign === "bottom" ? free : node.vAlign === "center" ? free / 2 : 0;
  return {
    node,
    x,
    y: 0,
    width,
    height,
    fill: node.shd?.value,
    borders: node.effectiveVisualBorders,
    content: {
      x: start,
      y: border + top + shift,
      width: width - start - end,
      height: content.height,
      blocks: content.blocks,
    },
  };
}

function thickestBorder(cells: readonly PendingCell[], side: "top" | "bottom"): number {
  let thickest = 0;
  for (const { node } of cells) {
    const border = node.effectiveVisualBorders[side];
    if (border && !border.isEmpty) thickest = Math.max(thickest, border.sz);
  }
  return thickest;
}

/** The rows at the table's top that head each of its pages. */
function countHeaders(matrix: readonly (readonly EffectiveCellMeta[])[]): number {
  // The index of the first row that isn't a header equals the number of headers above it. If all
  // rows are headers, `findIndex` returns -1, which becomes 0, and none are repeated.
  const count = matrix.findIndex(
    ([place]) => place?.positionNode.tableRow?.styles.getTableRowStyle("tblHeader") !== true,
  );
  return Math.max(0, count);
}
