import { actionTable, documentFocus } from "@zorvy/editor-shared";
import { intersectRanges, type Range } from "@zorvy/ranges";
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { computed, Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import { debounce } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { explainCellError } from "../cellErrors/explainCellError.ts";
import type { CellError } from "../cellErrors/findCellError.ts";
import { commentPopupStore } from "../comments/CommentPopupStore.ts";
import { type CellThread, threadAt } from "../comments/threads.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { drawingUnderPointer } from "../gestures/dragDrawing.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { type CellLink, linkAt } from "../links/cellLinks.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * In milliseconds: how long the pointer must rest on a cell before its card opens, and how long the card stays open
 * after the pointer has left the cell.
 */
const HOVER_DELAY_MS = 300;

/** The content of the card of a cell. */
export interface HoverCardContent {
  readonly cell: Range;
  readonly error?: CellError;
  readonly link?: CellLink;
  readonly thread?: CellThread;
}

/** Tracks the cell under the pointer, and provides the content of its card. */
export class HoverCardStore extends Initable {
  @observable.ref accessor #cell: Range | undefined;
  #isInCard = false;
  readonly #follow = debounce(() => {
    if (!this.#isInCard) runInAction(() => (this.#cell = this.#hovered));
  }, HOVER_DELAY_MS);

  override init(): void {
    super.init();
    reaction(
      () => this.#hovered,
      () => this.#follow(),
    );
    this.onDestroy(() => this.#follow.cancel());
    // The pointer may still be in the card when its cell is scrolled away.
    reaction(
      () => this.#isOutOfSight,
      (isOutOfSight) => isOutOfSight && this.close(),
    );
    reaction(
      () => this.#wrongFormula,
      (cell) => cell && actionTable.count("SystemMessageErrorSyntaxPopup", "Popup", { caller: "App_action" }),
    );
    window.addEventListener("focusin", this.#giveWay);
    this.onDestroy(() => window.removeEventListener("focusin", this.#giveWay));
  }

  @computed get content(): HoverCardContent | undefined {
    const cell = this.#cell;
    if (!cell || !sheetsStore.worksheet || `${cell}` === `${commentPopupStore.cell}`) return undefined;
    const { model } = commandManager;
    const sheet = sheetsStore.activeSheetIndex;
    const [link, thread] = [linkAt(model, sheet, cell), threadAt(model, sheet, cell)];
    const error = explainCellError(model, sheet, cell);
    return error || link || thread ? { cell, error, link, thread } : undefined;
  }

  /** Whether the card of this cell is open. */
  isOn(cell: Range): boolean {
    return `${this.content?.cell}` === `${cell}`;
  }

  /** Keeps the card open while the pointer is in it. */
  setInCard(isInCard: boolean): void {
    this.#isInCard = isInCard;
    this.#follow();
  }

  /** Closes the card until the pointer moves to another cell. */
  close(): void {
    this.#isInCard = false;
    this.#cell = undefined;
  }

  /** Closes the card when a list or menu of the cell opens in its place. */
  readonly #giveWay = ({ target }: FocusEvent) => {
    const { input, pane } = documentFocus;
    if (target === input || target === pane || (target as Element).closest(".zrv-hover-card")) return;
    this.#follow.cancel();
    this.close();
  };

  /** The cell whose card shows a syntax error. */
  get #wrongFormula(): string | undefined {
    const { error, cell } = this.content ?? {};
    return error && "errorCode" in error ? `${cell}` : undefined;
  }

  @computed get #isOutOfSight(): boolean {
    const cell = this.#cell;
    return cell !== undefined && !panesStore.panes.some(({ range }) => intersectRanges(range, cell));
  }

  /** The cell or merged range under the pointer. */
  @computed.struct get #hovered(): Range | undefined {
    const { hovered } = pointerStore;
    const { worksheet } = sheetsStore;
    if (!hovered || !worksheet || hovered.row < 0 || hovered.column < 0) return undefined;
    if (formulaBarStore.isEditing || drawingsStore.selectedDrawing || drawingUnderPointer()) return undefined;
    const { row, column } = hovered;
    return mergeIndexOf(worksheet).at(row, column)?.range ?? [row, column, row, column];
  }
}

export const hoverCardStore = service(HoverCardStore);
