import type { EffectiveCellMeta } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { gridPositionsOf, selectedRect, type TableRect, visibleCellsIn } from "../../positions/TableRect.ts";

/**
 * The style of a border: its type as in files, its width in pixels, and its colour as six hexadecimal digits or "auto".
 */
export interface BorderPen {
  readonly val: string;
  readonly sz: number;
  readonly color: string;
}

const cellSides = ["left", "right", "top", "bottom"] as const;
export type CellSide = (typeof cellSides)[number];

/** Missing sides stay unchanged. */
export type BorderSettings = { readonly [Side in CellSide]?: BorderPen };

const oppositeSides = { left: "right", right: "left", top: "bottom", bottom: "top" } as const;
const neighbourOffsets = { left: [0, -1], right: [0, 1], top: [-1, 0], bottom: [1, 0] } as const;
const noLine = { val: "nil", sz: 0, color: "auto" };

/** The sides of the selected cells that get a border: at the edge of the selection, and inside it. */
const borderSets = {
  all: { outer: cellSides, inner: cellSides },
  outer: { outer: cellSides, inner: [] },
  inner: { outer: [], inner: cellSides },
  insideH: { outer: [], inner: ["top", "bottom"] },
  insideV: { outer: [], inner: ["left", "right"] },
  left: { outer: ["left"], inner: [] },
  right: { outer: ["right"], inner: [] },
  top: { outer: ["top"], inner: [] },
  bottom: { outer: ["bottom"], inner: [] },
} satisfies Record<string, Record<"outer" | "inner", readonly CellSide[]>>;

export type BorderSet = keyof typeof borderSets;

/** Draws a set of borders of the selected cells. */
export const drawBorders = command({ actionName: "drawTableBorders" }, (set: BorderSet, pen: BorderPen) => {
  const rect = selectedRect();
  if (!rect) return;
  const areas = visibleCellsIn(rect);
  const selected = new Set(areas);
  for (const side of cellSides) {
    const isInner = (area: EffectiveCellMeta) => neighboursOf(area, side).some((other) => selected.has(other));
    const sidesFor = (area: EffectiveCellMeta): readonly CellSide[] =>
      borderSets[set][isInner(area) ? "inner" : "outer"];
    const chosen = areas.filter((area) => sidesFor(area).includes(side));
    setBordersOnSelection(chosen, { [side]: pen });
  }
});

/** Removes all borders of the selected cells, including those defined by adjacent cells. */
export const removeBorders = command({ actionName: "removeTableBorders" }, () => {
  const rect = selectedRect();
  const settings = { left: noLine, right: noLine, top: noLine, bottom: noLine };
  if (!rect) return;
  for (const area of visibleCellsIn(rect)) setBorders(area, settings);
  setBordersAroundRect(rect, settings);
});

/** Changes the type, width or colour of the existing borders of the selected cells. */
export const restyleBorders = command({ actionName: "restyleTableBorders" }, (change: Partial<BorderPen>) => {
  const rect = selectedRect();
  const lines = (rect ? visibleCellsIn(rect) : []).map((area) => ({ area, pens: visibleBordersOf(area) }));
  for (const { area, pens } of lines) {
    if (!pens.length) continue;
    setBordersOnSelection([area], Object.fromEntries(pens.map(([side, pen]) => [side, { ...pen, ...change }])));
  }
});

/** Returns the visible borders of a cell. */
export function visibleBordersOf({ origin }: EffectiveCellMeta): [CellSide, BorderPen][] {
  const own = origin.positionNode.effectiveVisualBorders;
  const { right } =
    origin.columns > 1 ? origin.neighbourAt(0, origin.columns - 1)!.positionNode.effectiveVisualBorders : own;
  const { bottom } =
    origin.rows > 1 ? origin.neighbourAt(origin.rows - 1, 0)!.positionNode.effectiveVisualBorders : own;
  const borders = { ...own, right, bottom };
  return cellSides.flatMap((side): [CellSide, BorderPen][] => {
    const line = borders[side];
    return line && !line.isEmpty ? [[side, { val: line.val, sz: line.sz, color: line.value?.slice(1) ?? "auto" }]] : [];
  });
}

/** Sets the borders of cells, and those of adjacent cells at the same edges, within a command. */
function setBordersOnSelection(areas: readonly EffectiveCellMeta[], settings: BorderSettings): void {
  const selected = new Set(areas);
  for (const area of areas) setBorders(area, settings);
  for (const side of cellSides) {
    if (!settings[side]) continue;
    for (const neighbour of new Set(areas.flatMap((area) => neighboursOf(area, side)))) {
      // A wider cell above or below would extend the border beyond the selection.
      const isAlong = () => neighboursOf(neighbour, oppositeSides[side]).every((other) => selected.has(other));
      const isBeside = side === "left" || side === "right";
      if (!selected.has(neighbour) && (isBeside || isAlong()))
        setBorders(neighbour, { [oppositeSides[side]]: settings[side] });
    }
  }
}

/** Sets the borders that cells around a rectangle have at its edges, within a command. */
function setBordersAroundRect(rect: TableRect, settings: BorderSettings): void {
  const { rows, columns } = rect;
  const around: Record<CellSide, Partial<TableRect>> = {
    left: { columns: [columns[0] - 1, columns[0] - 1] },
    right: { columns: [columns[1] + 1, columns[1] + 1] },
    top: { rows: [rows[0] - 1, rows[0] - 1] },
    bottom: { rows: [rows[1] + 1, rows[1] + 1] },
  };
  for (const side of cellSides) {
    const neighbours = settings[side] ? visibleCellsIn({ ...rect, ...around[side] }) : [];
    for (const neighbour of neighbours) setBorders(neighbour, { [oppositeSides[side]]: settings[side] });
  }
}

/** Returns the cells next to one side of a cell. */
function neighboursOf(area: EffectiveCellMeta, side: CellSide): EffectiveCellMeta[] {
  const [down, across] = neighbourOffsets[side];
  return gridPositionsOf(area)
    .flatMap((position) => position.neighbourAt(down, across)?.origin ?? [])
    .filter((other) => other !== area);
}

/** Sets the borders in all parts of a merged cell, because its sides are read from different parts. */
function setBorders(area: EffectiveCellMeta, settings: BorderSettings): void {
  const plain = { themeColor: undefined, themeTint: undefined, themeShade: undefined };
  const tcBorders = Object.fromEntries(Object.entries(settings).map(([side, pen]) => [side, { ...plain, ...pen }]));
  for (const { positionNode } of gridPositionsOf(area)) edit().updateTableCellStyles(positionNode, { tcBorders });
}
