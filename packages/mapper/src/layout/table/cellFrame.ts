import type { CellBorders, CellMargins, EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import { thicknessOf } from "../document/thicknessOf.ts";
import type { CellLayout } from "../PageLayout.ts";

/** A cell before anything stands in it. */
export interface CellFrame {
  readonly node: TableCellNode;
  /** From the left of the table. */
  readonly x: number;
  readonly width: number;
  readonly firstRow: number;
  readonly lastRow: number;
  readonly borders: CellBorders;
  /** The distances between its edges and its text. */
  readonly margins: CellMargins;
  readonly direction: CellLayout["direction"];
  readonly fill: CellLayout["fill"];
  /** How much of the room that its text leaves free lies above that. */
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
 * The cells that are seen in a row, merged ones that begin above it among them. `spacing` is half the gap between two.
 */
export function findCellFrames(
  row: readonly EffectiveCellMeta[],
  edges: readonly number[],
  spacing: number,
): CellFrame[] {
  const count = edges.length - 1;
  const before = columnsBefore(row, count);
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
      margins: marginsOf(node, borders),
      direction: directionOf(node),
      fill: (node.shd ?? node.table?.styles.getTableStyle("shd"))?.shownColor,
      shareAbove: vAlign === "bottom" ? 1 : vAlign === "center" ? 0.5 : 0,
    });
  }
  return frames;
}

/** The columns that a row leaves empty before its first cell, of as many as the table has. */
export function columnsBefore(row: readonly EffectiveCellMeta[], count: number): number {
  return Math.max(0, Math.min(row[0]?.gridColumn ?? 0, count - row.length));
}

/** The borders at the sides lie half in the cell, and text keeps off them. */
export function marginsOf(cell: TableCellNode, { left, right }: CellBorders): CellMargins {
  const { start, end, top, bottom } = cell.tcMar;
  return { start: Math.max(start, thicknessOf(left) / 2), end: Math.max(end, thicknessOf(right) / 2), top, bottom };
}

export function directionOf(cell: TableCellNode): CellLayout["direction"] {
  return directions[cell.styles.getTableCellStyle("textDirection") ?? ""];
}

/** A merged cell has the borders of the cells at its edges. Cells that stand apart share none with their neighbours. */
function findBorders(origin: EffectiveCellMeta, standsApart: boolean): CellBorders {
  const { rows, columns } = origin;
  const at = (down: number, across: number) => {
    const cell = origin.beside(down, across)!.positionNode;
    return standsApart ? cell.effectiveTcBorders : cell.effectiveVisualBorders;
  };
  const own = at(0, 0);
  if (rows === 1 && columns === 1) return own;
  return { ...own, right: at(0, columns - 1).right, bottom: at(rows - 1, 0).bottom };
}

export function findOutline({ styles }: TableNode): CellBorders {
  const at = (side: "left" | "top" | "right" | "bottom") => styles.getTableStyle(`tblBorders.${side}`);
  return { left: at("left"), top: at("top"), right: at("right"), bottom: at("bottom") };
}
