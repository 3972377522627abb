import { MAX_COLUMNS } from "@zorvy/ranges";
import { type CellCondition, conditionFinder, rulesOf } from "@zorvy/sheet-operations";
import { computed, service } from "@zorvy/signals";
import { cfFormulaEvaluator } from "../calculation/CfFormulaEvaluator.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** What the conditional formats of the active sheet make of its cells. Each cell is asked once between two changes. */
export class ConditionalStylesStore {
  /** Missing for a sheet without any. */
  @computed get conditionAt(): ((row: number, col: number) => CellCondition | undefined) | undefined {
    const { worksheet, activeSheetIndex } = sheetsStore;
    if (!worksheet || !rulesOf(worksheet).length) return undefined;
    const find = conditionFinder(commandManager.model, activeSheetIndex, (formula, cell) =>
      cfFormulaEvaluator.evaluateSync(formula, cell),
    );
    const known = new Map<number, CellCondition | undefined>();
    return (row, col) => {
      const key = row * MAX_COLUMNS + col;
      if (!known.has(key)) known.set(key, find(row, col));
      return known.get(key);
    };
  }
}

export const conditionalStylesStore = service(ConditionalStylesStore);
