import { viewport } from "@zorvy/graphics";
import { findPagePositions, hitPage, type PageLayout } from "@zorvy/mapper";
import { isInReadOnlyText, type ParagraphNode, type Range } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { rangeBetween } from "../positions/rangeBetween.ts";
import { documentView } from "../view/DocumentView.ts";

/** Returns the pages that are visible or within the given distances above and below, in screen pixels. */
export function pagesInBand(above: number, below: number): readonly PageLayout[] {
  const [first, last] = endsOfBand(above, below);
  return documentView.builder!.pages.slice(first, last + 1);
}

/** Whether `pagesInBand` returns pages, and their layout is up to date. */
export function arePagesReady(above: number, below: number): boolean {
  const [, last] = endsOfBand(above, below);
  return last >= 0 && documentView.layout.isLayoutReadyThrough(last);
}

/**
 * Returns the text of the body on `pagesInBand`, within the given distances, or `undefined` if its layout is outdated.
 */
export function viewportTextRange(above: number, below: number): Range | undefined {
  if (!arePagesReady(above, below)) return undefined;
  const { builder, pages } = documentView;
  const { x, y, bottom } = viewport.viewport;
  const [from, to] = [y - above, bottom + below].map((edge) => {
    const { index, point } = pages!.findNearestPage({ x, y: edge });
    const page = builder!.pages[index]!;
    return hitPage(page, { x: page.width / 2, y: point.y }, commandManager.document).textCursor;
  });
  return from && to && rangeBetween(from, to);
}

/** Returns the editable paragraphs that are at least partly on a page. */
export function paragraphsOn(page: PageLayout): ParagraphNode[] {
  const paragraphs = [...findPagePositions(page).lines.keys()] as ParagraphNode[];
  return paragraphs.filter((paragraph) => !paragraph.destroyed && paragraph.hasRoot && !isInReadOnlyText(paragraph));
}

function endsOfBand(above: number, below: number): [first: number, last: number] {
  const view = documentView.pages!;
  if (!view.column.pages.length) return [0, -1];
  const { x, y, bottom } = viewport.viewport;
  return [view.findNearestPage({ x, y: y - above }).index, view.findNearestPage({ x, y: bottom + below }).index];
}
