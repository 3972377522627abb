import type { Direction } from "@zorvy/sheet-operations";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { CellNavigator } from "../selection/CellNavigator.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { formulaReferencesStore } from "./FormulaReferencesStore.ts";

interface Step {
  /** Whether to move to the edge of the data region. */
  readonly jumps?: boolean;
  /** Whether to extend the range instead of moving it. */
  readonly extends?: boolean;
}

/** Inserts into the formula the cell next to the last inserted one, or at first next to the edited cell. */
export function insertCellByKey(direction: Direction, { jumps = false, extends: grows = false }: Step = {}): void {
  const { insertedRange } = formulaReferencesStore;
  const [sheet, row, column] = formulaBarStore.currentCell;
  const start = sheet === sheetsStore.activeSheetIndex ? ([row, column] as const) : selectionStore.current.activeCell;
  const map = new CellNavigator(sheetsStore.worksheet!, gridDataStore.geometry);
  const to = map[jumps ? "jump" : "step"](insertedRange?.to ?? start, direction);
  const from = grows ? (insertedRange?.from ?? start) : to;
  const range = selectionStore.includeMergedCells([
    Math.min(from[0], to[0]),
    Math.min(from[1], to[1]),
    Math.max(from[0], to[0]),
    Math.max(from[1], to[1]),
  ]);
  formulaReferencesStore.insertRange(range, { from, to });
  scrollStore.updateScroll(to);
}
