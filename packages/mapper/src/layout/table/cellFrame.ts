import type { CellBorders, CellMargins, EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import { totalBorderWidth } from "../document/totalBorderWidth.ts";
import type { CellLayout } from "../PageLayout.ts";

/** A cell without its content. */
export interface CellFrame {
  readonly node: TableCellNode;
  /** Relative to the left edge of the table. */
  readonly x: number;
  readonly width: number;
  readonly firstRow: number;
  readonly lastRow: number;
  readonly borders: CellBorders;
  /** The distances between the edges of the cell and its text. */
  readonly margins: CellMargins;
  readonly direction: CellLayout["direction"];
  readonly fill: CellLayout["fill"];
  /** The fraction of the free height that is above the text. */
  readonly shareAbove: number;
}

const directions: Readonly<Record<string, CellLayout["direction"]>> = {
  btLr: "up",
  lr: "up",
  tbRl: "down",
  tbRlV: "down",
  rl: "down",
  rlV: "down",
};

/**
 * Returns the displayed cells of a row, including merged ones that start above it. `spacing` is half the distance
 * between two cells.
 */
export function findCellFrames(
  row: readonly EffectiveCellMeta[],
  edges: readonly number[],
  spacing: number,
): CellFrame[] {
  const count = edges.length - 1;
  const before = countColumnsBefore(row, count);
  const edgeAt = (column: number, inward: number) => {
    const isOuter = column === 0 || column === count;
    return edges[column]! + inward * spacing * (isOuter ? 2 : 1);
  };
  const frames: CellFrame[] = [];
  for (const { origin, colIndex, gridColumn } of row) {
    if (origin.gridColumn !== gridColumn) continue;
    const node = origin.positionNode;
    const x = edgeAt(before + colIndex, 1);
    const borders = findBorders(origin, spacing > 0);
    const { vAlign } = node;
    frames.push({
      node,
      x,
      width: Math.max(0, edgeAt(before + colIndex + origin.columns, -1) - x),
      firstRow: origin.rowIndex,
      lastRow: origin.rowIndex + origin.rows - 1,
      borders,
      margins: cellMarginsOf(node, borders),
      direction: cellTextDirectionOf(node),
      fill: (node.shd ?? node.table?.styles.getTableStyle("shd"))?.displayedColor,
      shareAbove: vAlign === "bottom" ? 1 : vAlign === "center" ? 0.5 : 0,
    });
  }
  return frames;
}

/**
 * Returns the number of columns that a row leaves empty before its first cell. `count` is the number of columns
 * of the table.
 */
export function countColumnsBefore(row: readonly EffectiveCellMeta[], count: number): number {
  return Math.max(0, Math.min(row[0]?.gridColumn ?? 0, count - row.length));
}

/** Returns the margins of a cell, which include half the width of its left and right borders. */
export function cellMarginsOf(cell: TableCellNode, { left, right }: CellBorders): CellMargins {
  const { start, end, top, bottom } = cell.tcMar;
  return {
    start: Math.max(start, totalBorderWidth(left) / 2),
    end: Math.max(end, totalBorderWidth(right) / 2),
    top,
    bottom,
  };
}

export function cellTextDirectionOf(cell: TableCellNode): CellLayout["direction"] {
  return directions[cell.styles.getTableCellStyle("textDirection") ?? ""];
}

/**
 * Returns the borders of a cell. A merged cell has those of the cells at its edges. Cells with space between them don't
 * share borders with adjacent cells.
 */
function findBorders(origin: EffectiveCellMeta, standsApart: boolean): CellBorders {
  const { rows, columns } = origin;
  const at = (down: number, across: number) => {
    const cell = origin.neighbourAt(down, across)!.positionNode;
    return standsApart ? cell.effectiveTcBorders : cell.effectiveVisualBorders;
  };
  const own = at(0, 0);
  if (rows === 1 && columns === 1) return own;
  return { ...own, right: at(0, columns - 1).right, bottom: at(rows - 1, 0).bottom };
}

export function findTableBorders({ styles }: TableNode): CellBorders {
  const at = (side: "left" | "top" | "right" | "bottom") => styles.getTableStyle(`tblBorders.${side}`);
  return { left: at("left"), top: at("top"), right: at("right"), bottom: at("bottom") };
}
