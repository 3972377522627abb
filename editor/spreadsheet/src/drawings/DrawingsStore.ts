import {
  type ChartElement,
  chartRangeHighlights,
  type DrawingItem,
  drawingItemsOf,
  type FramedRange,
  type RotatedRect,
  toDrawingPlacement,
} from "@zorvy/grid";
import { createMessages } from "@zorvy/i18n";
import { placeDrawing, removeDrawing } from "@zorvy/sheet-operations";
import { action, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { findAgain } from "../editing/findAgain.ts";
import { othersEdits } from "../editing/OthersEdits.ts";
import { rangePickStore } from "../fields/RangePickStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

const { t } = createMessages({
  chart: { ru: "Диаграмма", en: "Chart", tr: "Grafik", kk: "Диаграмма" },
  picture: { ru: "Изображение", en: "Picture", tr: "Resim", kk: "Сурет" },
});

/** The names of the series and the categories have no colour in the chart. */
const LABELS_COLOR = "#5a606b";

interface SelectedDrawing {
  /** The user may leave it for a moment, to point at cells of another one. */
  readonly sheetId: number;
  readonly anchorIndex: number;
  /** Where it lies while the user drags it. */
  readonly draft?: RotatedRect;
}

/** The charts and pictures of the active sheet, of which one can be selected. */
export class DrawingsStore extends Initable {
  @observable.ref accessor heldDrawing: SelectedDrawing | undefined;

  /** What the pointer is over in the legend of the selected chart. */
  @observable.ref accessor hovered: ChartElement | undefined;
  /**
   * Where the user is once another user's edit has moved his cell, or the drawing has ended the edit of that. Neither
   * means that he has left the drawing.
   */
  #followed: string | undefined;

  override init(): void {
    super.init();
    // Whoever goes to a cell, or begins to type, has left the drawing.
    reaction(
      () => this.#place,
      (place) => {
        const isFollowed = place === this.#followed;
        this.#followed = undefined;
        if (!isFollowed && !rangePickStore.receiver) this.select(undefined);
      },
    );
    // What is selected has to have followed a change first.
    service.instantiate(selectionStore);
    othersEdits.changed((change) => this.#follow(change));
    sheetScene.addFrames(() => this.#framed);
    formulaBarStore.drawingLabel = () => this.selected && t(this.selected.type);
  }

  /** On the active sheet. */
  get selectedDrawing(): SelectedDrawing | undefined {
    return this.heldDrawing?.sheetId === sheetsStore.activeSheetId ? this.heldDrawing : undefined;
  }

  @computed get drawings(): readonly DrawingItem[] {
    return drawingItemsOf(sheetsStore.worksheet, gridDataStore.geometry);
  }

  get selected(): DrawingItem | undefined {
    return this.drawings.find(({ anchorIndex }) => anchorIndex === this.selectedDrawing?.anchorIndex);
  }

  get #place(): string {
    const { ranges, activeCell } = selectionStore.current;
    const drawings = sheetsStore.worksheet?.drawing.wsDr.anchors.length;
    return `${[sheetsStore.activeSheetId, drawings, formulaBarStore.isEditing, activeCell, ...ranges]}`;
  }

  /** The selected drawing stays so while edits move cells, and add or remove other drawings. */
  @action #follow({ before, model }: CommittedChange): void {
    const held = this.heldDrawing;
    if (!held) return;
    const anchorsOf = ({ workbook, worksheet }: SpreadsheetModel) =>
      worksheet[workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === held.sheetId)]?.drawing.wsDr.anchors ?? [];
    const [former, anchors] = [anchorsOf(before), anchorsOf(model)];
    const anchor = findAgain(former[held.anchorIndex]!, former, anchors, (other) => other);
    this.#followed = this.#place;
    if (anchor) this.heldDrawing = { ...held, anchorIndex: anchors.indexOf(anchor) };
    else this.select(undefined);
  }

  /** What a selected chart reads of the active sheet: each series in its colour, with the names and the categories. */
  @computed get #framed(): readonly FramedRange[] {
    const { selectedDrawing: selected } = this;
    if (!selected) return [];
    const hovered = selected.draft ? undefined : this.hovered;
    const sheet = sheetsStore.activeSheetIndex;
    const { anchorIndex } = selected;
    return chartRangeHighlights(commandManager.model, sheet, { sheet, anchorIndex, hovered }).map(
      ({ path: [, ...range], color }) => ({ range, color: color?.slice(0, "#RRGGBB".length) ?? LABELS_COLOR }),
    );
  }

  /** Whoever goes to a drawing has done with his cell. One that can't take its text keeps the user. */
  @action select(anchorIndex: number | undefined, draft?: RotatedRect): void {
    const sheetId = sheetsStore.activeSheetId;
    if (anchorIndex !== undefined && formulaBarStore.isEditing) {
      if (!formulaBarStore.completeEdit()) return;
      this.#followed = this.#place;
    }
    if (anchorIndex !== this.selectedDrawing?.anchorIndex) this.hovered = undefined;
    this.heldDrawing = anchorIndex === undefined ? undefined : { sheetId, anchorIndex, draft };
  }

  /** Puts the selected drawing in another place, as one step of undo. */
  place(actionName: string, position: RotatedRect): void {
    const { selectedDrawing: selected } = this;
    if (!selected || this.isLocked) return;
    const placement = toDrawingPlacement(position, gridDataStore.geometry);
    commandManager.change({ actionName }, (context) =>
      placeDrawing(context, sheetsStore.activeSheetIndex, selected.anchorIndex, placement),
    );
  }

  removeSelected(): void {
    if (!this.selectedDrawing || this.isLocked) return;
    this.remove(this.selectedDrawing.anchorIndex);
    this.leave();
  }

  /** The next key is for the active cell, which the way to the drawing may have put out of sight. */
  @action leave(): void {
    this.select(undefined);
    scrollStore.returnTo(selectionStore.current.activeCell);
  }

  remove(anchorIndex: number): void {
    if (this.isLocked) return;
    commandManager.change({ actionName: "DeleteDrawing" }, (context) =>
      removeDrawing(context, sheetsStore.activeSheetIndex, anchorIndex),
    );
  }

  /** A protected sheet may let its drawings be changed. */
  get isLocked(): boolean {
    return this.isLockedOn(sheetsStore.activeSheetIndex);
  }

  /** What lays another drawing over the sheet asks this first. Tells the user where he can't have one. */
  ensureUnlocked(): boolean {
    if (this.isLocked) commandManager.emitter.emit("refusal", "locked-cells");
    return !this.isLocked;
  }

  isLockedOn(sheetIndex: number): boolean {
    const { sheet, objects } = commandManager.model.worksheet[sheetIndex]?.sheetProtection ?? {};
    return (sheet && objects) ?? false;
  }
}

export const drawingsStore = service(DrawingsStore);
