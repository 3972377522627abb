import type { PageLayout } from "@zorvy/mapper";
import { paintPage } from "../painting/paintPage.ts";
import { paintingOf } from "./paintingOf.ts";

/** Returns all text on a page in the order in which it is painted. */
export function readShownText(page: PageLayout): string {
  let text = "";
  paintPage(paintingOf({ drawText: (piece) => void (text += piece) }), page);
  return text;
}
