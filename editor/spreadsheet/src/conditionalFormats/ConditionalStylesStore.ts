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

/** What the conditional formats of the active sheet make of its cells. */
export class ConditionalStylesStore {
  /** Changes of the rules that the grid shows though they aren't made yet. */
  @observable.ref accessor preview: ((context: InstructionContext) => void) | undefined;

  /**
   * The rules of the active sheet, in the order in which they are asked. An edit of its cells leaves the list the same.
   */
  @computed get rules(): readonly FormatRule[] {
    return sheetsStore.worksheet ? rulesOf(sheetsStore.worksheet) : [];
  }

  /** Missing for a sheet without any. */
  @computed get conditionAt(): ConditionAt | undefined {
    return conditionsOn(commandManager.model, sheetsStore.activeSheetIndex);
  }

  /** What the grid shows: `conditionAt` with the preview. */
  @computed get shownConditionAt(): ConditionAt | undefined {
    if (!this.preview) return this.conditionAt;
    const context = new InstructionContext(commandManager.model, sheetContext);
    this.preview(context);
    const previewed = context.finish()?.model;
    return previewed ? conditionsOn(previewed, sheetsStore.activeSheetIndex) : this.conditionAt;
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
 * What the conditional formats of a sheet make of its cells, each of which is asked once. Nothing for a sheet without
 * any.
 */
export function conditionsOn(model: SpreadsheetModel, sheet: number): ConditionAt | undefined {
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
