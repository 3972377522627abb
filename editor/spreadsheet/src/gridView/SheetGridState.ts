/*
 * Gives the renderer of the cells and the layer of drawings one object to read, in place of the
 * many stores behind it. The getters keep nothing themselves: they read the stores at each access,
 * so an observer that uses them follows the stores. The constructor adds the markers, drags,
 * frozen edges and selection to the shared scene as functions that run for a pane. In the other
 * direction, hovering a chart element and removing a drawing are passed on to `drawingsStore`.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { appStore, featureFlags } from "@zorvy/editor-shared";
import { viewport } from "@zorvy/graphics";
import {
  type ChartElement,
  cellMarkerNodes,
  type DrawingsState,
  dragNodes,
  frozenEdgeNodes,
  listMarkerNodes,
  selectionNodes,
} from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import { computed, runInAction, service } from "@zorvy/signals";
import { CellKind } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { cellsWithErrors } from "../cellErrors/cellsWithErrors.ts";
import { chartTitleStore } from "../charts/ChartTitleStore.ts";
import { conditionalStylesStore } from "../conditionalFormats/ConditionalStylesStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { savedViewOf } from "../grid/fileView.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { cellPicturesStore } from "../pictures/CellPicturesStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { valueListStore } from "../valueLists/ValueListStore.ts";

/** The state that the grid renders, collected from the stores. */
export class SheetGridState implements DrawingsState {
  /**
   * The same scene that the features add their frames to, so both are painted together.
   */
  readonly scene = sheetScene;

  constructor() {
    // The state is read inside the function, not in the constructor, so that a later workbook,
    // sheet or zoom is used.
    this.scene.add((pane) => {
      const { model, sheet, geometry, zoom } = this;
      const { worksheet } = sheetsStore;
      // Passed as a function, so the errors are looked up just for the ranges that are asked for.
      const errorsIn = (range: Range) => cellsWithErrors(model, sheet, range);
      return worksheet ? cellMarkerNodes({ worksheet, geometry, zoom, errorsIn }, pane) : [];
    });
    this.scene.add((pane) => {
      const marker = valueListStore.hoveredMarker;
      return marker ? listMarkerNodes(marker, pane) : [];
    });
    this.scene.add((pane) => dragNodes(dragStore.drags, this, pane));
    this.scene.add((pane) => frozenEdgeNodes(pane, this.zoom));
    this.scene.add((pane) => selectionNodes(this, pane));
  }

  get model() {
    return commandManager.model;
  }
  get modelWithDraft() {
    return valueListStore.modelWithDraft;
  }
  /**
   * The index of the sheet, not its id, by which the selections are stored. `editedCell` compares
   * it with the sheet of the formula bar.
   */
  get sheet() {
    return sheetsStore.activeSheetIndex;
  }
  get geometry() {
    return gridDataStore.geometry;
  }
  get panes() {
    return panesStore.panes;
  }
  get zoom() {
    return scrollStore.zoom;
  }
  get pixelRatio() {
    return panesStore.pixelRatio;
  }
  /**
   * Undefined if nothing is selected. Otherwise what the title store shows replaces the fields of
   * the same name, in a copy that leaves the selected drawing in its store unchanged.
   */
  get selectedDrawing() {
    const { selectedDrawing: selected } = drawingsStore;
    return selected && { ...selected, ...chartTitleStore.shown };
  }
  /**
   * Undefined ends the hover.
   */
  hoverSeries(element: ChartElement | undefined) {
    runInAction(() => {
      drawingsStore.hovered = element;
    });
  }
  get areDrawingsLocked() {
    return appStore.isReadonly || drawingsStore.isLocked;
  }
  removeDrawing(anchorIndex: number) {
    drawingsStore.remove(anchorIndex);
  }
  get isVisible() {
    return viewport.visibilityState === "visible";
  }
  /**
   * A file may leave the setting out, and without a worksheet the view is empty. Lines are shown
   * in both cases, and only an explicit false hides them.
   */
  get showsGridLines() {
    return savedViewOf(sheetsStore.worksheet).showGridLines ?? true;
  }
  /**
   * The edited cell if it contains text, which can overflow into adjacent cells. For other cells the grid needn't be
   * painted again when an edit begins.
   */
  @computed.struct get editedCell(): readonly [row: number, col: number] | undefined {
    if (formulaBarStore.editMode !== "textComponent") return undefined;
    // The edited cell can be on another sheet than the one shown. Its row and column would then
    // point at the wrong cell here, so the sheets are compared below.
    const [sheet, row, col] = formulaBarStore.currentCell;
    const kind = sheetsStore.worksheet?.sheetData.kindAt(row, col) ?? CellKind.Blank;
    // Relies on the blank kind being ordered before the kinds with content. On the shown sheet, a
    // text in row 3 and column 2 gives [3, 2], while a number or a blank cell gives undefined. The
    // array is new each time, so the result is compared by its content, and an equal one doesn't
    // cause painting.
    return sheet === this.sheet && kind > CellKind.Blank && kind !== CellKind.Number ? [row, col] : undefined;
  }
  get pictureOf() {
    return cellPicturesStore.pictureOf;
  }
  get conditionAt() {
    return conditionalStylesStore.shownConditionAt;
  }
  get isDark() {
    return featureFlags.isOn(FeatureFlagKey.DARK_THEME);
  }
  get selections() {
    return selectionStore.selections;
  }
  get activeCell() {
    return selectionStore.activeCell;
  }
  get isTouch() {
    return pointerStore.isTouch;
  }
  get hovered() {
    return pointerStore.hovered;
  }
}

export const sheetGridState = service(SheetGridState);
