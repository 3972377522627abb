/*
 * Combines the rules that cover a cell into one result. For each cell the rules are found in the
 * index, sorted by priority and asked one after another, until one that applies has `stopIfTrue`.
 * Readers are created when a rule is first needed and kept for the life of the finder, together
 * with the lists of changes, so a finder belongs to the model it was created with.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { FormatChange } from "../styles/cellFormat.ts";
import type { CellCondition, RuleReader } from "./CellCondition.ts";
import type { RuleEvaluator } from "./ruleFormulas.ts";
import { type FormatRule, ruleIndexOf } from "./ruleIndexOf.ts";
import { ruleTestOf } from "./ruleTests.ts";
import { colorScaleReader, dataBarReader, iconReader } from "./scaleReaders.ts";

/** Returns a function that evaluates the conditional formats of a cell, in this state of the workbook. */
export function conditionFinder(
  model: SpreadsheetModel,
  sheet: number,
  evaluate: RuleEvaluator,
): (row: number, col: number) => CellCondition | undefined {
  const worksheet = model.worksheet[sheet]!;
  const index = ruleIndexOf(worksheet);
  const readers = new Map<FormatRule, RuleReader>();
  const lists = new Map<string, FormatChange[]>();
  const ids = new Map<FormatChange, number>();
  // Numbers each change by object identity and uses the numbers as key, such as "0,1". Cells with
  // the same changes in the same order thus get the same array.
  const listOf = (changes: FormatChange[]) => {
    for (const change of changes) if (!ids.has(change)) ids.set(change, ids.size);
    const key = changes.map((change) => ids.get(change)).join();
    if (!lists.has(key)) lists.set(key, changes);
    return lists.get(key)!;
  };
  return (row, col) => {
    const rules = index.search([row, col, row, col]);
    if (!rules.length) return undefined;
    const changes: FormatChange[] = [];
    let condition: Partial<CellCondition> = {};
    // A lower number comes first, and a missing priority counts as 0.
    for (const rule of rules.sort((a, b) => (a.rule.priority ?? 0) - (b.rule.priority ?? 0))) {
      if (!readers.has(rule)) readers.set(rule, readerOf(model, sheet, rule, evaluate));
      // A rule that doesn't apply is skipped before `stopIfTrue` is looked at, so it can't stop
      // the others.
      const found = readers.get(rule)!(row, col);
      if (!found) continue;
      changes.push(...(found.changes ?? []));
      // What is already there overwrites the new result, so the first bar or icon wins.
      condition = { ...found, ...condition };
      if (rule.rule.stopIfTrue) break;
    }
    return changes.length || condition.bar || condition.icon || condition.hidesValue
      ? { ...condition, changes: listOf(changes) }
      : undefined;
  };
}

/** Returns the format that a rule applies to cells, or `undefined` if it has none. */
export function ruleFormatOf({ styleSheet }: SpreadsheetModel, { rule }: FormatRule): FormatChange | undefined {
  // A rule can hold its format itself or refer to the shared list by index. Without an index, -1
  // finds nothing.
  return "dxf" in rule ? rule.dxf : styleSheet.dxfs.dxf["dxfId" in rule ? (rule.dxfId ?? -1) : -1];
}

/**
 * Scales, bars and icons bring their own reader. Other rules reduce to a test, and all cells that
 * pass it share one result.
 */
function readerOf(model: SpreadsheetModel, sheet: number, found: FormatRule, evaluate: RuleEvaluator): RuleReader {
  const { rule } = found;
  if (rule.colorScale) return colorScaleReader(model, sheet, found, evaluate);
  if (rule.dataBar) return dataBarReader(model, sheet, found, evaluate);
  if (rule.iconSet) return iconReader(model, sheet, found, evaluate);
  const change = ruleFormatOf(model, found);
  // A rule without a format can still stop the following rules.
  const matched = { changes: change ? [change] : [] };
  const test = ruleTestOf(model, sheet, found, evaluate);
  return (row, col) => (test(row, col) ? matched : undefined);
}
