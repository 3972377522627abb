import { type Box, viewport } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { Initable, reaction, service, when } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import type { CursorLike } from "@zorvy/zizove";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { documentView } from "../../view/DocumentView.ts";
import { zoomStore } from "../../view/ZoomStore.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import {
  findOnPages,
  isLayoutCurrent,
  isVisibleInPane,
  paneBoxOf,
  REVEAL_MARGIN,
  visibleHeight,
} from "./findOnPages.ts";

interface WantedPlace {
  readonly place: CursorLike;
  readonly boxOn?: BoxOnPage;
}

type BoxOnPage = (page: PageLayout) => Box | undefined;
type Wanted = "selection" | "focus" | "passage" | WantedPlace;

/**
 * Scrolls to the selection after it was set, in the same frame in which it is displayed. Makes a caret visible, and a
 * longer selection if no part of it is visible.
 */
export class SelectionReveal extends Initable {
  #wanted: Wanted | undefined;

  override init(): void {
    super.init();
    editorSelection.onSet(() => this.#want("selection"));
    when(
      () => documentView.pages !== undefined,
      () => {
        this.onDestroy(documentView.pages!.beforeRender(() => this.#scroll()));
        this.onDestroy(zoomStore.onChoice(() => this.#keepFocusVisible()));
        this.onDestroy(
          reaction(
            () => viewport.viewport.height,
            (_, before) => this.#keepOverEdge(before),
          ),
        );
      },
    );
  }

  /** Makes the focus end of the selection visible, even if another part of it is already. */
  revealFocus(): void {
    this.#want("focus");
  }

  /** Makes the caret visible with some text after it. Call this after setting the caret. */
  revealPassage(): void {
    this.#want("passage");
  }

  /**
   * Scrolls a position to the top, such as a heading that a link leads to. Call this after setting the selection. For
   * content without a cursor, such as text in a shape, `boxOn` returns its box on the page of `cursor`.
   */
  scrollToTop(cursor: CursorLike, boxOn?: BoxOnPage): void {
    this.#want({ place: cursor, boxOn });
  }

  /** Leaves the scroll position unchanged although the selection was just set. */
  cancel(): void {
    this.#wanted = undefined;
  }

  /** Zooming keeps the top of the pane in place. This keeps the caret visible if it was. */
  #keepFocusVisible(): void {
    const shown = findOnPages(selectionFocusStore.ends.focusPointer);
    if (!shown || !isVisibleInPane(shown)) return;
    const follow = () => {
      this.#wanted = "focus";
      this.#scroll();
    };
    // Runs after the scroll caused by zooming.
    queueMicrotask(() => viewport.scrollScheduler(follow));
  }

  /** Scrolls if a toolbar that opens at the bottom would cover the selection. */
  #keepOverEdge(heightBefore: number): void {
    const shown = findOnPages(editorSelection.first.from);
    if (shown && !isVisibleInPane(shown) && isVisibleInPane(shown, shown, heightBefore)) this.#want("selection");
  }

  #want(wanted: Wanted): void {
    this.#wanted = wanted;
    documentView.pages?.requestFrame();
  }

  #scroll(): void {
    const wanted = this.#wanted;
    if (!wanted) return;
    const isWhole = wanted === "selection" && !editorSelection.caret;
    const focus = () => (isWhole ? editorSelection.first.from : selectionFocusStore.ends.focusPointer);
    const shown = findOnPages(typeof wanted === "object" ? wanted.place : focus());
    if (!isLayoutCurrent(shown)) {
      documentView.pages!.requestFrame();
      return;
    }
    this.#wanted = undefined;
    if (!shown || (isWhole && isVisibleInPane(shown, findOnPages(editorSelection.last.to)))) return;
    const box = typeof wanted === "object" ? wanted.boxOn?.(shown.page) : undefined;
    const { x, y, height } = paneBoxOf(shown, box);
    const seen = viewport.viewport;
    const space = visibleHeight();
    // Near the first lines of a page, shows the top of the page as well.
    const above = y - REVEAL_MARGIN < seen.y && y < space / 3 ? 0 : y - REVEAL_MARGIN;
    const nearest = Math.min(above, Math.max(seen.y, y + height + REVEAL_MARGIN - space));
    // After a long jump, the surrounding text should be visible as well.
    const isFar = Math.abs(nearest - seen.y) > space / 2;
    const lacksRoom = wanted === "passage" && (nearest !== seen.y || y > seen.y + space * 0.75);
    const top = typeof wanted === "object" ? y - REVEAL_MARGIN : isFar || lacksRoom ? y - space / 3 : nearest;
    const left = clamp(seen.x, x + REVEAL_MARGIN - seen.width, x - REVEAL_MARGIN);
    if (top !== seen.y || left !== seen.x) viewport.scrollTo({ x: Math.round(left), y: Math.round(top) }, "instant");
  }
}

export const selectionReveal = service(SelectionReveal);
