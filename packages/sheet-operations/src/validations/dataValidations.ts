import { absoluteReferenceText } from "@zorvy/formulas";
import {
  fromSqref,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  subtractRanges,
  toSqref,
  uniteRanges,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { EditedField } from "../following/EditedField.ts";
import { ruleForms } from "../following/followRule.ts";
import { setRuleRanges, withdrawRules } from "../following/ruleRanges.ts";
import type { ListView } from "./listViewOf.ts";
import {
  type Validation,
  type ValidationNode,
  validationId,
  validationIndexOf,
  validationsOf,
} from "./validationIndexOf.ts";

/** Other programs take a file with a longer written list for damaged. Its quotes don't count. */
const LONGEST_LIST = 255;

export interface ValidationFields {
  readonly type: string;
  readonly sheetIndex: number;
  readonly seqRef: readonly string[];
  /** The first formula, as it reads in the top left cell of the ranges. */
  readonly value: string;
  /** The second. An empty one is none. */
  readonly addonValue?: string;
  readonly viewType?: ListView;
  /** By the items of the list. */
  readonly colors?: ReadonlyMap<string, string | undefined>;
}

/** What the user fills in: the allowed texts, or the cells that hold them. */
export type ValidationForm = Pick<ValidationFields, "sheetIndex" | "viewType" | "colors"> & {
  readonly id: string;
  readonly ranges: readonly Range[];
} & (
    | { readonly type: "list"; readonly value: readonly string[] }
    | { readonly type: "list-range"; readonly value?: RangePath }
  );

type Written = Result<undefined, "list-too-long">;

/** Adds a validation. A cell has only one, so the others lose its cells. */
export function createDataValidation(context: InstructionContext, fields: ValidationFields): Written {
  if (isTooLong(fields.value)) return refuse("list-too-long");
  removeDataValidations(context, fields.sheetIndex, fromSqref(fields.seqRef));
  // Without these two, other programs let any value in, and complain of an emptied cell.
  const node = { allowBlank: true, showErrorMessage: true, viewType: "arrow", ...toFields(fields) };
  context.append(listOf(fields.sheetIndex), node);
  return ok();
}

/**
 * Changes the given fields of a validation. One that lay in an extension, which has no place for some, becomes an
 * ordinary one.
 */
export function updateDataValidation(
  context: InstructionContext,
  changes: Partial<ValidationFields> & { readonly id: string; readonly sheetIndex: number },
): Written {
  const { id, sheetIndex: sheet, seqRef, ...others } = changes;
  if (isTooLong(changes.value)) return refuse("list-too-long");
  const all = validationsOf(context.worksheet(sheet));
  const old = all.find(({ node }) => validationId(sheet, node.sqref) === id);
  if (!old) return ok();

  const edited = isExtended(old) ? takeFromExtensions(context, sheet, [old])[0]! : nodeOf(context, sheet, old);
  const ranges = seqRef ? fromSqref(seqRef) : old.ranges;
  if (!ranges.length) {
    edited.remove();
    return ok();
  }
  setRuleRanges(edited, ruleForms.validation, ranges);
  for (const [name, value] of Object.entries(toFields(others))) edited.at(name).set(value);
  if (seqRef) takeFromOthers(context, edited, ranges);
  return ok();
}

/** Makes validations of a sheet's extensions ordinary ones, and returns these. */
export function takeFromExtensions(
  context: InstructionContext,
  sheet: number,
  validations: readonly Validation[],
): EditedField[] {
  // From the last on, so that those before stay where they are in their list.
  for (const validation of validations.toReversed()) nodeOf(context, sheet, validation).remove();
  const list = listOf(sheet);
  return validations.map(({ node }) => new EditedField(context, [...list, context.append(list, node)]));
}

/** Takes their validations from cells. One that has no cells left is removed. */
export function removeDataValidations(context: InstructionContext, sheet: number, ranges: readonly Range[]): void {
  const index = validationIndexOf(context.worksheet(sheet));
  if (!ranges.some((range) => index.meets(range))) return;
  withdrawRules(
    new EditedField(context, ["worksheet", sheet]),
    [ruleForms.validation, ruleForms.extendedValidation],
    ranges,
  );
}

/** All cells of a merged range get the validation of the one whose value is kept, or none. */
export function mergeDataValidations(context: InstructionContext, mergePath: RangePath, root?: Range): void {
  const [sheet] = mergePath;
  const range = rangeOf(mergePath);
  const [row, col] = root ?? limitRangeToGrid(range);
  const index = validationIndexOf(context.worksheet(sheet));
  const [kept] = index.search([row, col, row, col]);
  for (const validation of index.search(range).reverse()) {
    const ranges =
      validation === kept ? uniteRanges([...kept.ranges, range]) : subtractRanges(validation.ranges, [range]);
    setRuleRanges(nodeOf(context, sheet, validation), formOf(validation), ranges);
  }
}

/** What a form says, and the id that the validation has once that is written. */
export function dataValidationFieldsFromForm({ workbook }: SpreadsheetModel, form: ValidationForm) {
  const { id, sheetIndex, viewType = "arrow", colors = new Map() } = form;
  const seqRef = toSqref(uniteRanges(form.ranges));
  const value =
    form.type === "list"
      ? `"${form.value.join(",").replaceAll('"', '""')}"`
      : form.value && absoluteReferenceText(workbook.sheets.sheet[form.value[0]]!.name!, rangeOf(form.value));
  const fields = { id, type: "list", sheetIndex, seqRef, value: value ?? "", viewType, colors };
  return { fields, newId: validationId(sheetIndex, seqRef) };
}

function takeFromOthers(context: InstructionContext, own: EditedField<ValidationNode>, ranges: readonly Range[]): void {
  const others = validationsOf(context.worksheet(own.sheet)).filter(
    ({ node, ranges }) => node !== own.value && ranges.length,
  );
  for (const other of others.reverse())
    setRuleRanges(nodeOf(context, own.sheet, other), formOf(other), subtractRanges(other.ranges, ranges));
}

/** The fields of the node for those that are given. */
function toFields({ type, seqRef, value, addonValue, viewType, colors }: Partial<ValidationFields>) {
  return {
    ...(type && { type }),
    ...(seqRef && { sqref: toSqref(fromSqref(seqRef)) }),
    ...(value !== undefined && { formula1: { v_: value } }),
    ...(addonValue !== undefined && { formula2: addonValue ? { v_: addonValue } : undefined }),
    // The name of the attribute says the opposite of what it does.
    ...(viewType && { viewType, showDropDown: viewType === "text" || undefined }),
    ...(colors && { colors: [...colors].map(([key, color = ""]) => ({ key, color })) }),
  };
}

export function isTooLong(formula = ""): boolean {
  return /^"([^"]|"")*"$/.test(formula) && formula.replaceAll('""', '"').length - 2 > LONGEST_LIST;
}

export function isExtended({ path }: Validation): boolean {
  return path[0] === "extLst";
}

export function formOf(validation: Validation) {
  return isExtended(validation) ? ruleForms.extendedValidation : ruleForms.validation;
}

export function nodeOf(context: InstructionContext, sheet: number, { path }: Validation): EditedField {
  return new EditedField(context, ["worksheet", sheet, ...path]);
}

function listOf(sheet: number) {
  return ["worksheet", sheet, "dataValidations", "dataValidation"];
}
