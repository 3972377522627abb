import { busyUser, documentFocus } from "@zorvy/editor-shared";
import { ensureCopyAllowed } from "@zorvy/editor-shared/clipboard";
import { separatorsOf } from "@zorvy/formulas";
import { FormattedText, type TextSegment } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { autorun, Initable } from "@zorvy/signals";
import { commonPrefixLength, escapeHtml, escapeXml } from "@zorvy/utils";
import { type EditMode, formulaBarStore } from "./FormulaBarStore.ts";
import { formulaReferencesStore } from "./FormulaReferencesStore.ts";
import { readCopiedText } from "./readCopiedText.ts";
import { textFontStore } from "./TextFontStore.ts";
import { getSelectionOffsets, rangeOfOffsets, selectOffsets } from "./textOffsets.ts";

/** Marks HTML that was copied from an edited cell. Pasted into cells, it keeps its fonts; other text loses them. */
export const CELL_TEXT_ATTRIBUTE = "data-zrv-cell-text";

/** A line break that keeps pasted text in a single cell. */
export const CELL_LINE_BREAK = `<br style="mso-data-placement:same-cell;">`;

/**
 * An editable element for the text of a cell. The browser edits its text, so that dead keys, input methods and the
 * spelling check work. After each change the store gets the new text, and the element renders the store's version of
 * it.
 */
export class RichTextInput extends Initable {
  readonly element = document.createElement("div");
  #isComposing = false;
  /**
   * Highlights the selected characters while another element has the focus, because the browser doesn't show the
   * selection then.
   */
  readonly #leftSelection = new Highlight();
  #endBusy = () => {};

  constructor(
    private readonly mode: EditMode,
    /** Whether typing here may begin an edit. */
    private readonly mayOpen = () => true,
  ) {
    super();
    this.element.contentEditable = "plaintext-only";
    this.element.className = "zrv-cell-text";
    this.element.spellcheck = false;
    this.element.setAttribute("role", "textbox");
  }

  /** Whether the cell is edited in this input. */
  get isActive(): boolean {
    return formulaBarStore.editMode === this.mode;
  }

