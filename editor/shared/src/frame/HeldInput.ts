import { Initable, observable, when } from "@zorvy/signals";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { canInsertCharacter, keyNameOf } from "../input/keyNameOf.ts";
import { whenComponentsAreRendered } from "../rendering/lazyComponent.ts";
import type { EarlyInput } from "./earlyInput.ts";
import { frameStore } from "./FrameStore.ts";

const POINTER_EVENTS = [
  "pointerdown",
  "mousedown",
  "pointermove",
  "mousemove",
  "pointerup",
  "mouseup",
  "dblclick",
] as const;

/** Typed text, or a function that repeats another input. The next step waits for its result. */
type Step = string | (() => unknown);

/**
 * Holds back typed text and clicks while the document or a dialog is loading, and applies them in order afterwards.
 * Apart from the pages, this includes elements with `data-held`. Elements with `data-zorvy-devtools` receive their
 * input at once.
 */
export class HeldInput extends Initable {
  /** Whether the held input may change the document. */
  @observable.ref accessor hasEdits = false;
  @observable.ref accessor #isComposing = false;
  readonly #steps: Step[] = [];
  /**
   * Dead keys and input methods need a focused text field. The index.html already contains one, so that the focus
   * needn't move while the user is typing.
   */
  readonly #input =
    document.querySelector<HTMLTextAreaElement>(".zrv-held-input") ?? document.createElement("textarea");
  readonly #usualInput = documentFocus.input;
  #isPressed = false;

