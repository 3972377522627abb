import { ParagraphIdentity, type TableCellNode, type TableNode, type TableRowNode } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { totalBorderWidth } from "../document/totalBorderWidth.ts";
import type { PageSurroundings, PlacedFloat } from "../floats/Float.ts";
import { Obstacles } from "../floats/Obstacles.ts";
import type { RowLayout, TableLayout } from "../PageLayout.ts";
import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";
import { findTableBorders } from "../table/cellFrame.ts";
import type { TableGeometry } from "../table/TableGeometry.ts";
import type { FinishedBlock } from "./FinishedBlock.ts";
import type { FlowPosition, TableFlowPosition } from "./FlowPosition.ts";
import type { FlowRegion, FlowTools } from "./FlowTools.ts";
import { type FilledCell, fillCell, finishCell, startOfCell } from "./fillCell.ts";

/** Smaller differences between lengths are ignored. */
const TOLERANCE = 0.05;

/** Maximum nesting depth of tables. Deeper tables have no width left, and remain empty to avoid a stack overflow. */
const MAX_DEPTH = 100;

/** A row, or a part of one, that fits in the region. Its positions are relative to the top of the flow. */
export interface PendingRow {
  readonly node: TableRowNode;
  readonly index: number;
  readonly top: number;
  readonly bottom: number;
  /** The distance between the bottom of its cells and the bottom of the row. */
  readonly gap: number;
  readonly padding: number;
  /** Whether the table can be divided below the row. */
  readonly mayEnd: boolean;
  readonly isRepeated: boolean;
  /** Whether the row continues elsewhere. */
  readonly isSplit: boolean;
  readonly isWhole: boolean;
  /** The cells that start here, and the merged cells that extend into the next row. */
  readonly cells: readonly FilledCell[];
  readonly open: readonly FilledCell[];
}

/**
 * Lays out the rows of a table in one region. Each cell is filled only once, with all text that fits down to the end of
 * the region. The time is therefore proportional to the text, even for long cells and nested tables.
 */
export class TableFiller {
  readonly #geometry: TableGeometry;
  readonly #matrix: TableNode["effectiveMatrix"];
  readonly #rows: PendingRow[] = [];

  constructor(
    private readonly tools: FlowTools,
    readonly node: TableNode,
    private readonly start: TableFlowPosition | undefined,
    private readonly region: FlowRegion,
    private readonly surroundings: PageSurroundings,
  ) {
    this.#geometry = tools.tables.geometryOf(node, region);
    this.#matrix = node.effectiveMatrix;
  }

