import type { DrawingContext } from "@zorvy/graphics";
import { fillBox } from "@zorvy/graphics";
import { formulaLinkAt, linkIndexOf } from "@zorvy/sheet-operations";
import type { SheetView } from "../scene/SheetView.ts";
import { paintBorders } from "./paintBorders.ts";
import { paintCellIcons } from "./paintCellIcons.ts";
import { paintCellPictures } from "./paintCellPictures.ts";
import { paintFills } from "./paintFills.ts";
import { paintGridLines } from "./paintGridLines.ts";
import { paintListButton } from "./paintListButton.ts";
import { paintPlacedText } from "./paintPlacedText.ts";
import type { PlacedText } from "./placeText.ts";
import { placeTexts } from "./placeTexts.ts";
import { VisibleCells } from "./VisibleCells.ts";

/** Distance between a data bar and the grid lines of its cell. */
const BAR_MARGIN = 1;

/** Paints the data bars of conditional formats. */
function paintDataBars(context: DrawingContext, cells: VisibleCells, pixelSize: number): void {
  cells.forEachBox((row, col, { x, y, width, height }) => {
    const bar = cells.view.conditionAt?.(row, col)?.bar;
    if (!bar) return;
    const space = width - pixelSize - 2 * BAR_MARGIN;
    const length = (bar.to - bar.from) * space;
    fillBox(
      context,
      bar.color,
      x + BAR_MARGIN + bar.from * space,
      y + BAR_MARGIN,
      length,
      height - pixelSize - 2 * BAR_MARGIN,
    );
  });
}

/** Paints the cells of a view. */
export function paintCells(context: DrawingContext, view: SheetView): void {
  const cells = new VisibleCells(view);
  if (!cells.rows.indexes.length || !cells.columns.indexes.length) return;
  const { pixelSize } = context;
  // Text is laid out first, because there are no grid lines where it overflows into the next cells.
  const texts = placeTexts(cells);
  if (view.showsGridLines) paintGridLines(context, cells, pixelSize);
  paintFills(context, cells, pixelSize);
  if (view.conditionAt) paintDataBars(context, cells, pixelSize);
  paintBorders(context, cells, pixelSize);
  if (view.pictureOf) paintCellPictures(context, cells);
  if (view.conditionAt) paintCellIcons(context, cells);
  for (const { chip } of texts) if (chip) paintChip(context, chip);
  for (const text of texts) {
    paintPlacedText(context, text, pixelSize, cells.columns.edges.at(-1));
    paintListButton(context, text);
  }
  if (view.isPaper) addCellLinks(context, cells);
}

function paintChip(context: DrawingContext, { x, y, width, height, color }: NonNullable<PlacedText["chip"]>): void {
  context.fillStyle = color;
  context.beginPath();
  context.roundRect(x, y, width, height, Math.min(height, width) / 2);
  context.fill();
}

/** Makes the cells with links to web addresses clickable in a PDF file. Links to cells are left out. */
function addCellLinks(context: DrawingContext, cells: VisibleCells): void {
  const {
    worksheet,
    view: { model, sheet, findLink = () => undefined },
  } = cells;
  const links = worksheet.hyperlinks.hyperlink;
  const index = linkIndexOf(worksheet);
  cells.forEachBox((row, col, { x, y, width, height }) => {
    const { target, location } =
      links[index.at(row, col) ?? -1] ?? formulaLinkAt(model, [sheet, row, col], findLink) ?? {};
    if (target) context.addLink(x, y, width, height, location ? `${target}#${location}` : target);
  });
}
