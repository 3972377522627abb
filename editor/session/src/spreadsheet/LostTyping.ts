import { documentFocus, whenComponentsAreShown } from "@zorvy/editor-shared";
import { followCell } from "@zorvy/instructions";
import { Initable, reaction, service } from "@zorvy/signals";
import {
  type CommittedChange,
  commandManager,
  commentPopupStore,
  drawingsStore,
  formulaBarStore,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { debounce } from "@zorvy/utils";
import { offerLostText } from "../offline/offerLostText.ts";

/** Whoever types on without such a pause hasn't seen yet that his place is gone. */
const PAUSE_MS = 2000;

/** Of fields that only hold what is typed. They come and go by themselves. */
const HOLDS = "zrv-held-input";

/**
 * Offers the user what he is typing when others take its place away: the cell that he edits, or the field that he is in. What he
 * types in the same breath belongs to that text, and changes no other cell.
 */
class LostTyping extends Initable {
  /** The active cell, on the sheet with this id. It follows others' changes when all have heard of them. */
  #place: readonly [sheetId: number, row: number, col: number] = [0, 0, 0];
  /** When a key was last pressed that writes into cells, or goes on to the next one. */
  #typedAt = Number.NEGATIVE_INFINITY;
  /** The field that was typed into last. */
  #field: EventTarget | null = null;
  /** What was typed in the cell that has just gone. Nothing yet where keys were for a drawing. */
  #text: string | undefined;
  #end = () => {};

  override init(): void {
    super.init();
    reaction(
      () => [sheetsStore.activeSheetId, ...selectionStore.current.activeCell] as const,
      (place) => {
        this.#place = place;
      },
      { fireImmediately: true },
    );
    formulaBarStore.lostCell((text) => {
      this.#text = text;
    });
    drawingsStore.lostDrawing(() => {
      if (documentFocus.hasFocus) this.#text = "";
    });
    commentPopupStore.lostText((text) => {
      // That of a field with the focus is offered when the field goes.
      if (focusedField()?.value !== text) offerLostText(text);
    });
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      if (change.origin === "remote") this.#follow(change);
    });
    const ended = new AbortController();
    const options = { capture: true, signal: ended.signal };
    window.addEventListener("input", ({ target }) => (this.#field = target), options);
    window.addEventListener("keydown", (event) => this.#noteKey(event), options);
    this.onDestroy(() => ended.abort());
    this.onDestroy(() => this.#end());
  }

  #noteKey({ key, ctrlKey, metaKey, timeStamp }: KeyboardEvent): void {
    const isTyping = (key.length === 1 && !ctrlKey && !metaKey) || key === "Enter" || key === "Tab";
    if (isTyping && documentFocus.hasFocus) this.#typedAt = timeStamp;
  }

  #follow(change: CommittedChange): void {
    const isTyping = performance.now() - this.#typedAt < PAUSE_MS;
    const text = this.#text ?? (isTyping && this.#isPlaceGone(change) ? "" : undefined);
    this.#text = undefined;
    if (text === undefined) void this.#watchField();
    // The page first brings the focus back to the cells.
    else queueMicrotask(() => this.#goOnWith(text));
  }

  #isPlaceGone({ before, reasons }: CommittedChange): boolean {
    if (selectionStore.isHidden && !formulaBarStore.isEditing) return true;
    const [id, row, col] = this.#place;
    const sheet = before.workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === id);
    const { cell } = followCell({ cell: [sheet, row, col], formula: "" }, reasons) ?? {};
    return !cell || !sheetsStore.canShow(cell[0]);
  }

  async #watchField(): Promise<void> {
    const field = focusedField();
    if (!field || field.classList.contains(HOLDS)) return;
    await whenComponentsAreShown();
    if (!field.isConnected && documentFocus.hasFocus) this.#goOnWith(this.#field === field ? field.value : "");
  }

  /** Gives the focus to a field of its own until the user pauses, or turns to something else. */
  #goOnWith(text: string): void {
    this.#end();
    const field = document.createElement("textarea");
    const waitForPause = debounce(() => this.#end(), PAUSE_MS);
    let offered: string | undefined;
    const offer = () => {
      waitForPause();
      if (field.value.trim()) offered = offerLostText(field.value, { id: offered });
    };
    this.#end = () => {
      this.#end = () => {};
      waitForPause.cancel();
      const hadFocus = document.activeElement === field;
      field.remove();
      if (hadFocus) documentFocus.focus();
    };
    field.className = HOLDS;
    field.value = text;
    field.addEventListener("input", offer);
    field.addEventListener("blur", () => this.#end());
    field.addEventListener("keydown", (event) => {
      if (event.key !== "Tab") return;
      // It would lead to a button.
      event.preventDefault();
      field.setRangeText("\t", field.selectionStart, field.selectionEnd, "end");
    });
    documentFocus.pane!.append(field);
    field.focus({ preventScroll: true });
    field.setSelectionRange(text.length, text.length);
    offer();
  }
}

export const lostTyping = service(LostTyping);

function focusedField(): HTMLInputElement | HTMLTextAreaElement | undefined {
  const focused = document.activeElement;
  return focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement ? focused : undefined;
}