  /**
   * Returns the rows that fit from `y` on, and why there are no more. With `mustTake`, there is at least one.
   * `followsText` must be true if there is other text before the table on its page.
   */
  fill(y: number, mustTake: boolean, followsText: boolean): { rows: PendingRow[]; ending?: "full" | "page" } {
    const rows = this.#rows;
    const { cellDepth = 0, isColumn } = this.region;
    const first = this.start?.row ?? 0;
    const { headerCount } = this.#geometry;
    if (cellDepth > MAX_DEPTH) return { rows };
    if (first >= headerCount) for (let index = 0; index < headerCount; index++) this.#repeatHeader(index, y);

    for (let index = first; index < this.#matrix.length; index++) {
      if (!this.#readRow(index)) continue;
      const isAtTop = index <= Math.max(first, headerCount) || !rows.length;
      const mayBreak = isColumn && (index === 0 ? followsText : !isAtTop);
      if (mayBreak && this.#firstFormat(index)?.pageBreakBefore) return { rows, ending: "page" };
      let row = this.#placeRow(index, rows.at(-1)?.bottom ?? y, mustTake && isAtTop);
      if (mustTake && !this.#fits(row) && rows.at(-1)?.isRepeated) {
        // The header rows are omitted if there is no space for a row below them.
        rows.length = 0;
        row = this.#placeRow(index, y, true);
      }
      const isTaken = this.#fits(row) || (mustTake && !rows.length);
      if (isTaken) rows.push(row);
      if (row.isSplit || !isTaken) return { rows, ending: "full" };
    }
    return { rows };
  }

  #repeatHeader(index: number, y: number): void {
    const rows = this.#rows;
    if (rows.length !== index || !this.#readRow(index)) return;
    const row = this.#layOutRow(index, rows.at(-1)?.bottom ?? y, false, true);
    if (row.isSplit || !this.#fits(row)) rows.length = 0;
    else rows.push(row);
  }

  /** Registers a row as read, and returns whether it has any cells. */
  #readRow(index: number): boolean {
    this.tools.tables.noteRow(this.node, this.region, index);
    return this.#matrix[index]!.length > 0;
  }

  #fits({ bottom }: PendingRow): boolean {
    return bottom <= this.region.height + TOLERANCE;
  }

  /** Lays out a row. Moves it down if floats leave no space for it. */
  #placeRow(index: number, y: number, mustBegin: boolean): PendingRow {
    const { surroundings, region } = this;
    if (region.cellDepth || !surroundings.floats.length) return this.#layOutRow(index, y, mustBegin);
    const obstacles = new Obstacles(surroundings, region.width);
    const { x, edges } = this.#geometry;
    const clear = (top: number, height: number) => obstacles.findRowPosition(top, height, x, x + edges.at(-1)!);
    for (let top = clear(y, 3); ; ) {
      const row = this.#layOutRow(index, top, mustBegin);
      const below = clear(top, row.bottom - top);
      if (below > top) top = below;
      else return mustBegin && top > y && !this.#fits(row) ? this.#layOutRow(index, y, true) : row;
    }
  }