  /**
   * The text to render, or `undefined`: the input over the cell is empty until an edit begins, since the sheet shows
   * the cell.
   */
  get #shown(): FormattedText | undefined {
    if (this.mode === "textComponent" && !this.isActive) return undefined;
    const { formattedText } = formulaBarStore;
    if (formulaReferencesStore.references.length) return formulaReferencesStore.highlight(formattedText);
    return this.mode === "formulaBar" ? withoutFontStyle(formattedText) : formattedText;
  }

  override init(): void {
    super.init();
    const ended = new AbortController();
    const { element } = this;
    const { signal } = ended;
    element.addEventListener("beforeinput", (event) => this.#beginEdit(event), { signal });
    element.addEventListener("keydown", (event) => this.#typeDecimalMark(event), { signal });
    element.addEventListener("compositionstart", () => this.#beginComposition(), { signal });
    element.addEventListener("compositionend", () => this.#endComposition(), { signal });
    element.addEventListener("input", () => this.#isComposing || this.#takeText(), { signal });
    element.addEventListener("focus", () => this.#takeFocus(), { signal });
    element.addEventListener("blur", () => this.#render(), { signal });
    element.addEventListener("paste", (event) => this.#paste(event), { signal });
    element.addEventListener("copy", (event) => this.#copy(event), { signal });
    element.addEventListener("cut", (event) => this.#copy(event) && formulaBarStore.insertText(""), { signal });
    const followPress = () =>
      window.addEventListener("pointerup", () => textFontStore.onPointerSelection.fire(), { once: true, signal });
    element.addEventListener("pointerdown", followPress, { signal });
    document.addEventListener("selectionchange", () => this.#takeSelection(), { signal });
    document.addEventListener("focusin", (event) => this.#leave(event), { signal });
    CSS.highlights.set(`zrv-${this.mode}`, this.#leftSelection);
    this.onDestroy(() => CSS.highlights.delete(`zrv-${this.mode}`));
    this.onDestroy(() => ended.abort());
    this.onDestroy(() => this.#endBusy());
    this.onDestroy(autorun(() => this.#render()));
  }

  /** Any text input begins an edit. If that isn't possible, the browser must not change the text. */
  #beginEdit(event: InputEvent): void {
    // Dragged text can't be dropped here, so the browser must not delete it either.
    const isKnown = /^(insert(Text|CompositionText|ReplacementText)|delete(?!ByDrag))/.test(event.inputType);
    const opens = event.inputType.startsWith("insert") || this.mode === "formulaBar";
    if (!isKnown || !(this.isActive || (opens && this.#open()))) event.preventDefault();
  }

  /**
   * The decimal key of the number pad types the separator of the keyboard layout, but numbers use that of the program's
   * language.
   */
  #typeDecimalMark(event: KeyboardEvent): void {
    const { decimal } = separatorsOf(getLocale());
    const isMark = event.code === "NumpadDecimal" && /^[.,]$/.test(event.key);
    if (!isMark || event.key === decimal || event.ctrlKey || event.altKey || event.metaKey || this.#isComposing) return;
    event.preventDefault();
    if (this.isActive || this.#open()) formulaBarStore.insertText(decimal, textFontStore.next);
  }

  #open(): boolean {
    if (!formulaBarStore.isEditing && !this.mayOpen()) return false;
    return formulaBarStore.setEditMode(this.mode, {
      isProxy: this.mode === "textComponent" && !formulaBarStore.isEditing,
    });
  }

  /** Moves the edit to the input that gets the focus. */
  #takeFocus(): void {
    documentFocus.input = this.element;
    this.#leftSelection.clear();
    if (this.mode === "formulaBar" || formulaBarStore.isEditing) formulaBarStore.setEditMode(this.mode);
    // The browser loses the selection while a field of the toolbar has the focus.
    if (this.isActive) selectOffsets(this.element, formulaBarStore.selection);
  }

  /** Completes the edit when a text field elsewhere gets the focus, even if a button there had the focus in between. */
  #leave({ target, relatedTarget }: FocusEvent): void {
    if (!this.isActive || !(target instanceof HTMLElement)) return;
    if (!target.matches("input, textarea, [contenteditable]") || target.classList.contains(this.element.className))
      return;
    // Fields of the toolbar format the edited text, and so do those in its menus, which get the focus from the toolbar.
    const isForText =
      target.closest("[role=toolbar]") ?? (relatedTarget !== this.element && target.closest(".tessel-floating"));
    if (!isForText) formulaBarStore.completeEdit();
  }

  #beginComposition(): void {
    this.#isComposing = true;
    this.#endBusy();
    this.#endBusy = busyUser.begin();
    if (!this.isActive) this.#open();
  }

  #endComposition(): void {
    this.#isComposing = false;
    this.#endBusy();
    this.#takeText();
  }

  #takeText(): void {
    if (!this.isActive) {
      this.#render();
      return;
    }
    const { formattedText: before } = formulaBarStore;
    const text = this.element.textContent ?? "";
    const selection = getSelectionOffsets(this.element) ?? { start: text.length, end: text.length };
    // The text after the caret is unchanged, so the difference must be before it.
    const end = Math.max(before.plainText.length - (text.length - selection.end), 0);
    const start = Math.min(commonPrefixLength(before.plainText, text), end, selection.end);
    const typed = text.slice(start, selection.end);
    formulaBarStore.setText(before.splice(start, end, typed, textFontStore.next), selection);
  }

  #paste(event: ClipboardEvent): void {
    // Without an edit, the sheet handles the paste.
    if (!this.isActive) return;
    event.preventDefault();
    event.stopPropagation();
    const text = event.clipboardData && readCopiedText(event.clipboardData);
    // If the clipboard has only a picture, the selected text stays.
    if (text) formulaBarStore.pasteText(text, textFontStore.next);
  }

  /** Copies the selected text with its fonts, which the browser would leave out. Formulas have no fonts. */
  #copy(event: ClipboardEvent): boolean {
    if (!this.isActive) return false;
    if (!ensureCopyAllowed()) {
      event.preventDefault();
      return false;
    }
    if (!textFontStore.isActive || !event.clipboardData) return false;
    const { plainText, segments } = textFontStore.selectedText;
    if (!plainText) return false;
    event.preventDefault();
    event.clipboardData.setData("text/plain", plainText);
    event.clipboardData.setData("text/html", segments.map(toHtml).join(""));
    return true;
  }

  #takeSelection(): void {
    if (!this.isActive || this.#isComposing) return;
    const selection = getSelectionOffsets(this.element);
    if (selection) formulaBarStore.setSelection(selection);
  }

  #render(): void {
    const { element } = this;
    const segments = this.#shown?.segments ?? [];
    const selection = this.isActive ? formulaBarStore.selection : undefined;
    element.toggleAttribute("data-array", segments.length > 0 && formulaBarStore.array !== undefined);
    if (this.#isComposing) return;
    if (!isShown(element, segments)) element.replaceChildren(...segments.map(toSpan), document.createElement("br"));
    const hasFocus = document.activeElement === element;
    this.#leftSelection.clear();
    // A field of the toolbar may have the focus. The highlight shows which text it formats.
    if (selection && !hasFocus) this.#leftSelection.add(rangeOfOffsets(element, selection));
    if (!selection || !hasFocus) return;
    const { start, end } = getSelectionOffsets(element) ?? {};
    if (start !== selection.start || end !== selection.end) selectOffsets(element, selection);
  }
}

/** The formula bar ignores colours, sizes and fonts: white or very large text would be unreadable there. */
function withoutFontStyle(text: FormattedText): FormattedText {
  return new FormattedText(text.segments.map(({ color, fontSize, fontFamily, vertAlign, ...segment }) => segment));
}

function isShown(element: HTMLElement, segments: readonly TextSegment[]): boolean {
  const { children } = element;
  if (element.textContent !== segments.map(({ text }) => text).join("")) return false;
  if (segments.length === 1 && !styleOf(segments[0]!)) return !element.querySelector("[style]");
  return (
    children.length === segments.length + 1 &&
    segments.every(
      (segment, at) => children[at]!.textContent === segment.text && styleOfSpan(children[at]!) === styleOf(segment),
    )
  );
}

function toSpan(segment: TextSegment): HTMLElement {
  const span = document.createElement("span");
  span.textContent = segment.text;
  const style = styleOf(segment);
  if (style) span.dataset.look = style;
  if (style) span.setAttribute("style", style);
  return span;
}

function toHtml(segment: TextSegment): string {
  const style = `white-space:pre-wrap;${styleOf(segment, (points) => `${points}pt`)}`;
  const lines = segment.text.split("\n").map(escapeHtml);
  return `<span ${CELL_TEXT_ATTRIBUTE} style="${escapeXml(style)}">${lines.join(CELL_LINE_BREAK)}</span>`;
}

const styleOfSpan = (span: Element) => (span as HTMLElement).dataset.look ?? "";

/** Returns the style as CSS. Lengths are scaled with the zoom of the sheet. */
function styleOf(
  { bold, italic, strikethrough, underline, color, fontFamily, fontSize, vertAlign }: TextSegment,
  lengthOf = (points: number) => `calc(${points}pt * var(--zoom, 1))`,
): string {
  const lines = [underline && underline !== "none" && "underline", strikethrough && "line-through"].filter(Boolean);
  const rules = [
    bold !== undefined && `font-weight:${bold ? "bold" : "normal"}`,
    italic !== undefined && `font-style:${italic ? "italic" : "normal"}`,
    lines.length > 0 && `text-decoration:${lines.join(" ")}`,
    underline === "double" && "text-decoration-style:double",
    color && `color:${color}`,
    fontFamily && `font-family:${CSS.escape(fontFamily)}`,
    fontSize && `font-size:${lengthOf(fontSize)}`,
    vertAlign && `vertical-align:${vertAlign === "superscript" ? "super" : "sub"}`,
  ];
  return rules.filter(Boolean).join(";");
}
