import { boundingRange, type RangePath, rangeOf } from "@zorvy/ranges";
import { type ChartType, createChart, findFilterArea } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { placeInVisibleArea } from "../drawings/placeInVisibleArea.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { chartSettingsStore } from "./ChartSettingsStore.ts";
import { placeNextToData, scrollToEndOf } from "./placeNextToData.ts";

const SIZE = { width: 480, height: 290 };

/**
 * Inserts a chart of the selected cells on the active sheet, and opens its settings. For a single cell the chart uses
 * the data region around it without the total, which would dwarf all other values.
 */
export function insertChart(type: ChartType): boolean {
  if (!drawingsStore.ensureUnlocked()) return false;
  // The edited text belongs to the data.
  if (!formulaBarStore.completeEdit()) return false;
  const activeSheetIndex = sheetsStore.activeSheetIndex;
  const paths = dataPaths();
  const rect = placeNextToData(SIZE, boundingRange(paths.map(rangeOf))!) ?? placeInVisibleArea(SIZE, "center");
  const answer = commandManager.change({ actionName: "InsertChart" }, (context) =>
    createChart(context, { paths, activeSheetIndex, rect, type }),
  );
  if (!answer?.ok) return false;
  drawingsStore.select(answer.payload);
  scrollToEndOf(drawingsStore.selected!.position);
  chartSettingsStore.show();
  return true;
}

function dataPaths(): readonly RangePath[] {
  const { isOneCellSelected, activeCell } = selectionStore;
  if (!isOneCellSelected) return selectedPaths();
  const sheet = sheetsStore.activeSheetIndex;
  return [[sheet, ...findFilterArea(commandManager.model, sheet, activeCell)]];
}
