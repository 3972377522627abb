import { busyUser, documentFocus } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { event, Initable, reaction, service } from "@zorvy/signals";
import { documentView } from "../../view/DocumentView.ts";
import { followGesture } from "./followGesture.ts";
import { followLongPress } from "./followLongPress.ts";
import { type HitTarget, hitTargetAt } from "./HitTarget.ts";
import { LongPressDetector } from "./LongPressDetector.ts";
import type { PointerGesture, PointerTool } from "./PointerTool.ts";
import { isInSelection, readOnlyTextAt, selectForContextMenu, textSelectionTool } from "./textSelectionTool.ts";

/** Passes pointer events on the pages to the tools of the features. Elements over the pages handle their own events. */
export class PointerInput extends Initable {
  /**
   * Fires when the pointer has moved without a pressed button, or a modifier key has changed. The argument is
   * `undefined` after the pointer has left.
   */
  readonly onHover = event<HitTarget | undefined>();
  /** Fires before any tool gets the press. */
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

  /** Adds a tool, and returns the function that removes it. */
  addTool(tool: PointerTool): () => void {
    this.#tools = [...this.#tools, tool].sort((a, b) => a.order - b.order);
    return () => {
      this.#tools = this.#tools.filter((other) => other !== tool);
    };
  }

  /**
   * Runs a gesture that begins on an element over the pages like that of a tool, with hit tests and automatic
   * scrolling.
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
    // The context menu acts on the selection, which is never in a note.
    const isOnNote = (event: MouseEvent) => {
      const hit = isOnPages(event) ? hitTargetAt(event) : undefined;
      return hit !== undefined && readOnlyTextAt(hit) === "notes";
    };
    // For touch input, `LongPressDetector` opens the menu.
    const lacksMenu = (event: MouseEvent) => isTouch(event) || isOnNote(event);
    pane.addEventListener("contextmenu", (event) => lacksMenu(event) && event.preventDefault(), options);
    for (const type of ["keydown", "keyup"] as const) {
      window.addEventListener(type, (event) => this.#followModifier(event), options);
    }
  }

  #press(event: MouseEvent): void {
    if (!isOnPages(event) || event.defaultPrevented) return;
    // The browser would move the focus from the text input to the pane.
    event.preventDefault();
    documentFocus.focus();
    const hit = this.#isInGesture || (event.button !== 0 && event.button !== 2) ? undefined : hitTargetAt(event);
    if (!hit) return;
    this.onPress.fire(hit);
    for (const tool of this.#tools) {
      const gesture = tool.press?.(hit);
      if (!gesture) continue;
      if (event.button === 0) this.follow(event, gesture);
      return;
    }
  }

  /** Opens the context menu. If the finger is on the selection, it can then drag that. */
  #longPress(press: PointerEvent): void {
    const hit = hitTargetAt(press);
    if (!hit) return;
    followLongPress(press, isInSelection(hit));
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
    // Moving the pointer without a press must not wait for the layout.
    const isBehind = builder?.state === "building" && !builder.layout.isLayoutReadyThrough(pages!.visiblePages[1]);
    if (this.#isInGesture || !pages || (event && isBehind)) return;
    const hit = event && hitTargetAt(event);
    if (hit) pages.element.style.cursor = this.#tools.map((tool) => tool.cursorAt?.(hit)).find(Boolean) ?? "";
    this.onHover.fire(hit);
  }
}

export const pointerInput = service(PointerInput);

/** Includes the area around the pages, but not the scroll bars. */
function isOnPages({ target, offsetX, offsetY }: MouseEvent): boolean {
  const { element, viewport: seen } = viewport;
  if (target === element) return offsetX < seen.width && offsetY < seen.height;
  return documentView.pages?.element.contains(target as Node) ?? false;
}
