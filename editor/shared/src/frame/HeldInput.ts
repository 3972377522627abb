import { Initable, observable, when } from "@zorvy/signals";
import { actionTable } from "../actions/ActionTable.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { keyOf, mayWrite } from "../input/keyOf.ts";
import { whenComponentsAreShown } from "../rendering/lazyComponent.ts";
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

/**
 * A text that the user has typed, or what does again something else that he has done. What comes next waits for the
 * answer.
 */
type Step = string | (() => unknown);

/**
 * Keeps what the user types and clicks while the document or a dialog is still on its way, and does it all in order
 * once that is there. Of what lies beside the pages, elements with `data-held` are for the document too, and those with
 * `data-zorvy-devtools` hear at once what is typed into them.
 */
export class HeldInput extends Initable {
  /** Something is held that may change the document. */
  @observable.ref accessor hasEdits = false;
  @observable.ref accessor #isComposing = false;
  readonly #steps: Step[] = [];
  /**
   * Without an element that takes text, dead keys and input methods would write nothing. A page that starts has one, so
   * that the focus has to go nowhere while a key is on its way.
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
    documentFocus.isHeld = true;
    documentFocus.focus();
    const ended = new AbortController();
    this.#listen({ signal: ended.signal, capture: true });
    const early = takeEarlyInput();
    early?.end();
    // A page that starts adds its actions later in this task.
    queueMicrotask(() => early && this.#holdEarlyInput(early));
    this.onDestroy(() => {
      ended.abort();
      documentFocus.isHeld = false;
      this.giveUpFocus();
    });
  }

  /**
   * Returns a text that was typed earlier as the user has gone on with it. What he has done after that is still held.
   */
  goOnWith(text: string): string {
    const end = this.#steps.findIndex((step) => typeof step !== "string");
    const written = [...text];
    for (const character of this.#steps.splice(0, end < 0 ? this.#steps.length : end).join("")) {
      if (character === "\b") written.pop();
      else written.push(character);
    }
    return written.join("");
  }

  /** Does all that is held, after `first`, and what is added meanwhile. From then on the page hears the user itself. */
  async release(first?: () => unknown): Promise<void> {
    if (this.#isComposing) await when(() => !this.#isComposing);
    this.giveUpFocus();
    await first?.();
    for (const step of this.#steps) await (typeof step === "string" ? typeText(step) : step());
    this.destroy();
  }

  /** Hands the focus back to the document, where a dialog that opens next will return it. */
  giveUpFocus(): void {
    if (!this.#input.isConnected) return;
    if (documentFocus.input === this.#input) documentFocus.input = this.#usualInput;
    this.#input.remove();
    if (documentFocus.hasFocus) documentFocus.focus();
  }

  #listen(options: AddEventListenerOptions): void {
    const hear = <Type extends keyof WindowEventMap>(type: Type, hold: (event: WindowEventMap[Type]) => void) =>
      window.addEventListener(type, (event) => event.isTrusted && hold(event), options);
    // A click beside all fields, or on a scroll bar, leads the focus to where no letter is heard.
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

  /** Returns whether nobody else is to act on the key. */
  #holdKey(event: KeyboardEvent): boolean {
    const key = keyOf(event);
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    const bound = key ? actionTable.boundTo(key) : [];
    // What writes a character is heard again when it does.
    if (!bound.length && mayWrite(event)) return false;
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
      // What is typed next may be meant for a field that this key has asked for.
      if (opensSomething) await whenComponentsAreShown();
    });
    return true;
  }

  #holdEarlyInput({ events }: EarlyInput): void {
    let isHeld = false;
    for (const event of events) {
      if (event instanceof KeyboardEvent) {
        isHeld = this.#holdKey(event);
        // What needs no document is done at once.
        if (!isHeld && !mayWrite(event)) repeatKey(event);
      } else if (!isHeld) this.#holdText(event.data);
    }
  }

  #holdText(text: string | null): void {
    if (!text) return;
    this.hasEdits = true;
    this.#steps.push(text);
  }

  /** A click on the pages says where the next keys belong. */
  #holdPointer(event: MouseEvent): void {
    const { pane } = documentFocus;
    const { type, target, button } = event;
    // The pane itself has the scroll bars, which work without a document.
    const isHeld = pane?.contains(target as Node) || (target as Element).closest("[data-held]") !== null;
    const isOnPages = button === 0 && target !== pane && isHeld;
    if (type.endsWith("down")) this.#isPressed = isOnPages;
    if (!pane || !(this.#isPressed || (type === "dblclick" && isOnPages))) return;
    this.#isPressed = type !== "mouseup";
    // Without its default, a pointer that is pressed would be heard of no more.
    if (event instanceof PointerEvent) event.stopImmediatePropagation();
    else swallow(event);
    const returnToPlace = documentFocus.notePlace();
    this.#steps.push(() => {
      returnToPlace();
      const Type = event.constructor as typeof MouseEvent;
      (document.elementFromPoint(event.x, event.y) ?? pane).dispatchEvent(new Type(type, event));
    });
  }
}

const isOwnInput = ({ target }: Event) => target instanceof Element && target.closest("[data-zorvy-devtools]") !== null;

/** The keys that write a text, or take it back, by what stands for them in it. */
const WRITING_KEYS: Record<string, string | undefined> = { "\n": "Enter", "\t": "Tab", "\b": "Backspace" };

/** Only the first who asks gets it. */
function takeEarlyInput(): EarlyInput | undefined {
  const page = globalThis as { earlyInput?: EarlyInput };
  const { earlyInput } = page;
  page.earlyInput = undefined;
  return earlyInput;
}

function characterOf(name: string): string | undefined {
  return Object.keys(WRITING_KEYS).find((character) => WRITING_KEYS[character] === name);
}

/** Types what a field has held for the document, with the keys that it was written by. */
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

/** Does what the browser does on Enter in a field, but not for a key that isn't the user's own. */
function pressEnter(field: Element): void {
  if (field instanceof HTMLTextAreaElement) insertText("\n");
  else if (field instanceof HTMLInputElement) field.form?.querySelector<HTMLElement>("[type=submit]")?.click();
}

/** Types into what has the focus. Browsers don't announce a text that comes from a script. */
function insertText(data: string): void {
  const announcement = new InputEvent("beforeinput", {
    inputType: "insertText",
    data,
    bubbles: true,
    cancelable: true,
  });
  const target = document.activeElement;
  // On a dialog's button the browser would type into the document behind it, which still has its caret.
  if (target?.dispatchEvent(announcement) && takesText(target)) document.execCommand("insertText", false, data);
}

function takesText(element: Element): boolean {
  return element.matches("input, textarea") || (element as HTMLElement).isContentEditable;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
