/*
 * Paints flows of paragraphs and tables, together with the floats and figures in them. Positions
 * in a layout are relative to the container, so they are added up on the way down, except in
 * rotated cells and figures, which move the origin. Cells, floats and shapes can contain flows
 * again, so the functions call each other recursively. The backdrop is passed along and replaced
 * wherever a paragraph, cell or shape has its own fill. Within a container, the order of painting
 * decides what covers what.
 */
import { type DrawingContext, fillBox, withClip } from "@zorvy/graphics";
import type {
  CellLayout,
  FloatLayout,
  FlowLayout,
  FlowWithFloatsLayout,
  ParagraphLayout,
  TableLayout,
} from "@zorvy/mapper";
import { IgnoredTreePictureNode, TreePictureNode } from "@zorvy/zizove";
import { BorderGrid, bordersInsideBox, borderToRule } from "./BorderGrid.ts";
import { paintFigure } from "./paintFigure.ts";
import { paintLine } from "./paintLine.ts";
import { paintPicture } from "./paintPicture.ts";

/** Vertical borders between cells are centred on the grid line. Horizontal ones are at the top of the lower row. */
const innerCell = { left: 0.5, top: 0, right: 0.5, bottom: 0 };
/**
 * No row follows below, so the bottom border lies inside the cell, where it stays within the
 * table.
 */
const lastCell = { ...innerCell, bottom: 1 };

/** Smaller differences are caused by rounding, in pixels. */
const TOLERANCE = 0.5;

/**
 * Paints paragraphs and tables. `left` and `top` are the coordinates of their container. `backdrop` is the colour
 * behind the text, or `undefined` for white paper.
 */
export function paintFlow(
  context: DrawingContext,
  flow: FlowLayout,
  left: number,
  top: number,
  backdrop?: string,
): void {
  const [x, y] = [left + flow.x, top + flow.y];
  // Backgrounds are painted first, because descenders may extend into the next paragraph.
  for (const block of flow.blocks) {
    if (block.kind === "paragraph") paintDecoration(context, block, x + block.x, y + block.y);
  }
  for (const block of flow.blocks) {
    if (block.kind === "table") paintTable(context, block, x + block.x, y + block.y, backdrop);
    else paintLines(context, block, x + block.x, y + block.y, block.decoration?.fill ?? backdrop);
  }
}

/** Paints text and the floats that are anchored in it. */
export function paintFlowWithFloats(
  context: DrawingContext,
  inset: FlowWithFloatsLayout,
  backdrop: string | undefined,
): void {
  // The floats are copied with absolute positions, and the layout itself stays unchanged. The flow
  // is painted at 0, 0 because paintFlow adds the position of the inset itself.
  const floats = inset.floats.map((float) => ({ ...float, x: inset.x + float.x, y: inset.y + float.y }));
  for (const float of floats) if (float.isBehindText) paintFloat(context, float, backdrop);
  paintFlow(context, inset, 0, 0, backdrop);
  for (const float of floats) if (!float.isBehindText) paintFloat(context, float, backdrop);
}

export function paintFloat(context: DrawingContext, float: FloatLayout, backdrop: string | undefined): void {
  const { node, figure } = float;
  if (TreePictureNode.is(node) || IgnoredTreePictureNode.is(node)) paintPicture(context, node, float);
  // A shape without a fill lets the surroundings show through, so its text keeps the backdrop of
  // the float.
  if (figure)
    paintFigure(context, figure, float, (content, fill) => paintFlowWithFloats(context, content, fill ?? backdrop));
  if (float.content) paintFlow(context, float.content, float.x, float.y, backdrop);
}

function paintDecoration(context: DrawingContext, { decoration }: ParagraphLayout, x: number, y: number): void {
  if (!decoration) return;
  const { fill, borders, width, height } = decoration;
  const box = { x: x + decoration.x, y: y + decoration.y, width, height };
  if (fill) fillBox(context, fill, box.x, box.y, width, height);
  // A paragraph has a grid of its own, so its borders aren't merged or joined with those of its
  // neighbours.
  new BorderGrid(context).add(box, borders, bordersInsideBox).paint();
}