  override init(): void {
    super.init();
    const input = this.#input;
    input.className = "zrv-held-input";
    if (!input.isConnected) document.body.append(input);
    documentFocus.input = input;
    documentFocus.isInputHeld = true;
    documentFocus.focus();
    const ended = new AbortController();
    this.#listen({ signal: ended.signal, capture: true });
    const early = takeEarlyInput();
    early?.end();
    // Actions are registered later in the same task.
    queueMicrotask(() => early && this.#holdEarlyInput(early));
    this.onDestroy(() => {
      ended.abort();
      documentFocus.isInputHeld = false;
      this.releaseFocus();
    });
  }

  /**
   * Applies the held typing up to the first other key to `text`, which was typed earlier, and returns the result. The
   * remaining input stays held.
   */
  applyHeldTyping(text: string): string {
    const end = this.#steps.findIndex((step) => typeof step !== "string");
    const written = [...text];
    for (const character of this.#steps.splice(0, end < 0 ? this.#steps.length : end).join("")) {
      if (character === "\b") written.pop();
      else written.push(character);
    }
    return written.join("");
  }

  /**
   * Calls `first` and applies all held input, including input that arrives in the meantime. Then input is handled
   * normally again.
   */
  async release(first?: () => unknown): Promise<void> {
    if (this.#isComposing) await when(() => !this.#isComposing);
    this.releaseFocus();
    await first?.();
    for (const step of this.#steps) await (typeof step === "string" ? typeText(step) : step());
    this.destroy();
  }

  /** Returns the focus to the document, so that a dialog that opens next restores it there. */
  releaseFocus(): void {
    if (!this.#input.isConnected) return;
    if (documentFocus.input === this.#input) documentFocus.input = this.#usualInput;
    this.#input.remove();
    if (documentFocus.hasFocus) documentFocus.focus();
  }

  #listen(options: AddEventListenerOptions): void {
    const hear = <Type extends keyof WindowEventMap>(type: Type, hold: (event: WindowEventMap[Type]) => void) =>
      window.addEventListener(type, (event) => event.isTrusted && hold(event), options);
    // A click outside of fields, or on a scroll bar, would move the focus to an element that receives no text.
    const keepFocus = () => documentFocus.hasFocus && this.#input.focus({ preventScroll: true });
    hear("mouseup", keepFocus);
    hear("keydown", keepFocus);
    hear("keydown", (event) => isOwnInput(event) || this.#holdKey(event));
    hear("beforeinput", (event) => {
      if (event.inputType !== "insertText" || isOwnInput(event)) return;
      swallow(event);
      this.#holdText(event.data);
    });
    for (const type of POINTER_EVENTS) hear(type, (event) => this.#holdPointer(event));
    this.#input.addEventListener("compositionstart", () => (this.#isComposing = true), options);
    const endComposition = ({ data }: CompositionEvent) => {
      this.#holdText(data);
      this.#isComposing = false;
    };
    this.#input.addEventListener("compositionend", endComposition, options);
  }

  /** Returns whether the key was held back. */
  #holdKey(event: KeyboardEvent): boolean {
    const key = keyNameOf(event);
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    const bound = key ? actionTable.boundTo(key) : [];
    // If the key writes a character, the `beforeinput` event is held instead.
    if (!bound.length && canInsertCharacter(event)) return false;
    if (!this.#steps.length && bound.some(({ needsNoDocument }) => needsNoDocument)) return false;
    swallow(event);
    this.hasEdits ||= bound.some(({ edits }) => edits);
    const character = event.shiftKey || isShortcut ? undefined : characterOf(event.key);
    if (character) {
      this.#steps.push(character);
      return true;
    }
    this.#steps.push(async () => {
      const opensSomething = isShortcut || /^F\d/.test(event.key);
      if (opensSomething) await frameStore.show();
      repeatKey(event);
      // The next text may be meant for a field that this shortcut opens.
      if (opensSomething) await whenComponentsAreRendered();
    });
    return true;
  }

  #holdEarlyInput({ events }: EarlyInput): void {
    let isHeld = false;
    for (const event of events) {
      if (event instanceof KeyboardEvent) {
        isHeld = this.#holdKey(event);
        // Keys for actions that need no document are applied at once.
        if (!isHeld && !canInsertCharacter(event)) repeatKey(event);
      } else if (!isHeld) this.#holdText(event.data);
    }
  }

  #holdText(text: string | null): void {
    if (!text) return;
    this.hasEdits = true;
    this.#steps.push(text);
  }

  /** Holds back clicks on the pages, because they determine where the next keys apply. */
  #holdPointer(event: MouseEvent): void {
    const { pane } = documentFocus;
    const { type, target, button } = event;
    // The pane itself has the scroll bars, which work without a document.
    const isHeld = pane?.contains(target as Node) || (target as Element).closest("[data-held]") !== null;
    const isOnPages = button === 0 && target !== pane && isHeld;
    if (type.endsWith("down")) this.#isPressed = isOnPages;
    if (!pane || !(this.#isPressed || (type === "dblclick" && isOnPages))) return;
    this.#isPressed = type !== "mouseup";
    // Preventing the default of a pointer event would also suppress the mouse events after it.
    if (event instanceof PointerEvent) event.stopImmediatePropagation();
    else swallow(event);
    const returnToPlace = documentFocus.rememberScrollPosition();
    this.#steps.push(() => {
      returnToPlace();
      const Type = event.constructor as typeof MouseEvent;
      (document.elementFromPoint(event.x, event.y) ?? pane).dispatchEvent(new Type(type, event));
    });
  }
}

const isOwnInput = ({ target }: Event) => target instanceof Element && target.closest("[data-zorvy-devtools]") !== null;

/** The keys that insert or delete text, by the characters that represent them. */
const WRITING_KEYS: Record<string, string | undefined> = { "\n": "Enter", "\t": "Tab", "\b": "Backspace" };

/** Returns the early input, and removes it, so that it is only applied once. */
function takeEarlyInput(): EarlyInput | undefined {
  const page = globalThis as { earlyInput?: EarlyInput };
  const { earlyInput } = page;
  page.earlyInput = undefined;
  return earlyInput;
}

function characterOf(name: string): string | undefined {
  return Object.keys(WRITING_KEYS).find((character) => WRITING_KEYS[character] === name);
}

/** Types held text into the focused element, with key events for line breaks, tabs and deletions. */
export function typeText(text: string): void {
  for (const part of text.split(/([\n\t\b])/)) {
    const key = WRITING_KEYS[part];
    if (key) repeatKey({ key, code: key, bubbles: true, cancelable: true });
    else if (part) insertText(part);
  }
}

function repeatKey(event: KeyboardEventInit): void {
  const target = document.activeElement ?? document.body;
  const isTaken = !target.dispatchEvent(new KeyboardEvent("keydown", event));
  if (event.key === "Enter" && !isTaken) pressEnter(target);
}

/** Simulates the default action of Enter in a field, which browsers don't run for untrusted events. */
function pressEnter(field: Element): void {
  if (field instanceof HTMLTextAreaElement) insertText("\n");
  else if (field instanceof HTMLInputElement) field.form?.querySelector<HTMLElement>("[type=submit]")?.click();
}

/**
 * Inserts text into the focused element. Fires `beforeinput` explicitly, because browsers don't do so for text inserted
 * by a script.
 */
function insertText(data: string): void {
  const announcement = new InputEvent("beforeinput", {
    inputType: "insertText",
    data,
    bubbles: true,
    cancelable: true,
  });
  const target = document.activeElement;
  // If a button of a dialog has the focus, `execCommand` would insert into the document behind it, which still has its
  // caret.
  if (target?.dispatchEvent(announcement) && takesText(target)) document.execCommand("insertText", false, data);
}

function takesText(element: Element): boolean {
  return element.matches("input, textarea") || (element as HTMLElement).isContentEditable;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
