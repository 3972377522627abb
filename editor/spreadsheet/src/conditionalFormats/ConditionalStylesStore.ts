import { MAX_COLUMNS } from "@zorvy/ranges";
import { type CellCondition, conditionFinder, rulesOf } from "@zorvy/sheet-operations";
import { computed, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cfFormulaEvaluator } from "../calculation/CfFormulaEvaluator.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

type ConditionAt = (row: number, col: number) => CellCondition | undefined;

/** What the conditional formats of the active sheet make of its cells. */
export class ConditionalStylesStore {
  /** Missing for a sheet without any. */
  @computed get conditionAt(): ConditionAt | undefined {
    return conditionsOn(commandManager.model, sheetsStore.activeSheetIndex);
  }
}

export const conditionalStylesStore = service(ConditionalStylesStore);

/** What the conditional formats of a sheet make of its cells, each of which is asked once. Nothing for a sheet without any. */
export function conditionsOn(model: SpreadsheetModel, sheet: number): ConditionAt | undefined {
  const worksheet = model.worksheet[sheet];
  if (!worksheet || !rulesOf(worksheet).length) return undefined;
  const find = conditionFinder(model, sheet, (formula, cell) => cfFormulaEvaluator.evaluateSync(formula, cell));
  const known = new Map<number, CellCondition | undefined>();
  return (row, col) => {
    const key = row * MAX_COLUMNS + col;
    if (!known.has(key)) known.set(key, find(row, col));
    return known.get(key);
  };
}
