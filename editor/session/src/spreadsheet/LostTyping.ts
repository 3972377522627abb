import { documentFocus, whenComponentsAreShown } from "@zorvy/editor-shared";
import { Initable, reaction, service } from "@zorvy/signals";
import {
  type CommittedChange,
  commandManager,
  commentPopupStore,
  drawingsStore,
  followTypedCell,
  formulaBarStore,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { debounce } from "@zorvy/utils";
import { offerLostText } from "../offline/offerLostText.ts";

/** Whoever types on without such a pause hasn't seen yet that his place is gone. */
const PAUSE_MS = 2000;

/** They lead away from a field, and write nothing. */
const LEAVING_KEYS = /^(Arrow|Page|Home|End|Escape|Enter|Tab|F\d)/;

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
    const isTyping = documentFocus.hasFocus && performance.now() - this.#typedAt < PAUSE_MS;
    const text = this.#text;
    this.#text = undefined;
    // The page first brings the focus back to the cells.
    if (text !== undefined) queueMicrotask(() => this.#goOnWith(text));
    else if (isTyping && this.#isPlaceGone(change)) queueMicrotask(() => this.#goOnWith("", { isBetweenCells: true }));
    else void this.#watchField();
  }

  #isPlaceGone(change: CommittedChange): boolean {
    if (selectionStore.isHidden && !formulaBarStore.isEditing) return true;
    const [sheetId, ...cell] = this.#place;
    const typed = followTypedCell(sheetId, cell, "", change);
    // What is selected stays on its sheet.
    return !typed || sheetsStore.sheets[typed.cell[0]]?.sheetId !== sheetId;
  }

  async #watchField(): Promise<void> {
    const field = focusedField();
    if (!field || field.classList.contains(HOLDS)) return;
    await whenComponentsAreShown();
    if (!field.isConnected && documentFocus.hasFocus) this.#goOnWith(this.#field === field ? field.value : "");
  }

  /**
   * Gives the focus to a field of its own until the user pauses, or turns to something else. Unless he was between two cells, what he
   * types next is meant for the lost one, however long he thinks about it.
   */
  #goOnWith(text: string, { isBetweenCells = false } = {}): void {
    this.#end();
    const field = document.createElement("textarea");
    let [isThinking, hasPaused] = [!isBetweenCells, false];
    const waitForPause = debounce(() => {
      hasPaused = true;
      if (!isThinking) this.#end();
    }, PAUSE_MS);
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
    field.addEventListener("input", () => {
      isThinking = false;
      offer();
    });
    field.addEventListener("blur", () => this.#end());
    field.addEventListener("keydown", (event) => {
      if (isThinking && hasPaused && LEAVING_KEYS.test(event.key)) return this.#end();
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
