import { type Box, viewport } from "@zorvy/graphics";
import type { PageLayout } from "@zorvy/mapper";
import { Initable, reaction, service, when } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import type { CursorLike } from "@zorvy/zizove";
import { editorSelection } from "../../places/EditorSelection.ts";
import { documentView } from "../../view/DocumentView.ts";
import { zoomStore } from "../../view/ZoomStore.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { findOnPages, isInSight, isSettled, MARGIN, paneBoxOf, seenHeight } from "./findOnPages.ts";

interface WantedPlace {
  readonly place: CursorLike;
  readonly boxOn?: BoxOnPage;
}

type BoxOnPage = (page: PageLayout) => Box | undefined;
type Wanted = "selection" | "focus" | "passage" | WantedPlace;

/**
 * Scrolls to the selection whenever it is set, in the frame that shows it. A caret is brought into sight, and a longer
 * selection if nothing of it is seen.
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
        this.onDestroy(zoomStore.onChoice(() => this.#keepInSight()));
        this.onDestroy(
          reaction(
            () => viewport.viewport.height,
            (_, before) => this.#keepOverEdge(before),
          ),
        );
      },
    );
  }

  /** Shows the end of the selection that moves, however much else of it is seen. */
  revealFocus(): void {
    this.#want("focus");
  }

  /** Shows the caret with room to read on from it. Call it after setting the caret. */
  revealPassage(): void {
    this.#want("passage");
  }

  /**
   * Scrolls until a place is at the top, as for a heading that a link leads to. Call it after setting the selection.
   * What no cursor leads to, as the text of a shape, is given by a place on its page, and by its box there.
   */
  scrollToTop(cursor: CursorLike, boxOn?: BoxOnPage): void {
    this.#want({ place: cursor, boxOn });
  }

  /** The selection that was just set stays where it is, seen or not. */
  cancel(): void {
    this.#wanted = undefined;
  }

  /** Zooming leaves in its place what is at the top of the pane. A caret that would get out of sight is followed. */
  #keepInSight(): void {
    const shown = findOnPages(selectionFocusStore.ends.focusPointer);
    if (!shown || !isInSight(shown)) return;
    const follow = () => {
      this.#wanted = "focus";
      this.#scroll();
    };
    // Behind the scroll that belongs to the zoom.
    queueMicrotask(() => viewport.scrollScheduler(follow));
  }

  /** A bar that opens takes its room from the pages. What is selected doesn't vanish below their edge by that. */
  #keepOverEdge(heightBefore: number): void {
    const shown = findOnPages(editorSelection.first.from);
    if (shown && !isInSight(shown) && isInSight(shown, shown, heightBefore)) this.#want("selection");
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
    if (!isSettled(shown)) {
      documentView.pages!.requestFrame();
      return;
    }
    this.#wanted = undefined;
    if (!shown || (isWhole && isInSight(shown, findOnPages(editorSelection.last.to)))) return;
    const box = typeof wanted === "object" ? wanted.boxOn?.(shown.page) : undefined;
    const { x, y, height } = paneBoxOf(shown, box);
    const seen = viewport.viewport;
    const room = seenHeight();
    // Who comes back to the first lines sees the head of their page too.
    const above = y - MARGIN < seen.y && y < room / 3 ? 0 : y - MARGIN;
    const nearest = Math.min(above, Math.max(seen.y, y + height + MARGIN - room));
    // After a leap the user needs to see what is around the place.
    const isFar = Math.abs(nearest - seen.y) > room / 2;
    const lacksRoom = wanted === "passage" && (nearest !== seen.y || y > seen.y + room * 0.75);
    const top = typeof wanted === "object" ? y - MARGIN : isFar || lacksRoom ? y - room / 3 : nearest;
    const left = clamp(seen.x, x + MARGIN - seen.width, x - MARGIN);
    if (top !== seen.y || left !== seen.x) viewport.scrollTo({ x: Math.round(left), y: Math.round(top) }, "instant");
  }
}

export const selectionReveal = service(SelectionReveal);
