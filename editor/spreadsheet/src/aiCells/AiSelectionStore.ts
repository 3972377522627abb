import { appStore } from "@zorvy/editor-shared";
import { AI_FUNCTION } from "@zorvy/formulas";
import { type CellPath, containsCell, type RangePath } from "@zorvy/ranges";
import { computed, service } from "@zorvy/signals";
import { toResult } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { cellsCallingFunction } from "../outside/CalculatedWorkbook.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import type { AiCellsStore } from "./AiCellsStore.ts";
import { aiErrorView } from "./aiErrorView.ts";
import { currentAiCells } from "./currentAiCells.ts";

/** A response that a cell shows. */
export interface AiAnswer {
  readonly text: string;
  /** The id that the AI service has given the response. */
  readonly id: string | undefined;
}

/** The state of the AI formulas in the selection, and the commands for them. Empty without an AI service. */
export class AiSelectionStore {
  get #aiCells(): AiCellsStore | undefined {
    return currentAiCells.store;
  }

  @computed get cells(): readonly CellPath[] {
    if (!this.#aiCells) return [];
    const { selections } = selectionStore;
    const [sheet] = selectedPaths()[0]!;
    return cellsCallingFunction(commandManager.model, AI_FUNCTION, sheet).filter(([, row, column]) =>
      selections.some((range) => containsCell(range, row, column)),
    );
  }

  get canAskAgain(): boolean {
    return !this.isLoading && !!this.#aiCells?.canAskAgain(this.cells);
  }

  get isLoading(): boolean {
    return this.#aiCells?.isLoadingFor(this.cells) ?? false;
  }

  /** The response that can be copied or rated, if the selection has exactly one AI formula. */
  @computed get answer(): AiAnswer | undefined {
    const [cell, ...others] = this.cells;
    if (!cell || others.length) return undefined;
    const [sheet, row, column] = cell;
    const { sheetData } = commandManager.model.worksheet[sheet]!;
    const kind = sheetData.kindAt(row, column);
    if (kind <= CellKind.Blank || kind === CellKind.Error) return undefined;
    const { aiUuid: id, f, v } = sheetData.cell(row, column)!;
    return { id, text: f?.aiSpill?.map((texts) => texts.join("\t")).join("\n") ?? v?.v_ ?? "" };
  }

  /** Whether the toolbar has a state to show or a command to offer. */
  @computed get needsToolbar(): boolean {
    if (!this.cells.length || formulaBarStore.isEditing || drawingsStore.selectedDrawing) return false;
    if (this.isLoading || this.answer !== undefined) return true;
    return !this.#isExplained && !appStore.isReadonly && this.canAskAgain;
  }

  /**
   * Whether the error card of the only selected cell already explains the error and offers to run the formula again.
   */
  get #isExplained(): boolean {
    if (!selectionStore.isOneCellSelected) return false;
    const cell = this.cells[0]!;
    const { errorType } = commandManager.model.worksheet[cell[0]]!.sheetData.cell(cell[1], cell[2]) ?? {};
    return errorType !== undefined && aiErrorView(errorType, cell) !== undefined;
  }

  /** Sends the user's rating of the response. Returns whether that succeeded. */
  async rate(isLiked: boolean): Promise<boolean> {
    const id = this.answer?.id;
    if (!id || !this.#aiCells) return false;
    return (await toResult(this.#aiCells.rate(id, isLiked))).ok;
  }

  runAgain(): void {
    this.#aiCells?.calculate(this.cells);
  }

  cancel(): Promise<void> | undefined {
    const ranges = this.cells.map(([sheet, row, column]): RangePath => [sheet, row, column, row, column]);
    return this.#aiCells?.cancelCalculation(ranges);
  }
}

export const aiSelectionStore = service(AiSelectionStore);
