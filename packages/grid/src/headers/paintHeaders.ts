import { type DrawingContext, snapToPixel, withClip } from "@zorvy/graphics";
import { columnName } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { GridState } from "../scene/GridState.ts";
import { gridColors, themeColor } from "../scene/gridColors.ts";
import { type HeaderState, headerStateFinder, type RowsOrColumns } from "./headerStateFinder.ts";

const FONT_SIZE = 12;
const FONT_FAMILY = '"Inter Variable", sans-serif';
const HEADER_FONT = `500 ${FONT_SIZE}px ${FONT_FAMILY}`;
/** Minimum width per letter of a column name, and minimum height of a numbered row. */
const LETTER_WIDTH = 10;
const MIN_NUMBERED_HEIGHT = 8;
/** Distance between the middle of a capital letter and its baseline. */
const HALF_LETTER = 4.35;

/** Returns the background colour of a header. */
export function headerFill(state: HeaderState, isHovered: boolean, isDark?: boolean): string {
  if (!state) return gridColors[isHovered ? "DEFAULT_HEADER_HOVERED_FILL_COLOR" : "DEFAULT_HEADER_FILL_COLOR"];
  const name = state === "selected" ? "SELECTED" : "ACTIVE";
  return themeColor(`DEFAULT_HEADER_${name}_${isHovered ? "HOVERED_" : ""}FILL_COLOR`, isDark);
}

/** Whether a row or column has space for its name. */
export function canShowName(kind: RowsOrColumns, size: number, name: string): boolean {
  const usable = size - 1;
  return kind === "rows" ? usable >= MIN_NUMBERED_HEIGHT : name.length * LETTER_WIDTH <= usable;
}

/** Paints the column letters or the row numbers on a canvas at the edge of the cells. */
export function paintHeaderBand(context: DrawingContext, state: GridState, kind: RowsOrColumns): void {
  const { geometry, panes, zoom, pixelRatio } = state;
  const isRows = kind === "rows";
  const offsets = isRows ? geometry.rs : geometry.cs;
  const breadth = isRows ? geometry.cs.at(0) : geometry.rs.at(0);
  const scale = zoom * pixelRatio;
  // Each row or column of panes has its own part of the headers.
  for (const pane of panes.filter(({ x, y }) => (isRows ? x : y) === panes[0]![isRows ? "x" : "y"])) {
    const start = isRows ? pane.y - panes[0]!.y : pane.x;
    const length = isRows ? pane.height : pane.width;
    const thickness = Math.round(breadth * scale);
    const box = isRows
      ? { x: 0, y: start * pixelRatio, width: thickness, height: length * pixelRatio }
      : { x: start * pixelRatio, y: 0, width: length * pixelRatio, height: thickness };
    withClip(context, box, () => {
      // The sheet can end before the window does if all further columns are hidden.
      context.fillStyle = gridColors.DEFAULT_HEADER_FILL_COLOR;
      context.fillRect(box.x, box.y, box.width, box.height);
      context.translate(box.x, box.y);
      context.scale(scale, scale);
      paintLines(context, state, kind, pane, offsets, thickness / scale);
    });
  }
}

function paintLines(
  context: DrawingContext,
  { selections, hovered, isDark }: GridState,
  kind: RowsOrColumns,
  { origin, range }: Pane,
  offsets: LineOffsets,
  breadth: number,
): void {
  const isRows = kind === "rows";
  const [first, last, corner] = isRows ? [range[0], range[2], origin.y] : [range[1], range[3], origin.x];
  const { pixelSize } = context;
  const stateOf = headerStateFinder(selections, kind);
  const hoveredLine = isRows ? hovered?.row : hovered?.column;
  const isOnHeader = (isRows ? hovered?.column : hovered?.row) === -1;
  const fill = (color: string, at: number, length: number, aside: number, thickness: number) => {
    context.fillStyle = color;
    if (isRows) context.fillRect(aside, at, thickness, length);
    else context.fillRect(at, aside, length, thickness);
  };
  for (let line = first; line <= last; line++) {
    const size = offsets.sizeOf(line);
    if (!size) continue;
    const start = snapToPixel(offsets.at(line) - corner, pixelSize);
    const end = snapToPixel(offsets.at(line + 1) - corner, pixelSize);
    const state = stateOf(line);
    fill(headerFill(state, isOnHeader && hoveredLine === line, isDark), start, end - start, 0, breadth);
    fill(gridColors.DEFAULT_HEADER_BORDER_COLOR, end - pixelSize, pixelSize, 0, breadth);
    const name = isRows ? `${line + 1}` : columnName(line);
    if (!canShowName(kind, size, name)) continue;
    const colorKey = state === "selected" ? "DEFAULT_HEADER_SELECTED_TEXT_COLOR" : "DEFAULT_HEADER_TEXT_COLOR";
    context.fillStyle = gridColors[colorKey];
    const middle = offsets.at(line) - corner + (size - 1) / 2;
    const [x, y] = isRows ? [breadth / 2, middle] : [middle, breadth / 2];
    paintCentred(context, name, x, y);
  }
  fill(gridColors.DEFAULT_HEADER_BORDER_COLOR, 0, offsets.at(last + 1) - corner, breadth - pixelSize, pixelSize);
}

/** Widths of the few different characters in headers. */
const widths = new Map<string, number>();

function paintCentred(context: DrawingContext, name: string, x: number, y: number): void {
  let width = 0;
  for (const character of name) width += widths.get(character) ?? measure(character);
  const baseline = snapToPixel(y + HALF_LETTER, context.pixelSize);
  context.drawText(name, snapToPixel(x - width / 2, context.pixelSize), baseline, width, HEADER_FONT);
}

let ruler: CanvasRenderingContext2D | undefined;

function measure(character: string): number {
  ruler ??= document.createElement("canvas").getContext("2d")!;
  ruler.font = HEADER_FONT;
  const { width } = ruler.measureText(character);
  widths.set(character, width);
  return width;
}

/** Loads the font of the headers. Widths that were measured with a fallback font are discarded. */
export async function loadHeaderFont(): Promise<void> {
  await document.fonts.load(HEADER_FONT, "A1");
  widths.clear();
}

/** Paints the corner between the row and column headers. */
export function paintCorner(context: DrawingContext, { geometry, zoom, pixelRatio }: GridState): void {
  const scale = zoom * pixelRatio;
  const [width, height] = [Math.round(geometry.cs.at(0) * scale), Math.round(geometry.rs.at(0) * scale)];
  context.fillStyle = gridColors.DEFAULT_HEADER_FILL_COLOR;
  context.fillRect(0, 0, width, height);
  context.fillStyle = gridColors.DEFAULT_HEADER_BORDER_COLOR;
  context.fillRect(width - 1, 0, 1, height);
  context.fillRect(0, height - 1, width, 1);
}
