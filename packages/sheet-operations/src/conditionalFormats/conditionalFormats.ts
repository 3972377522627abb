import { SheetOp } from "@zorvy/instructions";
import { boundingRange, cellText, limitRangeToGrid, mergeRanges, type Range, toSqref } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { cloneFrom, createFromObject, type NodeRecord, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { ruleFields } from "../following/adjustRule.ts";
import { EditedField } from "../following/EditedField.ts";
import { removeRulesFromRanges, setRuleRanges } from "../following/ruleRanges.ts";
import { areEquivalentItems, findOrAdd } from "../styles/findOrAdd.ts";
import { findOrAddNumberFormat } from "../styles/numberFormats.ts";
import { criterionFormula } from "./criterionFormulas.ts";
import { type FormatRule, type RuleLocation, ruleIndexOf, rulesOf } from "./ruleIndexOf.ts";

/**
 * A rule with its format. Its formulas are relative to the top left cell of its ranges. Formulas of rules for text,
 * dates, empty cells and errors are added when the rule is written.
 */
export type RuleRecord = Omit<NodeRecord<PartNode<"s:CT_CfRule">>, "priority" | "dxfId"> & {
  readonly dxf?: NodeRecord<PartNode<"s:CT_Dxf">>;
};

export interface NewRule {
  readonly ranges: readonly Range[];
  readonly rule: RuleRecord;
}

/** Changes of a sheet's rules. All locations refer to the state before the first change. */
export interface RuleChanges {
  readonly add?: readonly NewRule[];
  readonly update?: readonly (Partial<NewRule> & { readonly location: RuleLocation })[];
  readonly remove?: readonly RuleLocation[];
}

/** Adds a rule with the highest priority, or with `addToEnd` with the lowest. */
export function addConditionalFormatting(
  context: InstructionContext,
  sheet: number,
  { ranges, rule }: NewRule,
  { addToEnd = false } = {},
): void {
  if (!ranges.length) return;
  const rules = rulesOf(context.worksheet(sheet));
  renumberRulePriorities(context, sheet, rules, addToEnd ? 1 : 2);
  const index = addToEnd ? context.worksheet(sheet).conditionalFormatting.length : 0;
  const content = toBlock(ranges, toRule(context, ranges, rule, addToEnd ? rules.length + 1 : 1));
  context.add({ t: SheetOp.InsertElement, path: [...blocksOf(sheet), index], content });
}

/**
 * Changes the ranges of a rule, or replaces it. The other rules of its block are moved to separate blocks. A replaced
 * rule of an extension becomes an ordinary one.
 */
export function updateConditionalFormatting(
  context: InstructionContext,
  sheet: number,
  location: RuleLocation,
  change: Partial<NewRule>,
): void {
  const old = ruleAt(context, sheet, location);
  if (!old) return;
  const { ranges = old.ranges } = change;
  const rule = ranges.length && change.rule ? toRule(context, ranges, change.rule, old.rule.priority ?? 1) : undefined;
  const isSameRule = !rule || (old.extensionIndex === undefined && areEquivalentItems(rule, old.rule));
  if (isSameRule && isEqual(mergeRanges(ranges), mergeRanges(old.ranges))) return;
  if (!ranges.length) deleteConditionalFormattingRule(context, sheet, old);
  else if (!rule) {
    for (const half of halvesOf(old)) {
      const form = half.extensionIndex === undefined ? ruleFields.format : ruleFields.extendedFormat;
      setRuleRanges(splitConditionalFormatting(context, sheet, half), form, ranges);
    }
  } else if (old.extensionIndex === undefined) {
    if (old.addition) removeRule(context, sheet, old.addition);
    // Changes the block instead of replacing it, so that it still follows cells that another user moves at the same
    // time.
    const block = splitConditionalFormatting(context, sheet, old);
    for (const [field, value] of Object.entries(toBlock(ranges, rule))) block.at(field).set(value);
  } else {
    removeRule(context, sheet, old);
    context.append(blocksOf(sheet), toBlock(ranges, rule));
  }
}

/** Deletes a rule, and its block if it has no other rules. The others keep their priorities. */
export function deleteConditionalFormattingRule(
  context: InstructionContext,
  sheet: number,
  location: RuleLocation,
): void {
  const rule = ruleAt(context, sheet, location);
  for (const half of rule ? halvesOf(rule) : []) removeRule(context, sheet, half);
}

/** Moves a rule to the position of another one in the order of priority. */
export function moveConditionalFormattingRule(
  context: InstructionContext,
  sheet: number,
  from: RuleLocation,
  to: RuleLocation,
): void {
  const rules = rulesOf(context.worksheet(sheet));
  const [moved, target] = [ruleAt(context, sheet, from), ruleAt(context, sheet, to)];
  if (!moved || !target || moved === target) return;
  renumberRulePriorities(
    context,
    sheet,
    rules.filter((rule) => rule !== moved).toSpliced(rules.indexOf(target), 0, moved),
  );
}

/** Removes the conditional formats of some cells. A rule without any remaining cells is deleted. */
export function removeConditionalFormats(context: InstructionContext, sheet: number, ranges: readonly Range[]): void {
  const index = ruleIndexOf(context.worksheet(sheet));
  if (!ranges.some((range) => index.intersects(range))) return;
  removeRulesFromRanges(
    new EditedField(context, ["worksheet", sheet]),
    [ruleFields.format, ruleFields.extendedFormat],
    ranges,
  );
}

/** Applies several changes. Each can change the indexes of rules, so they are found again by their priorities. */
export function changeConditionalFormats(
  context: InstructionContext,
  sheet: number,
  { add = [], update = [], remove = [] }: RuleChanges,
): void {
  const rules = () => rulesOf(context.worksheet(sheet));
  if (new Set(rules().map(({ rule }) => rule.priority ?? 1)).size < rules().length)
    renumberRulePriorities(context, sheet, rules());
  const changes = [...update, ...remove.map((location) => ({ location, ranges: [] }))].flatMap((change) => {
    const found = ruleAt(context, sheet, change.location);
    return found ? [{ change, priority: found.rule.priority }] : [];
  });
  for (const { change, priority } of changes) {
    const location = rules().find(({ rule }) => rule.priority === priority);
    if (location) updateConditionalFormatting(context, sheet, location, change);
  }
  for (const rule of add) addConditionalFormatting(context, sheet, rule);
}

function renumberRulePriorities(
  context: InstructionContext,
  sheet: number,
  rules: readonly FormatRule[],
  first = 1,
): void {
  const renumbered = new Map(rules.map(({ rule }, place) => [rule.priority, first + place]));
  for (const [place, rule] of rules.entries())
    rulesAround(context, sheet, rule)
      .at(rule.ruleIndex, "priority")
      .set(first + place);
  // Pivot tables refer to rules by their priorities.
  const known = new EditedField(context, ["worksheet", sheet]).each<number>(
    "pivotTables.*.conditionalFormats.conditionalFormat.*.priority",
  );
  for (const priority of known) priority.set(renumbered.get(priority.value) ?? priority.value);
}

/** Moves all other rules of a block to copies of it at the end of the list, and returns the block. */
function splitConditionalFormatting(context: InstructionContext, sheet: number, location: RuleLocation): EditedField {
  const list = rulesAround(context, sheet, location);
  const block = list.parent;
  const rules = [...list.value];
  for (const rule of rules.toSpliced(location.ruleIndex, 1))
    context.append(block.parent.path, { ...cloneFrom(block.value), order_: undefined, [list.path.at(-1)!]: [rule] });
  list.set([rules[location.ruleIndex]]);
  return block;
}

function removeRule(context: InstructionContext, sheet: number, location: RuleLocation): void {
  const list = rulesAround(context, sheet, location);
  if (list.value.length > 1) context.remove([...list.path, location.ruleIndex]);
  else list.parent.remove();
}

function halvesOf(rule: FormatRule): FormatRule[] {
  return rule.addition ? [rule, rule.addition] : [rule];
}

function ruleAt(context: InstructionContext, sheet: number, { cfIndex, ruleIndex, extensionIndex }: RuleLocation) {
  return rulesOf(context.worksheet(sheet)).find(
    (rule) => rule.cfIndex === cfIndex && rule.ruleIndex === ruleIndex && rule.extensionIndex === extensionIndex,
  );
}

function rulesAround(
  context: InstructionContext,
  sheet: number,
  { cfIndex, extensionIndex }: RuleLocation,
): EditedField<readonly unknown[]> {
  if (extensionIndex === undefined) return new EditedField(context, [...blocksOf(sheet), cfIndex, "ruleList"]);
  const extension = new EditedField(context, ["worksheet", sheet, "extLst", "ext", extensionIndex]);
  return extension.at("conditionalFormattings", "conditionalFormatting", cfIndex, "cfRule");
}

function toRule(context: InstructionContext, ranges: readonly Range[], { dxf, ...rule }: RuleRecord, priority: number) {
  const [top, left] = limitRangeToGrid(boundingRange(ranges)!);
  const formula = criterionFormula(rule, cellText(top, left));
  const format = dxf?.numFmt?.formatCode;
  const formatId = format ? findOrAddNumberFormat(context, format) : undefined;
  const numFmt = formatId?.ok ? { numFmtId: formatId.payload, formatCode: format } : undefined;
  return createFromObject("s:CT_CfRule", {
    ...rule,
    ...(formula && { formulaList: [{ v_: formula }] }),
    priority,
    dxfId: dxf && findOrAdd(context, "dxf", { ...dxf, numFmt }),
  });
}

function toBlock(ranges: readonly Range[], rule: PartNode<"s:CT_CfRule">) {
  return { sqref: toSqref(mergeRanges(ranges)), ruleList: [rule] };
}

function blocksOf(sheet: number) {
  return ["worksheet", sheet, "conditionalFormatting"];
}
