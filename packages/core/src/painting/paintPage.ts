import { type DrawingContext, fillBox, paintRule, pointsToPixels } from "@zorvy/graphics";
import type { NotesLayout, PageLayout } from "@zorvy/mapper";
import type { DocumentNode } from "@zorvy/zizove";
import { BorderGrid, bordersInsideBox, bordersOutsideBox } from "./BorderGrid.ts";
import { paintFloat, paintFlow, paintFlowWithFloats } from "./paintFlow.ts";

const notesSeparator = { kind: "single", color: "#000000", width: 0.75 };

/**
 * Paints a page on white paper, both for the screen and for PDF files.
 *
 * Some of the painted data is in the model and not in the layout. An observer that calls this function therefore runs
 * again when a picture has loaded or a revision has been removed.
 */
export function paintPage(context: DrawingContext, page: PageLayout): void {
  const { background, settings } = page.section.root as DocumentNode;
  const backdrop = settings.displayBackgroundShape ? background.value : undefined;
  if (backdrop) fillBox(context, backdrop, 0, 0, page.width, page.height);
  paintPageBorders(context, page, "back");
  for (const float of page.floats) if (float.isBehindText) paintFloat(context, float, backdrop);
  // This is also the reading order of the text in a PDF.
  for (const flow of [page.header, ...page.columns]) if (flow) paintFlow(context, flow, 0, 0, backdrop);
  for (const notes of [page.endnotes, page.notes]) if (notes) paintNotes(context, notes, backdrop);
  if (page.footer) paintFlow(context, page.footer, 0, 0, backdrop);
  paintColumnSeparators(context, page);
  for (const float of page.floats) if (!float.isBehindText) paintFloat(context, float, backdrop);
  paintPageBorders(context, page, "front");
}

function paintNotes(context: DrawingContext, notes: NotesLayout, backdrop: string | undefined): void {
  const { x, y, separator } = notes;
  if (separator) paintRule(context, notesSeparator, "horizontal", y + separator.y, x, x + separator.width);
  paintFlowWithFloats(context, notes, backdrop);
}

/** Paints a separator before each column with text. It is as long as the longer of the two columns next to it. */
function paintColumnSeparators(context: DrawingContext, { columns }: PageLayout): void {
  for (const [index, column] of columns.entries()) {
    const next = columns[index + 1];
    if (!column.hasSeparator || !next?.blocks.length) continue;
    const x = (column.x + column.width + next.x) / 2;
    const bottom = column.y + Math.max(column.height, next.height);
    paintRule(context, { kind: "single", color: "#000000", width: 1 }, "vertical", x, column.y, bottom);
  }
}

/** Paints the border around a page if it belongs to `layer`. */
function paintPageBorders(context: DrawingContext, page: PageLayout, layer: "back" | "front"): void {
  const borders = page.section.getPgBorders();
  if (borders?.zOrder !== layer) return;
  if (borders.display === (page.isFirstOfSection ? "notFirstPage" : "firstPage")) return;
  const margins = page.section.getPgMar();
  const isAroundText = borders.offsetFrom === "text";
  const inset = (side: "left" | "top" | "right" | "bottom"): number => {
    const space = pointsToPixels(borders[side]?.space ?? 0);
    return isAroundText ? Math.abs(margins[side]) + (side === "left" ? margins.gutter : 0) - space : space;
  };
  const [x, y] = [inset("left"), inset("top")];
  const box = { x, y, width: page.width - inset("right") - x, height: page.height - inset("bottom") - y };
  new BorderGrid(context).add(box, borders, isAroundText ? bordersOutsideBox : bordersInsideBox).paint();
}
