import { busyUser, documentFocus } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { event, Initable, reaction, service } from "@zorvy/signals";
import { documentView } from "../../view/DocumentView.ts";
import { followGesture } from "./followGesture.ts";
import { followRestingFinger } from "./followRestingFinger.ts";
import { type HitTarget, hitAt } from "./HitTarget.ts";
import { LongPressDetector } from "./LongPressDetector.ts";
import type { PointerGesture, PointerTool } from "./PointerTool.ts";
import { isInSelection, readOnlyTextAt, selectForContextMenu, textSelectionTool } from "./textSelectionTool.ts";

/** Hands what the pointer does on the pages to the tools of the features. What lies over the pages keeps its events. */
export class PointerInput extends Initable {
  /**
   * The pointer has moved with no button held, or a key such as Ctrl has changed under it. Nothing when it has left.
   */
  readonly onHover = event<HitTarget | undefined>();
  /** Comes before any tool is asked. */
  readonly onPress = event<HitTarget>();
  #tools: readonly PointerTool[] = [textSelectionTool];
  #hovering: MouseEvent | undefined;
  #isInGesture = false;

  override init(): void {
    super.init();
    let listening: AbortController | undefined;
    this.onDestroy(() => listening?.abort());
    reaction(
      () => viewport.element,
      (pane) => {
        listening?.abort();
        listening = new AbortController();
        if (pane) this.#listen(pane, { signal: listening.signal });
      },
      { fireImmediately: true },
    );
  }

  /** Adds a tool, and returns the function that takes it away. */
  addTool(tool: PointerTool): () => void {
    this.#tools = [...this.#tools, tool].sort((a, b) => a.order - b.order);
    return () => {
      this.#tools = this.#tools.filter((other) => other !== tool);
    };
  }

  /**
   * Follows a press on an element over the pages as if a tool had taken it: with hits, and with scrolling at the edge.
   */
  follow(press: MouseEvent, gesture: PointerGesture): void {
    this.#isInGesture = true;
    const endBusy = busyUser.begin();
    followGesture(press, gesture, () => {
      this.#isInGesture = false;
      endBusy();
    });
  }

  #listen(pane: HTMLElement, options: { signal: AbortSignal }): void {
    pane.addEventListener("mousedown", (event) => this.#press(event), options);
    pane.addEventListener("mousemove", (event) => this.#hover(isOnPages(event) ? event : undefined), options);
    pane.addEventListener("mouseleave", () => this.#hover(undefined), options);
    const longPresses = new LongPressDetector((press) => this.#longPress(press));
    const isTouch = (event: Event) => (event as PointerEvent).pointerType === "touch";
    pane.addEventListener(
      "pointerdown",
      (event) => isTouch(event) && isOnPages(event) && longPresses.detect(event),
      options,
    );
    // The menu is about the selection, which is never in a note.
    const isOnNote = (event: MouseEvent) => {
      const hit = isOnPages(event) ? hitAt(event) : undefined;
      return hit !== undefined && readOnlyTextAt(hit) === "notes";
    };
    // For a finger it is the detector that asks for the menu.
    const lacksMenu = (event: MouseEvent) => isTouch(event) || isOnNote(event);
    pane.addEventListener("contextmenu", (event) => lacksMenu(event) && event.preventDefault(), options);
    for (const type of ["keydown", "keyup"] as const) {
      window.addEventListener(type, (event) => this.#followModifier(event), options);
    }
  }

  #press(event: MouseEvent): void {
    if (!isOnPages(event) || event.defaultPrevented) return;
    // The browser would move the focus from the text's input to the pane.
    event.preventDefault();
    documentFocus.focus();
    const hit = this.#isInGesture || (event.button !== 0 && event.button !== 2) ? undefined : hitAt(event);
    if (!hit) return;
    this.onPress.fire(hit);
    for (const tool of this.#tools) {
      const gesture = tool.press?.(hit);
      if (!gesture) continue;
      if (event.button === 0) this.follow(event, gesture);
      return;
    }
  }

  /** A finger that rests asks for the context menu. What is selected can be dragged from there on. */
  #longPress(press: PointerEvent): void {
    const hit = hitAt(press);
    if (!hit) return;
    followRestingFinger(press, isInSelection(hit));
    selectForContextMenu(hit, "word");
    const { clientX, clientY } = press;
    press.target!.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true, clientX, clientY }));
  }

  #followModifier({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): void {
    if (!this.#hovering || (key !== "Control" && key !== "Meta")) return;
    const { clientX, clientY } = this.#hovering;
    this.#hover(new MouseEvent("mousemove", { clientX, clientY, ctrlKey, metaKey, altKey, shiftKey }));
  }

  #hover(event: MouseEvent | undefined): void {
    const { pages, builder } = documentView;
    this.#hovering = event;
    // A pointer that only passes by doesn't make the user wait for the layout.
    const isBehind = builder?.state === "building" && !builder.layout.isLayoutReadyThrough(pages!.visiblePages[1]);
    if (this.#isInGesture || !pages || (event && isBehind)) return;
    const hit = event && hitAt(event);
    if (hit) pages.element.style.cursor = this.#tools.map((tool) => tool.cursorAt?.(hit)).find(Boolean) ?? "";
    this.onHover.fire(hit);
  }
}

export const pointerInput = service(PointerInput);

/** The desk beside the pages counts, and the scroll bars don't. */
function isOnPages({ target, offsetX, offsetY }: MouseEvent): boolean {
  const { element, viewport: seen } = viewport;
  if (target === element) return offsetX < seen.width && offsetY < seen.height;
  return documentView.pages?.element.contains(target as Node) ?? false;
}
