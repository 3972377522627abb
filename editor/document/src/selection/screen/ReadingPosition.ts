import { viewport } from "@zorvy/graphics";
import { findFirstLine, findPagePositions, getCursorByOffset, type PlacedLine, projectCursor } from "@zorvy/mapper";
import { Initable, service, when } from "@zorvy/signals";
import type { CursorLike, ModelTreeNode } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { type StableCursor, stableCursors } from "../../instructions/StableCursors.ts";
import { documentView } from "../../view/DocumentView.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { findOnPages, isLayoutCurrent, isVisibleInPane, paneBoxOf, type ShownCursor } from "./findOnPages.ts";

/**
 * Scrolls so that the text being read keeps its position on the screen when anything but the user's own edits moves it.
 * That text is the line of the caret if it is visible, otherwise the first visible line.
 */
export class ReadingPosition extends Initable {
  #held: StableCursor | undefined;
  /**
   * The paragraph of the held position at that time. If an update of a table of contents replaces it, the position
   * would move to the last new line.
   */
  #paragraph: ModelTreeNode | undefined;
  /** The vertical position in the last frame, at zoom 1. */
  #top = 0;
  /** Whether the layout around the held position is being updated. */
  #isMoving = false;
  /** The rounding error of previous scrolls, which would add up to a whole line over many small edits. */
  #rest = 0;

  override init(): void {
    super.init();
    commandManager.beforeOthers(() => this.#holdLine());
    commandManager.emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin !== "remote" || !this.#held) return;
      // The pages still have the layout from before the edit.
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

  /** Keeps a position in place during the next layout. Returns `false` if it isn't visible. */
  hold(position: CursorLike): boolean {
    const shown = findOnPages(position);
    if (!shown || !isVisibleInPane(shown)) return false;
    this.#hold(position, shown);
    this.#move();
    return true;
  }

  #holdLine(): void {
    // Keeps the position that is held already while its layout is updated, because the pages may not display it yet.
    const held = this.#isMoving && this.#held && findOnPages(this.#held.cursor);
    if (held && isVisibleInPane(held)) return;
    this.#release();
    const line = findLine();
    const start = line && getCursorByOffset(line.line, -Infinity);
    const shown = start && findOnPages(start);
    if (shown) this.#hold(start, shown);
  }

  #hold(position: CursorLike, shown: ShownCursor): void {
    this.#release();
    this.#held = stableCursors.keep(position);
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
    // The text of these pages may have moved to the next one.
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
    if (isLayoutCurrent(shown)) this.#release();
    else pages!.requestFrame();
  }
}

export const readingPosition = service(ReadingPosition);

function findLine(): PlacedLine | undefined {
  const { builder, pages: view } = documentView;
  if (!builder?.pages.length || !view) return undefined;
  const { y } = viewport.viewport;
  const [first, last] = view.visiblePages;
  const pages = builder.pages.slice(first, last + 1);
  // Only searches the visible pages, because searching all for the caret could take longer than the incoming edit.
  const caret = projectCursor(pages, selectionFocusStore.ends.focusPointer);
  if (caret?.line && isVisibleInPane({ ...caret, pageIndex: first + pages.indexOf(caret.page) })) {
    // At the very start, the view stays at the top, so that text inserted before the first line becomes visible.
    const isFirst = !y && caret.line === findFirstLine(pages[0]!, caret.line.paragraph.closestRoot);
    return isFirst ? undefined : caret.line;
  }
  if (!y) return undefined;
  for (const [index, page] of pages.entries()) {
    const seen = [...findPagePositions(page).lines.values()].flat().filter((line) => {
      const { column, container, flow, paragraph } = line;
      const box = view.toScrollPane(first + index, { ...container, y: line.y, height: line.line.height });
      return column && !flow.rotatedCell && !paragraph.destroyed && box.y + box.height > y;
    });
    if (seen.length) return seen.reduce((top, line) => (line.y < top.y ? line : top));
  }
  return undefined;
}