  /**
   * Lays out a row. If it can't be placed here, its bottom is below the region. With `mustBegin`, the row is divided
   * regardless of its settings.
   */
  #layOutRow(index: number, top: number, mustBegin: boolean, isRepeated = false): PendingRow {
    const { tools, region, surroundings } = this;
    const node = this.#matrix[index]![0]!.positionNode.tableRow!;
    const { x, headerCount } = this.#geometry;
    const previous = this.#rows.at(-1);
    const carried = previous && previous.isRepeated === isRepeated ? previous.open : undefined;
    const begun = isRepeated || carried ? undefined : this.start?.cells;
    const { spacing, frames: seen } = tools.tables.framesOf(this.#matrix, index, this.#geometry);
    const frames = seen.filter(({ firstRow }) => firstRow === index || !carried);

    const isLast = index === this.#matrix.length - 1;
    const gap = isLast ? 2 * spacing : 0;
    const above = largest(frames, ({ borders }) => totalBorderWidth(borders.top));
    const under = isLast || spacing ? largest(frames, ({ borders }) => totalBorderWidth(borders.bottom)) : 0;
    const asked = node.heightRule === "auto" ? 0 : (node.height ?? 0);
    const isExact = asked > 0 && node.heightRule === "exact";
    // The text of all cells in a row starts at the same height.
    const position = {
      top: top + 2 * spacing,
      textTop: top + 2 * spacing + above + largest(frames, ({ margins }) => margins.top),
      below: largest(frames, ({ margins }) => margins.bottom) + under,
      limit: region.height - gap,
      depth: (region.cellDepth ?? 0) + 1,
      mustBegin,
      surroundings: { ...surroundings, x: surroundings.x + x },
    };
    const cells = frames.map((frame) => {
      const from = begun?.has(frame.node) ? begun.get(frame.node) : startOfCell(frame);
      const isCutOff = isExact && frame.lastRow === index;
      return fillCell(tools, frame, from, isCutOff ? { ...position, limit: Number.POSITIVE_INFINITY } : position);
    });

    const all = carried?.length ? [...carried, ...cells] : cells;
    const ends = ({ frame }: FilledCell) => frame.lastRow === index || (isRepeated && index === headerCount - 1);
    const ending = all.filter(ends);
    const isSplit = !isExact && ending.some(({ rest }) => rest);
    const hasBegun = begun !== undefined && frames.some(({ node, firstRow }) => firstRow === index && begun.has(node));
    // An exact height applies to the whole row, a minimum height to its text.
    let bottom = isExact ? position.top + asked : position.textTop + (hasBegun ? 0 : asked) + position.below;
    if (mustBegin) bottom = Math.min(bottom, position.limit);
    if (!isExact) {
      // The first line of a merged cell must not extend beyond the region.
      const counted = all.filter((cell) => ends(cell) || cell.bottom > position.limit + TOLERANCE);
      bottom = Math.max(bottom, lowestOf(counted));
    }
    const isRefused = isSplit && !mustBegin && node.styles.getTableRowStyle("cantSplit") === true;
    return {
      node,
      index,
      top,
      bottom: isRefused ? region.height + 1 : bottom + gap,
      gap,
      padding: (isExact ? position.top : position.textTop + position.below) - top + gap,
      mayEnd: isSplit || (index >= headerCount && !this.#firstFormat(index)?.keepNext),
      isRepeated,
      isSplit,
      isWhole: !isSplit && !hasBegun,
      cells,
      open: all.filter((cell) => !ends(cell)),
    };
  }

  /**
   * Returns the format of the first paragraph in a row. It determines whether the row starts a page, and whether it is
   * kept with the next row.
   */
  #firstFormat(index: number): ParagraphFormat | undefined {
    const first = firstBlock(this.#matrix[index]![0]!.positionNode);
    return ParagraphIdentity.is(first) ? this.tools.paragraphs.read(first).format : undefined;
  }

  /** Creates the table with these rows. Merged cells end with the last row, whose height adapts to their text. */
  finish(rows: readonly PendingRow[]): FinishedBlock<TableLayout> {
    const last = rows.at(-1)!;
    const y = rows[0]!.top;
    const end = Math.max(last.bottom, lowestOf(last.open));
    const bottomOf = (row: PendingRow) => (row === last ? end : row.bottom);
    const floats: PlacedFloat[] = [];
    const begun = new Map<TableCellNode, FlowPosition | undefined>();
    const layouts = rows.map((row, at): RowLayout => {
      const cells = row.cells.map((cell) => {
        let closing = at;
        while (closing < rows.length - 1 && rows[closing]!.open.includes(cell)) closing++;
        const closer = rows[closing]!;
        if (closer === last && (last.isSplit || last.open.includes(cell))) begun.set(cell.frame.node, cell.rest);
        const finished = finishCell(this.tools, cell, row.top, bottomOf(closer) - closer.gap);
        floats.push(...finished.floats);
        return finished.layout;
      });
      const { node, padding, isWhole, isRepeated } = row;
      return { node, y: row.top - y, height: bottomOf(row) - row.top, padding, isWhole, isRepeated, cells };
    });
    const { node } = this;
    const { x, alignment, edges } = this.#geometry;
    const borders = last.node.cellSpacing ? findTableBorders(node) : undefined;
    const next = last.isSplit ? last.index : last.index + 1;
    return {
      block: {
        kind: "table",
        node,
        x,
        y,
        width: edges.at(-1)!,
        height: end - y,
        alignment,
        edges,
        rows: layouts,
        borders,
      },
      rest: next < this.#matrix.length ? { block: node, row: next, cells: begun } : undefined,
      floats,
    };
  }
}

function largest<Item>(items: readonly Item[], valueFor: (item: Item) => number): number {
  let most = 0;
  for (const item of items) most = Math.max(most, valueFor(item));
  return most;
}

function lowestOf(cells: readonly FilledCell[]): number {
  return largest(cells, ({ bottom }) => bottom);
}
