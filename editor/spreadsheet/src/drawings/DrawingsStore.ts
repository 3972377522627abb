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
import { findCounterpart } from "../editing/findCounterpart.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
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

/** The colour for the ranges of series names and categories, which have no colour in the chart. */
const LABELS_COLOR = "#5a606b";

interface SelectedDrawing {
  /** The id of its sheet. The user may show another sheet for a moment to select cells for the chart. */
  readonly sheetId: number;
  readonly anchorIndex: number;
  /** The position while the user drags the drawing. */
  readonly draft?: RotatedRect;
}

/** The charts and pictures of the active sheet, and the selected one. */
export class DrawingsStore extends Initable {
  @observable.ref accessor heldDrawing: SelectedDrawing | undefined;

  /** The element under the pointer in the legend of the selected chart. */
  @observable.ref accessor hovered: ChartElement | undefined;
  /**
   * The `#place` after another user's edit has moved the active cell, or after selecting the drawing has completed an
   * edit. Neither deselects the drawing.
   */
  #followed: string | undefined;

  override init(): void {
    super.init();
    // Selecting or editing a cell deselects the drawing.
    reaction(
      () => this.#place,
      (place) => {
        const isFollowed = place === this.#followed;
        this.#followed = undefined;
        if (!isFollowed && !rangePickStore.receiver) this.select(undefined);
      },
    );
    // The selection must be adjusted to a change before the drawings are.
    service.instantiate(selectionStore);
    remoteEdits.changed((change) => this.#follow(change));
    sheetScene.addFrames(() => this.#framed);
    formulaBarStore.drawingLabel = () => this.selected && t(this.selected.type);
  }

  /** The selected drawing, if it is on the active sheet. */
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

  /** Keeps the drawing selected when edits move cells, or add or remove other drawings. */
  @action #follow({ before, model }: CommittedChange): void {
    const held = this.heldDrawing;
    if (!held) return;
    const anchorsOf = ({ workbook, worksheet }: SpreadsheetModel) =>
      worksheet[workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === held.sheetId)]?.drawing.wsDr.anchors ?? [];
    const [former, anchors] = [anchorsOf(before), anchorsOf(model)];
    const anchor = findCounterpart(former[held.anchorIndex]!, former, anchors, (other) => other);
    this.#followed = this.#place;
    if (anchor) this.heldDrawing = { ...held, anchorIndex: anchors.indexOf(anchor) };
    else this.select(undefined);
  }

  /**
   * The ranges on the active sheet that the selected chart reads: each series in its colour, with the names and
   * categories.
   */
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

  /** Selects a drawing. Completes the edit of a cell first, and does nothing if the cell can't take its text. */
  @action select(anchorIndex: number | undefined, draft?: RotatedRect): void {
    const sheetId = sheetsStore.activeSheetId;
    if (anchorIndex !== undefined && formulaBarStore.isEditing) {
      if (!formulaBarStore.completeEdit()) return;
      this.#followed = this.#place;
    }
    if (anchorIndex !== this.selectedDrawing?.anchorIndex) this.hovered = undefined;
    this.heldDrawing = anchorIndex === undefined ? undefined : { sheetId, anchorIndex, draft };
  }

  /** Moves or resizes the selected drawing, in one undo step. */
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
    this.deselect();
  }

  /** Deselects the drawing, and scrolls back to the active cell, because the next key applies to it. */
  @action deselect(): void {
    this.select(undefined);
    scrollStore.scrollBackTo(selectionStore.current.activeCell);
  }

  remove(anchorIndex: number): void {
    if (this.isLocked) return;
    commandManager.change({ actionName: "DeleteDrawing" }, (context) =>
      removeDrawing(context, sheetsStore.activeSheetIndex, anchorIndex),
    );
  }

  /** Whether the sheet is protected without the permission to change drawings. */
  get isLocked(): boolean {
    return this.isLockedOn(sheetsStore.activeSheetIndex);
  }

  /** Returns whether drawings can be added to the sheet. If not, the user sees the reason. */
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
