import { replyKeyOf } from "@zorvy/design-system/core";
import { documentFocus, lazyComponent, openHoldingInput } from "@zorvy/editor-shared";
import { findUnsentKeys } from "@zorvy/editor-shared/comments";
import { type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { AtomMap, action, computed, event, Initable, observable, reaction, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { cellsAfterChange, rangeAfterChange } from "../editing/cellsAfterChange.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { goToRange } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { allThreads, type CellThread, threadAt } from "./threads.ts";

export const commentPopup = lazyComponent(() => import("./CommentPopup.tsx"), "CommentPopup");

/** The prefix of the keys of new comments. */
const DRAFT = "new";

/** The pop-up for writing comments on the active cell. */
export class CommentPopupStore extends Initable {
  /** Text that the user hasn't sent yet, by the key of a new comment or of the field in a thread. */
  readonly unsent = new AtomMap<string, string>();
  /** Fires when the cell or comment that unsent text belongs to is deleted. The text is no longer kept here. */
  readonly lostText = event<string>();
  /** The cell whose pop-up is open. */
  @observable.ref accessor cell: Range | undefined;
  /** The id of the sheet of `cell`. */
  #sheetId = 0;

  override init(): void {
    super.init();
    // Selecting another cell or editing one closes the pop-up.
    reaction(
      () => `${[sheetsStore.activeSheetId, formulaBarStore.isEditing, ...selectionStore.activeCell]}`,
      (place) => place === `${[this.#sheetId, false, ...(this.cell ?? [])]}` || this.closePopup(),
    );
    // Returning to the cells with F6 closes the pop-up as well. Otherwise typing would replace the cell while the field
    // still seems to have the focus.
    documentFocus.onEnter(() => this.closePopup());
    remoteEdits.changed((change) => this.#follow(change));
  }

  /** The existing comments on the cell. */
  @computed get thread(): CellThread | undefined {
    return this.cell && threadAt(commandManager.model, sheetsStore.activeSheetIndex, this.cell);
  }

  /** The key of a new comment on the active cell. */
  get draftKey(): string {
    return draftKeyOf(sheetsStore.activeSheetId, selectionStore.activeCell);
  }

  /** The keys of the text that would be lost if the window were closed. */
  get unsentKeys(): string[] {
    if (!this.unsent.size) return [];
    const comments = new Map(
      allThreads(commandManager.model).flatMap((thread) => thread.comments.map(({ id, text }) => [id, text] as const)),
    );
    return findUnsentKeys(this.unsent, (id) => comments.get(id));
  }

  get unsentTexts(): string[] {
    return this.unsentKeys.map((key) => this.unsent.get(key)!);
  }

  /** Restores unsent comments of a recovery copy in the field of the active cell. */
  restoreUnsent(texts: readonly string[]): void {
    const thread = threadAt(commandManager.model, sheetsStore.activeSheetIndex, selectionStore.activeCell);
    this.unsent.set(thread ? replyKeyOf(thread.id) : this.draftKey, texts.join("\n"));
  }

  /**
   * Selects the cell of the first unsent text. If its cell or thread no longer exists, it becomes a new comment on the
   * active cell.
   */
  showUnsent(): Promise<void> {
    const [key] = this.unsentKeys;
    const cell = key && this.#cellOfKey(key);
    if (cell) goToRange(cell);
    else if (key) {
      this.unsent.set(this.draftKey, this.unsent.get(key)!);
      this.unsent.delete(key);
    }
    return this.openPopup();
  }

  /** Opens the thread of the active cell, or a new one. Anything typed while the pop-up loads goes into its field. */
  async openPopup(): Promise<void> {
    if (!formulaBarStore.completeEdit()) return;
    const [row, column] = selectionStore.activeCell;
    scrollStore.updateScroll([row, column]);
    // An edit may move the cell until the pop-up has loaded.
    await openHoldingInput(
      commentPopup,
      action(() => ([this.cell, this.#sheetId] = [selectionStore.activeCell, sheetsStore.activeSheetId])),
    );
  }

  closePopup(): void {
    this.cell = undefined;
  }

  /** Adjusts the open pop-up and all unsent text to an edit that moves cells. */
  #follow(change: CommittedChange): void {
    if (this.cell) this.cell = rangeAfterChange(this.#sheetId, this.cell, change);
    const texts = [...this.unsent].map(([key, text]) => ({ key, text, next: keyAfter(key, change) }));
    if (texts.every(({ key, next }) => key === next)) return;
    for (const { key } of texts) this.unsent.delete(key);
    for (const { next, text } of texts) {
      if (next) this.unsent.set(next, text);
      else if (text.trim()) this.lostText.fire(text);
    }
  }

  #cellOfKey(key: string): RangePath | undefined {
    const [sheetId, cell] = draftOfKey(key) ?? [];
    if (cell) {
      const sheet = sheetsStore.indexOf(sheetId);
      return sheet < 0 ? undefined : [sheet, ...cell];
    }
    const thread = threadOfKey(commandManager.model, key);
    return thread?.cell && [thread.sheet, ...thread.cell];
  }
}

export const commentPopupStore = service(CommentPopupStore);

function draftKeyOf(sheetId: number, cell: Range): string {
  return `${DRAFT} ${sheetId} ${cell}`;
}

/** Returns the cell of a new comment, or `undefined` for the keys of existing comments. */
function draftOfKey(key: string): [sheetId: number, cell: Range] | undefined {
  const [kind, sheetId, address = ""] = key.split(" ");
  return kind === DRAFT ? [Number(sheetId), address.split(",").map(Number) as unknown as Range] : undefined;
}

/** Returns the thread in which a text is a reply or the edited version of a comment. */
function threadOfKey(model: SpreadsheetModel, key: string): CellThread | undefined {
  return allThreads(model).find(
    ({ id, comments }) => key === replyKeyOf(id) || comments.some((comment) => comment.id === key),
  );
}

/** Returns the key of unsent text after a change, or `undefined` if its cell or comment was deleted. */
function keyAfter(key: string, change: CommittedChange): string | undefined {
  const [sheetId, cell] = draftOfKey(key) ?? [];
  if (cell) {
    const next = rangeAfterChange(sheetId!, cell, change);
    const sheet = change.model.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
    // If another user has started a thread in the same cell, the text becomes a reply.
    const thread = next && threadAt(change.model, sheet, next);
    return thread ? replyKeyOf(thread.id) : next && draftKeyOf(sheetId!, next);
  }
  const thread = threadOfKey(change.before, key);
  if (!thread) return key;
  if (!thread.isNote) return threadOfKey(change.model, key) && key;
  // The id of a note contains its cell.
  const [path] = cellsAfterChange([thread.sheet, ...thread.cell!], change);
  const moved = path && threadAt(change.model, path[0], rangeOf(path));
  return moved && key.replace(thread.id, moved.id);
}