function paintLines(
  context: DrawingContext,
  { lines }: ParagraphLayout,
  x: number,
  y: number,
  backdrop?: string,
): void {
  for (const line of lines) {
    paintLine(context, line, x + line.x, y, backdrop);
    // Figures that stand in the line like a letter are painted after its text.
    for (const piece of line.pieces) {
      if (piece.kind !== "picture" || !piece.figure) continue;
      const { figure, width, height } = piece;
      const { l = 0, t = 0 } = figure.node.drawing.effectExtent;
      // The bottom of the figure stands on the baseline: in a line at 100 with its baseline at 30,
      // a figure with a height of 20 starts at 110, plus the extent of its effects at the top.
      const frame = { x: x + line.x + piece.x + l, y: y + line.baseline - height + t, width, height };
      paintFigure(context, figure, frame, (content, fill) => paintFlowWithFloats(context, content, fill ?? backdrop));
    }
    // Lines have no y coordinate of their own, so they have to be painted in order.
    y += line.height;
  }
}

function paintTable(context: DrawingContext, table: TableLayout, x: number, y: number, backdrop?: string): void {
  // The cells of all rows are collected first, so that the backgrounds are finished before any
  // content. Otherwise the fill of a cell could cover text that extends from the one before it.
  const cells = table.rows.flatMap((row) =>
    row.cells.map((cell) => ({ ...cell, x: x + cell.x, y: y + row.y + cell.y })),
  );
  const borders = new BorderGrid(context);
  // The grid keeps the first visible border between two corners and ignores later ones. The
  // table's borders therefore win over those of a cell with the same side, and a cell's right
  // border over the left border of its neighbour.
  if (table.borders) borders.add({ ...table, x, y }, table.borders, bordersInsideBox);
  for (const cell of cells) {
    if (cell.fill) fillBox(context, cell.fill, cell.x, cell.y, cell.width, cell.height);
    // A cell is in the last row if it reaches the bottom of the table, which includes merged cells
    // that start further up. In a table from 0 to 100, a cell that ends at 99.8 counts.
    borders.add(cell, cell.borders, cell.y + cell.height > y + table.height - TOLERANCE ? lastCell : innerCell);
  }
  for (const cell of cells) paintCell(context, cell, cell.fill ?? backdrop);
  // Borders come last, so that neither fills nor content cover them.
  borders.paint();
}

function paintCell(context: DrawingContext, cell: CellLayout, backdrop: string | undefined): void {
  const { x, y, width, height, content, borders } = cell;
  const paint = () => paintFlow(context, content, x, y, backdrop);
  // Rotated content is clipped in any case, other content only if it overflows. The diagonals
  // below use unrotated coordinates, so they rely on withClip to restore the transformation.
  if (cell.direction) withClip(context, cell, () => paintRotatedContent(context, cell, backdrop));
  else if (overflows(cell)) withClip(context, cell, paint);
  else paint();
  paintDiagonal(context, borders.tl2br, x, y, width, height);
  // The negative width leads from the top right corner to the left.
  paintDiagonal(context, borders.tr2bl, x + width, y, -width, height);
}

function paintRotatedContent(context: DrawingContext, cell: CellLayout, backdrop: string | undefined): void {
  const isUp = cell.direction === "up";
  // Text that runs up starts at the bottom left corner, and its lines follow each other to the
  // right. Otherwise it starts at the top right corner, runs down, and its lines follow each other
  // to the left.
  context.translate(isUp ? cell.x : cell.x + cell.width, isUp ? cell.y + cell.height : cell.y);
  context.rotate(((isUp ? -1 : 1) * Math.PI) / 2);
  paintFlow(context, cell.content, 0, 0, backdrop);
}

/**
 * Whether the content of a cell needs to be clipped. A row with a fixed height may be too low for its text, and a
 * narrow cell may be too narrow for a picture.
 */
function overflows({ width, height, content }: CellLayout): boolean {
  // In a cell with a height of 20, content that ends at 20.4 isn't clipped, but content that ends
  // at 21 is.
  if (content.y + content.height > height + TOLERANCE) return true;
  return content.blocks.some(
    (block) =>
      block.kind === "paragraph" &&
      block.lines.some((line) => content.x + block.x + line.x + line.width > width + TOLERANCE),
  );
}

function paintDiagonal(
  context: DrawingContext,
  border: CellLayout["borders"]["tl2br"],
  x: number,
  y: number,
  across: number,
  down: number,
): void {
  const rule = borderToRule(border);
  if (!rule) return;
  context.strokeStyle = rule.color;
  // A line is at least one pixel wide, so that thin diagonals don't fade.
  context.lineWidth = Math.max(rule.width, context.pixelSize);
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(x + across, y + down);
  context.stroke();
}
