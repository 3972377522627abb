import { TYPING_PAUSE_MS } from "@zorvy/constants";
import { toastStore } from "@zorvy/design-system/core";
import { type Action, actionTable, documentFocus, keyOf, whenComponentsAreShown } from "@zorvy/editor-shared";
import type { EditSummary } from "@zorvy/instructions";
import { Initable, reaction, service } from "@zorvy/signals";
import {
  commentPopupStore,
  drawingsStore,
  formulaBarStore,
  othersEdits,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { debounce } from "@zorvy/utils";
import { describeEdit } from "../offline/describeEdit.ts";
import { offerLostText } from "../offline/offerLostText.ts";
import { FormerCell, type Place } from "./FormerCell.ts";
import { SharedFormulaBarStore } from "./following/SharedFormulaBarStore.ts";
import type { SharedChange } from "./SharedCommandManager.ts";

/** Of fields that only hold what is typed. They come and go by themselves. */
const HOLDS = "zrv-held-input";

/** The notice for who is writing into one. What he loses with it is offered in another. */
const HIDDEN_CELL = "hidden-cell";

/**
 * Offers the user what he is typing when others take its place away: the cell where he is, or the field. Another cell has come under his
 * selection then, and until he has had time to see that, nothing that he types is meant for it.
 */
class LostTyping extends Initable {
  /** It follows others' changes when all have heard of them. */
  #place: Place = { sheetId: 0, cell: [0, 0], selected: [0, 0, 0, 0] };
  /** What the user's keys are kept from, as it has come under his selection in place of this one. */
  #former: FormerCell | undefined;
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
      (): Place => ({
        sheetId: sheetsStore.activeSheetId,
        cell: selectionStore.current.activeCell,
        selected: selectionStore.selection,
      }),
      (place) => {
        this.#place = place;
      },
      { fireImmediately: true },
    );
    formulaBarStore.as(SharedFormulaBarStore).lostCell((text) => {
      this.#text = text;
    });
    // What he types goes into it, but seems to be in the one that has come to its place.
    reaction(
      () => formulaBarStore.isEditing && selectionStore.isHidden,
      (isHidden) => {
        const title = describeEdit({ thing: "cells", act: "changed", cause: "hidden" });
        if (isHidden) toastStore.create({ id: HIDDEN_CELL, feedback: "warning", title: title! });
      },
    );
    drawingsStore.lostDrawing(() => {
      if (documentFocus.hasFocus) this.#text = "";
    });
    commentPopupStore.lostText((text) => {
      // That of a field with the focus is offered when the field goes.
      if (focusedField()?.value !== text) offerLostText(text);
    });
    othersEdits.changed((change) => this.#follow(change as SharedChange));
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

  #follow(change: SharedChange): void {
    const text = this.#text;
    this.#text = undefined;
    if (this.#former?.returnWith(change)) {
      // Whoever has begun to type goes on with that.
      if (!focusedField()?.value) this.#end();
      return;
    }
    const former = FormerCell.at(this.#place, change);
    const isLost = text !== undefined || (former && this.#isAtCells);
    // The page first brings the focus back to the cells.
    if (isLost) queueMicrotask(() => this.#goOnWith(text ?? "", former));
    else void this.#watchField();
  }

  /** Keys that are for a drawing, or for the text of a cell that is still there, change no other cell. */
  get #isAtCells(): boolean {
    return documentFocus.hasFocus && !formulaBarStore.isEditing && !drawingsStore.selectedDrawing;
  }

  async #watchField(): Promise<void> {
    const field = focusedField();
    if (!field || field.classList.contains(HOLDS)) return;
    await whenComponentsAreShown();
    if (!field.isConnected && documentFocus.hasFocus) this.#goOnWith(this.#field === field ? field.value : "");
  }

  /**
   * Gives the focus to a field of its own until the user pauses, or turns to something else. Whoever was in the midst of a text may think
   * about it for longer: what he types next goes on with that.
   */
  #goOnWith(text: string, former?: FormerCell): void {
    this.#end();
    const field = document.createElement("textarea");
    const edits: readonly EditSummary[] = former ? [{ thing: "cells", act: "changed", cause: former.cause }] : [];
    this.#former = former;
    let [hasTyped, isResting] = [false, performance.now() - this.#typedAt >= TYPING_PAUSE_MS];
    const waitForPause = debounce(() => {
      isResting = true;
      if (text && !hasTyped) return;
      this.#end();
      if (former && !hasTyped) this.#awaitReturn(former);
    }, TYPING_PAUSE_MS);
    let offered: string | undefined;
    const offer = () => {
      waitForPause();
      if (!field.value.trim()) return;
      toastStore.close(HIDDEN_CELL);
      offered = offerLostText(field.value, { edits, id: offered });
    };
    this.#end = () => {
      this.#end = () => {};
      this.#former = undefined;
      waitForPause.cancel();
      const hadFocus = document.activeElement === field;
      field.remove();
      if (hadFocus) documentFocus.focus();
    };
    field.className = HOLDS;
    field.value = text;
    field.addEventListener("input", () => {
      [hasTyped, isResting] = [true, false];
      offer();
    });
    // It keeps the focus while the user is in another window.
    field.addEventListener("blur", () => document.activeElement === field || this.#end());
    field.addEventListener("keydown", (event) => {
      // Without a text there is nothing else that a command could be for.
      const isCommand = isResting || (!field.value && (event.ctrlKey || event.metaKey));
      const action = isCommand ? actionOf(event) : undefined;
      const changesCells = action?.edits && !action.worksAnywhere;
      if (action && !action.pastes && !(changesCells && text)) {
        event.preventDefault();
        this.#end();
        if (changesCells && !former?.hasOthers) offerLostText("", { edits });
        else document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", event));
      } else if (event.key === "Tab") {
        // It would lead to a button.
        event.preventDefault();
        field.setRangeText("\t", field.selectionStart, field.selectionEnd, "end");
      }
    });
    documentFocus.pane!.append(field);
    field.focus({ preventScroll: true });
    field.setSelectionRange(text.length, text.length);
    offer();
  }

  /** Lets others still lead the user back to where he was, as long as he does nothing where he is now. */
  #awaitReturn(former: FormerCell): void {
    const ended = new AbortController();
    this.#former = former;
    this.#end = () => {
      this.#end = () => {};
      this.#former = undefined;
      ended.abort();
    };
    for (const type of ["keydown", "pointerdown"])
      window.addEventListener(type, () => this.#end(), { capture: true, signal: ended.signal });
  }
}

export const lostTyping = service(LostTyping);

function focusedField(): HTMLInputElement | HTMLTextAreaElement | undefined {
  const focused = document.activeElement;
  return focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement ? focused : undefined;
}

/** What a key does on the cells, unless it writes there, or does the same in every field. */
function actionOf(event: KeyboardEvent): Action | undefined {
  const action = actionTable.boundTo(keyOf(event) ?? "").find((action) => actionTable.isEnabled(action));
  return action?.worksAnywhere === true ? undefined : action;
}
