import type { PageLayout } from "@zorvy/mapper";
import { paintPage } from "../painting/paintPage.ts";
import { paintingOf } from "./paintingOf.ts";

/** All letters that a page shows, in the order in which they are painted. */
export function readShownText(page: PageLayout): string {
  let text = "";
  paintPage(paintingOf({ drawText: (piece) => void (text += piece) }), page);
  return text;
}
