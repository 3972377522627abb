import { MAX_COLUMNS } from "@zorvy/ranges";
import {
  type CellCondition,
  conditionFinder,
  type FormatRule,
  hasTooManyRules,
  InstructionContext,
  MAX_EXTENSION_RULES,
  rulesOf,
} from "@zorvy/sheet-operations";
import { computed, logger, observable, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cfFormulaEvaluator } from "../calculation/CfFormulaEvaluator.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

type ConditionAt = (row: number, col: number) => CellCondition | undefined;

/** The results of the conditional formats on the active sheet. */
export class ConditionalStylesStore {
  /** Changes of the rules that the grid shows before they are saved. */
  @observable.ref accessor preview: ((context: InstructionContext) => void) | undefined;

  /** The rules of the active sheet by priority. Edits of cells don't change the identity of the list. */
  @computed get rules(): readonly FormatRule[] {
    return sheetsStore.worksheet ? rulesOf(sheetsStore.worksheet) : [];
  }

  /** Returns the conditional formatting of a cell. `undefined` for a sheet without rules. */
  @computed get conditionAt(): ConditionAt | undefined {
    return conditionFinderFor(commandManager.model, sheetsStore.activeSheetIndex);
  }

  /** Like `conditionAt`, but including the preview, for the grid. */
  @computed get shownConditionAt(): ConditionAt | undefined {
    if (!this.preview) return this.conditionAt;
    const context = new InstructionContext(commandManager.model, sheetContext);
    this.preview(context);
    const previewed = context.finish()?.model;
    return previewed ? conditionFinderFor(previewed, sheetsStore.activeSheetIndex) : this.conditionAt;
  }
}

export const conditionalStylesStore = service(ConditionalStylesStore);

const warned = new WeakSet<object>();

function warnOfLimit(extensions: object, sheetIndex: number): void {
  if (warned.has(extensions)) return;
  warned.add(extensions);
  const limit = MAX_EXTENSION_RULES;
  const message = `CF ext rules per-sheet limit reached on sheet ${sheetIndex}, stopped at ${limit} rules`;
  logger.warn(message, "cf", { additional: { sheetIndex, limit } });
}

/**
 * Returns a function for the conditional formatting of each cell, with a cache, or `undefined` for a sheet without
 * rules.
 */
export function conditionFinderFor(model: SpreadsheetModel, sheet: number): ConditionAt | undefined {
  const worksheet = model.worksheet[sheet];
  if (!worksheet || !rulesOf(worksheet).length) return undefined;
  if (hasTooManyRules(worksheet)) warnOfLimit(worksheet.extLst, sheet);
  const find = conditionFinder(model, sheet, (formula, cell) => cfFormulaEvaluator.evaluateSync(formula, cell));
  const known = new Map<number, CellCondition | undefined>();
  return (row, col) => {
    const key = row * MAX_COLUMNS + col;
    if (!known.has(key)) known.set(key, find(row, col));
    return known.get(key);
  };
}
