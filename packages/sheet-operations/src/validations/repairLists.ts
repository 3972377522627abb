import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, containsRange, mergeRanges } from "@zorvy/ranges";
import { groupBy, isEqual } from "@zorvy/utils";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setRuleRanges } from "../following/ruleRanges.ts";
import {
  isExtensionValidation,
  isListTooLong,
  moveOutOfExtensions,
  validationFormOf,
  validationNodeOf,
} from "./dataValidations.ts";
import { type Validation, type ValidationNode, validationsOf } from "./validationIndexOf.ts";

/**
 * Converts the list validations of a file from another program to the form that the editor uses: lists are moved out of
 * extensions, a list that covers a part of merged cells is extended to all of them, and equal lists are joined.
 */
export function repairLists(context: InstructionContext): void {
  for (const [sheet, worksheet] of context.model.worksheet.entries()) {
    if (!worksheet || worksheet.sheetProtection?.sheet) continue;
    const extended = validationsOf(worksheet).filter(canLeaveExtension);
    moveOutOfExtensions(context, sheet, extended);
    extendOverMerges(context, sheet);
    joinEqualLists(context, sheet);
  }
}

/** A list that has no formula or is too long stays in the extension. */
function canLeaveExtension(validation: Validation): boolean {
  const { formula1 } = validation.node;
  return isExtensionValidation(validation) && validation.ranges.length > 0 && !!formula1 && !isListTooLong(formula1.v_);
}

function extendOverMerges(context: InstructionContext, sheet: number): void {
  const merges = mergeIndexOf(context.worksheet(sheet));
  for (const list of listsOf(context, sheet)) {
    const met = list.ranges.flatMap((range) => merges.search(range)).map(({ range }) => range);
    const cut = met.filter((merge) => !list.ranges.some((range) => containsRange(range, merge)));
    if (cut.length)
      setRuleRanges(
        validationNodeOf(context, sheet, list),
        validationFormOf(list),
        mergeRanges([...list.ranges, ...cut]),
      );
  }
}

function joinEqualLists(context: InstructionContext, sheet: number): void {
  const lists = listsOf(context, sheet);
  const joined = new Map<Validation, Validation[]>();
  // Comparing only lists with equal formulas is much faster: a form can have thousands of lists, most of them with
  // different source cells.
  for (const alike of groupBy(lists, formulaOf).values())
    for (const list of alike) {
      const first = alike.find((other) => joined.has(other) && isSameList(other, list));
      if (first) joined.get(first)!.push(list);
      else joined.set(list, []);
    }
  // Removes the last one first, so that the indexes of the others stay valid.
  for (const list of lists.toReversed()) {
    const others = joined.get(list);
    if (!others) validationNodeOf(context, sheet, list).remove();
    else if (others.length) {
      const ranges = mergeRanges([list, ...others].flatMap((one) => one.ranges));
      setRuleRanges(validationNodeOf(context, sheet, list), validationFormOf(list), ranges);
    }
  }
}

function listsOf(context: InstructionContext, sheet: number): Validation[] {
  return validationsOf(context.worksheet(sheet)).filter(({ node, ranges }) => node.type === "list" && ranges.length);
}

/**
 * Each formula is written for the first cell of its list. To make them comparable, this returns the formula as it would
 * be written for cell A1.
 */
function formulaOf({ node, ranges }: Validation): string {
  const [top, left] = boundingRange(ranges)!;
  return shiftRuleFormula(node.formula1?.v_ ?? "", [top, left], [0, 0]);
}

/** Whether the other fields of two lists with the same formula are equal, too. */
function isSameList(first: Validation, other: Validation): boolean {
  // Unknown attributes are ignored because they may be unique ids.
  const rest = ({ sqref, formula1, unsupported_, ...node }: ValidationNode) => ({
    ...node,
    ...unsupported_?.children_,
  });
  return isEqual(rest(first.node), rest(other.node));
}
