import { documentFocus } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import { Initable, observable, reaction, service } from "@zorvy/signals";
import { clamp, debounce } from "@zorvy/utils";
import { isTextNodeBase } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { OBJECT_CHARACTER, PlainText } from "../positions/PlainText.ts";
import { paragraphOf } from "../positions/positions.ts";
import { selectionFocusStore } from "../selection/SelectionFocusStore.ts";
import { screenBoxOf } from "../selection/screen/findOnPages.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { documentView } from "../view/DocumentView.ts";
import { typeText } from "./typeText.ts";
import "./EditorTextInput.css";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  document_text: { ru: "Текст документа", en: "Document text", tr: "Belge metni", kk: "Құжат мәтіні" },
});

/** Line height of a typical font, relative to its size. */
const LINE_HEIGHT = 1.15;
/** The character that screen readers announce as an object. */
const OBJECT = "\ufffc";
/** While keys are pressed faster than this, the element needn't be moved to the caret. */
const PLACEMENT_DELAY_MS = 50;

/**
 * The element that has the focus while the user edits the document. Receives typed text and clipboard events. It is
 * positioned at the caret, because input methods show their unfinished text and candidates there. While no text is
 * being composed, it contains the paragraph at the caret and its selection for screen readers.
 */
export class EditorTextInput extends Initable {
  readonly element = document.createElement("textarea");
  @observable.ref accessor hasFocus = false;
  /** Whether a dead key or an input method has begun composing text. */
  @observable.ref accessor isComposing = false;

  override init(): void {
    super.init();
    const { element } = this;
    Object.assign(element, { id: "editor-text-input", ariaLabel: t("document_text"), spellcheck: false, rows: 1 });
    for (const name of ["autocapitalize", "autocomplete", "autocorrect"]) element.setAttribute(name, "off");
    const ended = new AbortController();
    this.#listen({ signal: ended.signal });
    this.onDestroy(() => {
      ended.abort();
      element.remove();
      documentFocus.input = undefined;
    });
    reaction(
      () => viewport.element,
      (pane) => pane && this.#attach(pane),
      { fireImmediately: true },
    );
  }

  #attach(pane: HTMLElement): void {
    pane.append(this.element);
    documentFocus.input = this.element;
    if (documentFocus.hasFocus) documentFocus.focus();
    const followSoon = debounce(() => {
      this.#place();
      if (!this.isComposing) this.#describe();
    }, PLACEMENT_DELAY_MS);
    this.onDestroy(followSoon.cancel);
    this.onDestroy(documentView.pages!.afterRender(() => (this.isComposing ? this.#place() : followSoon())));
    this.#place();
  }

  #listen(options: { signal: AbortSignal }): void {
    const { element } = this;
    element.addEventListener("focus", () => (this.hasFocus = true), options);
    element.addEventListener("blur", () => (this.hasFocus = false), options);
    element.addEventListener("beforeinput", (event) => this.#takeKey(event), options);
    element.addEventListener("input", () => this.isComposing || this.#commit(), options);
    element.addEventListener("compositionstart", () => this.#beginComposition(), options);
    element.addEventListener("compositionend", () => this.#commit(), options);
    // After a click on a toolbar, no element has the focus, but the next key belongs to the document.
    const capture = { ...options, capture: true };
    window.addEventListener("keydown", () => documentFocus.hasFocus && documentFocus.focus(), capture);
    // Commits the unfinished text where it was begun, not where the user clicks.
    window.addEventListener("pointerdown", () => this.isComposing && element.blur(), capture);
  }

  /** Normal typing bypasses the element's value, so the element has no undo history of its own. */
  #takeKey(event: InputEvent): void {
    if (this.isComposing) return;
    if (!/^(insertText$|history)/.test(event.inputType)) this.element.value = "";
    else {
      event.preventDefault();
      if (event.data) typeText(event.data);
    }
  }

  #beginComposition(): void {
    this.element.value = "";
    const { node } = editorSelection.first.from;
    this.element.style.fontFamily = isTextNodeBase(node) ? CSS.escape(node.renderStyle.fontFamily) : "";
    this.element.toggleAttribute("data-composing", (this.isComposing = true));
    this.#place();
    selectionReveal.revealFocus();
  }

  #commit(): void {
    const { element } = this;
    const text = element.value;
    element.value = "";
    element.toggleAttribute("data-composing", (this.isComposing = false));
    if (text) typeText(text);
  }

  #describe(): void {
    const { element } = this;
    const { anchor, focusPointer } = selectionFocusStore.ends;
    const source = PlainText.of(paragraphOf(focusPointer));
    const text = source.text.replaceAll(OBJECT_CHARACTER, OBJECT);
    if (element.value !== text) element.value = text;
    const [from, to] = [source.offsetOf(anchor), source.offsetOf(focusPointer)];
    element.setSelectionRange(Math.min(from, to), Math.max(from, to), to < from ? "backward" : "forward");
  }

  /** Moves the element to the caret, but keeps it within the pane if the caret is scrolled out of view. */
  #place(): void {
    const box = screenBoxOf(selectionFocusStore.ends.focusPointer);
    const pane = viewport.element?.getBoundingClientRect();
    if (!box || !pane) return;
    const { height } = box;
    const [x, y] = [clamp(box.x, pane.left, pane.right), clamp(box.y, pane.top, pane.bottom - height)];
    Object.assign(this.element.style, {
      translate: `${x}px ${y}px`,
      height: `${height}px`,
      lineHeight: `${height}px`,
      fontSize: `${height / LINE_HEIGHT}px`,
    });
  }
}

export const editorTextInput = service(EditorTextInput);
