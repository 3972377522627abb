/*
 * Gives the cells of a merged range the root style, together with those of their own borders that
 * lie on a complete outer edge. The complete edges are found first. Then each area of the range is
 * restyled with the edges that it touches, so a corner can keep two borders and an inner cell
 * none.
 */
import { limitRangeToGrid, markWholeRowsAndColumns, type Range } from "@zorvy/ranges";
import { bordersOf, EDGES, type Edge, styleWithBorders } from "../borders/borderSides.ts";
import { buildBorderLayout } from "../borders/buildBorderLayout.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { restyleRange } from "../styles/updateStyles.ts";

/** Applies a style to all cells of a range that is being merged. Only borders along a complete edge are kept. */
export function styleMergedRange(context: InstructionContext, sheet: number, range: Range, rootStyle: number): void {
  // Has to be read before the loop, which replaces the styles that this looks at.
  const uniform = getUniformEdgeBorders(context, sheet, range);
  const areas = buildBorderLayout(markWholeRowsAndColumns(range));
  for (const area of uniform.length ? areas : [{ range, isOn: areas[0]!.isOn }]) {
    const kept = uniform.filter((edge) => area.isOn[edge]);
    const [top, , bottom] = limitRangeToGrid(area.range);
    const restyle = (style: number) => {
      const own = bordersOf(context, style);
      return styleWithBorders(context, rootStyle, Object.fromEntries(kept.map((edge) => [edge, own[edge]])));
    };
    restyleRange(context, [sheet, ...area.range], restyle, [[top, bottom]]);
  }
}

/** Returns the edges where every cell has a border. */
function getUniformEdgeBorders(context: InstructionContext, sheet: number, [top, left, bottom, right]: Range): Edge[] {
  const worksheet = context.worksheet(sheet);
  return EDGES.filter((edge) => {
    const line = { top, left, bottom, right }[edge];
    const isRow = edge === "top" || edge === "bottom";
    let checked = -1;
    for (let at = isRow ? left : top; at <= (isRow ? right : bottom); at++) {
      const style = isRow ? styleAt(worksheet, line, at) : styleAt(worksheet, at, line);
      // Looks up borders only where the style changes, because an edge of whole columns is very
      // long. Styles 4, 4, 7 take two lookups. No style is -1, so the first cell is checked too.
      if (style !== checked && !bordersOf(context, style)[edge]) return false;
      checked = style;
    }
    return true;
  });
}
