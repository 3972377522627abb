import { viewport } from "@zorvy/graphics";
import { type PageLayout, placesOn } from "@zorvy/mapper";
import { isReadOnlyStory, type ParagraphNode } from "@zorvy/zizove";
import { documentView } from "../view/DocumentView.ts";

/** The band is what the viewport shows, with a margin above and one below, in pixels of the screen. */

export function pagesInBand(above: number, below: number): readonly PageLayout[] {
  const [first, last] = endsOfBand(above, below);
  return documentView.builder!.pages.slice(first, last + 1);
}

/** Whether the band has pages, and these show the document as it is now. */
export function arePagesReady(above: number, below: number): boolean {
  const [, last] = endsOfBand(above, below);
  return last >= 0 && documentView.layout.isLayoutReadyThrough(last);
}

/** The paragraphs that stand on a page, whole or in part, and that can be edited. */
export function paragraphsOn(page: PageLayout): ParagraphNode[] {
  const paragraphs = [...placesOn(page).lines.keys()] as ParagraphNode[];
  return paragraphs.filter((paragraph) => !paragraph.destroyed && paragraph.hasRoot && !isReadOnlyStory(paragraph));
}

function endsOfBand(above: number, below: number): [first: number, last: number] {
  const view = documentView.pages!;
  if (!view.column.pages.length) return [0, -1];
  const { x, y, bottom } = viewport.viewport;
  return [view.locate({ x, y: y - above }).index, view.locate({ x, y: bottom + below }).index];
}
