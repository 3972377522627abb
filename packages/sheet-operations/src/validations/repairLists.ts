import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, containsRange, uniteRanges } from "@zorvy/ranges";
import { groupBy, isEqual } from "@zorvy/utils";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setRuleRanges } from "../following/ruleRanges.ts";
import { formOf, isExtended, isTooLong, nodeOf, takeFromExtensions } from "./dataValidations.ts";
import { type Validation, type ValidationNode, validationsOf } from "./validationIndexOf.ts";

/**
 * Brings the lists of values of a workbook from elsewhere into the form that is edited here: none lies in an extension,
 * one on a part of a merged cell is for all of that, and equal ones are one list.
 */
export function repairLists(context: InstructionContext): void {
  for (const [sheet, worksheet] of context.model.worksheet.entries()) {
    if (!worksheet || worksheet.sheetProtection?.sheet) continue;
    const extended = validationsOf(worksheet).filter(canLeaveExtension);
    takeFromExtensions(context, sheet, extended);
    extendOverMerges(context, sheet);
    joinEqualLists(context, sheet);
  }
}

/** One that doesn't say what it allows, or says it at too great a length, stays there. */
function canLeaveExtension(validation: Validation): boolean {
  const { formula1 } = validation.node;
  return isExtended(validation) && validation.ranges.length > 0 && !!formula1 && !isTooLong(formula1.v_);
}

function extendOverMerges(context: InstructionContext, sheet: number): void {
  const merges = mergeIndexOf(context.worksheet(sheet));
  for (const list of listsOf(context, sheet)) {
    const met = list.ranges.flatMap((range) => merges.search(range)).map(({ range }) => range);
    const cut = met.filter((merge) => !list.ranges.some((range) => containsRange(range, merge)));
    if (cut.length) setRuleRanges(nodeOf(context, sheet, list), formOf(list), uniteRanges([...list.ranges, ...cut]));
  }
}

function joinEqualLists(context: InstructionContext, sheet: number): void {
  const lists = listsOf(context, sheet);
  const joined = new Map<Validation, Validation[]>();
  // A form may have thousands of lists, nearly each with other cells for its values.
  for (const alike of groupBy(lists, formulaOf).values())
    for (const list of alike) {
      const first = alike.find((other) => joined.has(other) && isSameList(other, list));
      if (first) joined.get(first)!.push(list);
      else joined.set(list, []);
    }
  // From the last on, so that those before stay where they are in their list.
  for (const list of lists.toReversed()) {
    const others = joined.get(list);
    if (!others) nodeOf(context, sheet, list).remove();
    else if (others.length) {
      const ranges = uniteRanges([list, ...others].flatMap((one) => one.ranges));
      setRuleRanges(nodeOf(context, sheet, list), formOf(list), ranges);
    }
  }
}

function listsOf(context: InstructionContext, sheet: number): Validation[] {
  return validationsOf(context.worksheet(sheet)).filter(({ node, ranges }) => node.type === "list" && ranges.length);
}

/** That of each is written for its own first cell. This is how it would read in the first one of the sheet. */
function formulaOf({ node, ranges }: Validation): string {
  const [top, left] = boundingRange(ranges)!;
  return shiftRuleFormula(node.formula1?.v_ ?? "", [top, left], [0, 0]);
}

/** Whether two lists with the same formula are the same otherwise, too. */
function isSameList(first: Validation, other: Validation): boolean {
  // What isn't known of them may be an id of each.
  const rest = ({ sqref, formula1, unsupported_, ...node }: ValidationNode) => ({
    ...node,
    ...unsupported_?.children_,
  });
  return isEqual(rest(first.node), rest(other.node));
}
