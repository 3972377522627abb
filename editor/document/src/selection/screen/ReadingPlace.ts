import { viewport } from "@zorvy/graphics";
import { findFirstLine, findPagePositions, getCursorByOffset, type PlacedLine, projectCursor } from "@zorvy/mapper";
import { Initable, service, when } from "@zorvy/signals";
import type { CursorLike, ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { type StableCursor, stableCursors } from "../../instructions/StableCursors.ts";
import { documentView } from "../../view/DocumentView.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { findOnPages, isInSight, isSettled, paneBoxOf, type ShownCursor } from "./findOnPages.ts";

/**
 * Keeps what the user reads where it is on the screen while something else than his own edits moves it on the pages:
 * the line of his caret if that is in sight, or else the first line that is.
 */
export class ReadingPlace extends Initable {
  #held: StableCursor | undefined;
  /**
   * The paragraph in which it was then. An update of contents may have replaced that, and the place would go to the
   * last of the new lines.
   */
  #paragraph: ModelTreeNode | undefined;
  /** How far down the pages it was in the last frame, at zoom 1. */
  #top = 0;
  /** The pages are being laid out anew around it. */
  #isMoving = false;
  /** What scrolling by whole pixels has left out. Many small edits would add up to a line. */
  #rest = 0;

  override init(): void {
    super.init();
    commandManager.beforeOthers(() => this.#holdLine());
    commandManager.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin !== "remote" || !this.#held) return;
      // The pages still show all lines where they were.
      if (this.#paragraph?.destroyed) {
        this.#release();
        this.#holdLine();
      }
      if (this.#held) this.#move();
    });
    when(
      () => documentView.pages !== undefined,
      () => this.onDestroy(documentView.pages!.beforeRender(() => this.#scroll())),
    );
    this.onDestroy(() => this.#release());
  }

  /** Holds a place through the next layout. Returns whether it is in sight, as it has to be. */
  hold(place: CursorLike): boolean {
    const shown = findOnPages(place);
    if (!shown || !isInSight(shown)) return false;
    this.#hold(place, shown);
    this.#move();
    return true;
  }

  #holdLine(): void {
    // It counts from where the user last saw it, which the pages may no longer tell.
    const held = this.#isMoving && this.#held && findOnPages(this.#held.cursor);
    if (held && isInSight(held)) return;
    this.#release();
    const line = findLine();
    const start = line && getCursorByOffset(line.line, -Infinity);
    const shown = start && findOnPages(start);
    if (shown) this.#hold(start, shown);
  }

  #hold(place: CursorLike, shown: ShownCursor): void {
    this.#release();
    this.#held = stableCursors.keep(place);
    this.#paragraph = shown.line?.paragraph;
    this.#top = paneBoxOf(shown).y / viewport.zoom.value;
  }

  #release(): void {
    if (this.#held) stableCursors.release(this.#held);
    this.#held = undefined;
    this.#isMoving = false;
  }

  #move(): void {
    this.#isMoving = true;
    documentView.pages?.requestFrame();
  }

  #scroll(): void {
    if (!this.#isMoving) return;
    const { builder, pages } = documentView;
    const [first, last] = pages!.visiblePages;
    // What was on these pages may have gone on to the next one.
    const isReady = (index: number) => builder!.layout.isLayoutReadyThrough(index);
    builder!.layOutUntil(() => !isReady(first) || isReady(last + 1));
    pages!.updateContentSize();
    const shown = findOnPages(this.#held!.cursor);
    if (shown) {
      const zoom = viewport.zoom.value;
      const top = paneBoxOf(shown).y / zoom;
      const way = (top - this.#top) * zoom + this.#rest;
      const pixels = Math.round(way);
      this.#top = top;
      this.#rest = way - pixels;
      if (pixels) viewport.scrollBy({ x: 0, y: pixels }, "instant");
    }
    if (isSettled(shown)) this.#release();
    else pages!.requestFrame();
  }
}

export const readingPlace = service(ReadingPlace);

function findLine(): PlacedLine | undefined {
  const { builder, pages: view } = documentView;
  if (!builder?.pages.length || !view) return undefined;
  const { y } = viewport.viewport;
  const [first, last] = view.visiblePages;
  const pages = builder.pages.slice(first, last + 1);
  // To look for a caret that is out of sight would cost more than the edit that has just come in.
  const caret = projectCursor(pages, selectionFocusStore.ends.focusPointer);
  if (caret?.line && isInSight({ ...caret, pageIndex: first + pages.indexOf(caret.page) })) {
    // Who is at the beginning stays there, and sees what comes before his line.
    const isFirst = !y && caret.line === findFirstLine(pages[0]!, caret.line.paragraph.closestRoot);
    return isFirst ? undefined : caret.line;
  }
  if (!y) return undefined;
  for (const [index, page] of pages.entries()) {
    const seen = [...findPagePositions(page).lines.values()].flat().filter((line) => {
      const { column, container, flow, paragraph } = line;
      const box = view.toScrollPane(first + index, { ...container, y: line.y, height: line.line.height });
      return column && !flow.turned && !paragraph.destroyed && box.y + box.height > y;
    });
    if (seen.length) return seen.reduce((top, line) => (line.y < top.y ? line : top));
  }
  return undefined;
}
