import type { PageLayout } from "@zorvy/mapper";
import { paintPage } from "../painting/paintPage.ts";
import { createFakeDrawingContext } from "./createFakeDrawingContext.ts";

/** Returns all text on a page in the order in which it is painted. */
export function readPaintedText(page: PageLayout): string {
  let text = "";
  paintPage(createFakeDrawingContext({ drawText: (piece) => void (text += piece) }), page);
  return text;
}
