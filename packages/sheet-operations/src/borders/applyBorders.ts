import {
  isWholeColumns,
  isWholeRows,
  MAX_COLUMNS,
  MAX_ROWS,
  markWholeRowsAndColumns,
  type Range,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { formattableRows } from "../lines/filteredRows.ts";
import { restyleRange } from "../styles/updateStyles.ts";
import { type BorderLine, type BorderSides, bordersOf, EDGES, type Edge, styleWithBorders } from "./borderSides.ts";
import { type BorderArea, buildBorderLayout } from "./buildBorderLayout.ts";

/** The borders to change in a selection. Missing ones stay as they are. */
export interface BorderSettings extends BorderSides {
  readonly innerHorizontal?: BorderLine;
  readonly innerVertical?: BorderLine;
}

const oppositeSides = { top: "bottom", left: "right", bottom: "top", right: "left" } as const;

/** Sets the borders around and inside each range. Filtered-out rows keep theirs and divide the range into several. */
export function applyBorders(context: InstructionContext, paths: readonly RangePath[], settings: BorderSettings): void {
  for (const path of paths) {
    const [top, left, bottom, right] = markWholeRowsAndColumns(rangeOf(path));
    const stretches = top < 0 ? [[top, bottom] as const] : formattableRows(context.worksheet(path[0]), [top, bottom]);
    for (const [first, last] of stretches) drawBorders(context, path[0], [first, left, last, right], settings);
  }
}

function drawBorders(context: InstructionContext, sheet: number, range: Range, settings: BorderSettings): void {
  for (const area of buildBorderLayout(range)) {
    const sides = borderForPosition(area, settings);
    if (!Object.keys(sides).length) continue;
    restyleRange(context, [sheet, ...area.range], (style) =>
      styleWithBorders(context, style, { ...bordersOf(context, style), ...sides }),
    );
  }
  // Otherwise, the neighbour's border on the same edge would cover the new one, or remain after its removal.
  for (const edge of EDGES) {
    const neighbours = settings[edge] && lineOutside(range, edge);
    if (!neighbours) continue;
    restyleRange(context, [sheet, ...neighbours], (style) => {
      const own = bordersOf(context, style);
      return own[oppositeSides[edge]]
        ? styleWithBorders(context, style, { ...own, [oppositeSides[edge]]: settings[edge] })
        : style;
    });
  }
}

function borderForPosition({ range, isOn }: BorderArea, settings: BorderSettings): BorderSides {
  const { innerHorizontal, innerVertical, diagonalUp, diagonalDown } = settings;
  const inner = { top: innerHorizontal, left: innerVertical, bottom: innerHorizontal, right: innerVertical };
  const edges = EDGES.map((edge) => [edge, isOn[edge] ? settings[edge] : inner[edge]]);
  const diagonals = isWholeRows(range) || isWholeColumns(range) ? [] : Object.entries({ diagonalUp, diagonalDown });
  return Object.fromEntries([...edges, ...diagonals].filter(([, line]) => line));
}

/** Returns the row or column just outside an edge, or `undefined` at the edge of the sheet. */
function lineOutside([top, left, bottom, right]: Range, edge: Edge): Range | undefined {
  const line = { top: top - 1, left: left - 1, bottom: bottom + 1, right: right + 1 }[edge];
  if (edge === "top" || edge === "bottom")
    return top < 0 || line < 0 || line >= MAX_ROWS ? undefined : [line, left, line, right];
  return left < 0 || line < 0 || line >= MAX_COLUMNS ? undefined : [top, line, bottom, line];
}
