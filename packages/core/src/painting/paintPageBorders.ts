/*
 * Turns a section's border settings into a box on the page and paints it with `BorderGrid`,
 * provided that the requested layer and the page's place in its section match. A caller has to ask
 * for both layers, since a call for the other one paints nothing.
 */
import { type DrawingContext, pointsToPixels } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { BorderGrid, insideBox, outsideBox } from "./BorderGrid.ts";

/** Paints the border around a page, if it has one in this layer. */
export function paintPageBorders(context: DrawingContext, page: PageLayout, layer: "back" | "front"): void {
  const borders = page.section.getPgBorders();
  if (borders?.zOrder !== layer) return;
  if (borders.display === (page.isFirstOfSection ? "notFirstPage" : "firstPage")) return;
  const margins = page.section.getPgMar();
  const isAroundText = borders.offsetFrom === "text";
  const inset = (side: "left" | "top" | "right" | "bottom"): number => {
    const space = pointsToPixels(borders[side]?.space ?? 0);
    // With a margin of 96 pixels and a space of 24 points (32 pixels), the border is 64 pixels
    // from the paper's edge when measured from the text, and 32 otherwise.
    return isAroundText ? Math.abs(margins[side]) + (side === "left" ? margins.gutter : 0) - space : space;
  };
  const [x, y] = [inset("left"), inset("top")];
  const box = { x, y, width: page.width - inset("right") - x, height: page.height - inset("bottom") - y };
  new BorderGrid(context).add(box, borders, isAroundText ? outsideBox : insideBox).paint();
}
