import { absoluteReferenceText } from "@zorvy/formulas";
import {
  fromSqref,
  limitRangeToGrid,
  mergeRanges,
  type Range,
  type RangePath,
  rangeOf,
  subtractRanges,
  toSqref,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { ruleFields } from "../following/adjustRule.ts";
import { EditedField } from "../following/EditedField.ts";
import { removeRulesFromRanges, setRuleRanges } from "../following/ruleRanges.ts";
import type { ListView } from "./listViewOf.ts";
import {
  type Validation,
  type ValidationNode,
  validationId,
  validationIndexOf,
  validationsOf,
} from "./validationIndexOf.ts";

/** Other programs report a file as damaged if a list of values is longer. The quotes around it don't count. */
const MAX_LIST_LENGTH = 255;

export interface ValidationFields {
  readonly type: string;
  readonly sheetIndex: number;
  readonly seqRef: readonly string[];
  /** The first formula, as written for the top left cell of the ranges. */
  readonly value: string;
  /** The second formula. An empty text removes it. */
  readonly addonValue?: string;
  readonly viewType?: ListView;
  /** The colours of the list items. */
  readonly colors?: ReadonlyMap<string, string | undefined>;
}

/** The values of the validation form: the allowed values, or the cells that contain them. */
export type ValidationForm = Pick<ValidationFields, "sheetIndex" | "viewType" | "colors"> & {
  readonly id: string;
  readonly ranges: readonly Range[];
} & (
    | { readonly type: "list"; readonly value: readonly string[] }
    | { readonly type: "list-range"; readonly value?: RangePath }
  );

type Written = Result<undefined, "list-too-long">;

/** Adds a validation. Its cells are removed from all other validations, because a cell can have only one. */
export function createDataValidation(context: InstructionContext, fields: ValidationFields): Written {
  if (isListTooLong(fields.value)) return refuse("list-too-long");
  removeDataValidations(context, fields.sheetIndex, fromSqref(fields.seqRef));
  // Without `showErrorMessage`, other programs accept any value, and without `allowBlank` they refuse to empty the
  // cell.
  const node = { allowBlank: true, showErrorMessage: true, viewType: "arrow", ...toFields(fields) };
  context.append(listOf(fields.sheetIndex), node);
  return ok();
}

/**
 * Changes the given fields of a validation. A validation in an extension becomes an ordinary one, because extensions
 * can't store all fields.
 */
export function updateDataValidation(
  context: InstructionContext,
  changes: Partial<ValidationFields> & { readonly id: string; readonly sheetIndex: number },
): Written {
  const { id, sheetIndex: sheet, seqRef, ...others } = changes;
  if (isListTooLong(changes.value)) return refuse("list-too-long");
  const all = validationsOf(context.worksheet(sheet));
  const old = all.find(({ node }) => validationId(sheet, node.sqref) === id);
  if (!old) return ok();

  const edited = isExtensionValidation(old)
    ? moveOutOfExtensions(context, sheet, [old])[0]!
    : validationNodeOf(context, sheet, old);
  const ranges = seqRef ? fromSqref(seqRef) : old.ranges;
  if (!ranges.length) {
    edited.remove();
    return ok();
  }
  setRuleRanges(edited, ruleFields.validation, ranges);
  for (const [name, value] of Object.entries(toFields(others))) edited.at(name).set(value);
  if (seqRef) removeFromOthers(context, edited, ranges);
  return ok();
}

/** Converts validations in the extensions of a sheet to ordinary ones, and returns these. */
export function moveOutOfExtensions(
  context: InstructionContext,
  sheet: number,
  validations: readonly Validation[],
): EditedField[] {
  // Removes the last one first, so that the indexes of the others stay valid.
  for (const validation of validations.toReversed()) validationNodeOf(context, sheet, validation).remove();
  const list = listOf(sheet);
  return validations.map(({ node }) => new EditedField(context, [...list, context.append(list, node)]));
}

/** Removes the validations from cells. A validation without any cells left is deleted. */
export function removeDataValidations(context: InstructionContext, sheet: number, ranges: readonly Range[]): void {
  const index = validationIndexOf(context.worksheet(sheet));
  if (!ranges.some((range) => index.intersects(range))) return;
  removeRulesFromRanges(
    new EditedField(context, ["worksheet", sheet]),
    [ruleFields.validation, ruleFields.extendedValidation],
    ranges,
  );
}

/**
 * Applies the validation of the cell whose value is kept to all cells of a merged range. If that cell has none, the
 * others lose theirs.
 */
export function mergeDataValidations(context: InstructionContext, mergePath: RangePath, root?: Range): void {
  const [sheet] = mergePath;
  const range = rangeOf(mergePath);
  const [row, col] = root ?? limitRangeToGrid(range);
  const index = validationIndexOf(context.worksheet(sheet));
  const [kept] = index.search([row, col, row, col]);
  for (const validation of index.search(range).reverse()) {
    const ranges =
      validation === kept ? mergeRanges([...kept.ranges, range]) : subtractRanges(validation.ranges, [range]);
    setRuleRanges(validationNodeOf(context, sheet, validation), validationFormOf(validation), ranges);
  }
}

/** Converts the values of the form to the fields of a validation, and returns the id that the validation will have. */
export function dataValidationFieldsFromForm({ workbook }: SpreadsheetModel, form: ValidationForm) {
  const { id, sheetIndex, viewType = "arrow", colors = new Map() } = form;
  const seqRef = toSqref(mergeRanges(form.ranges));
  const value =
    form.type === "list"
      ? `"${form.value.join(",").replaceAll('"', '""')}"`
      : form.value && absoluteReferenceText(workbook.sheets.sheet[form.value[0]]!.name!, rangeOf(form.value));
  const fields = { id, type: "list", sheetIndex, seqRef, value: value ?? "", viewType, colors };
  return { fields, newId: validationId(sheetIndex, seqRef) };
}

function removeFromOthers(
  context: InstructionContext,
  own: EditedField<ValidationNode>,
  ranges: readonly Range[],
): void {
  const others = validationsOf(context.worksheet(own.sheet)).filter(
    ({ node, ranges }) => node !== own.value && ranges.length,
  );
  for (const other of others.reverse())
    setRuleRanges(
      validationNodeOf(context, own.sheet, other),
      validationFormOf(other),
      subtractRanges(other.ranges, ranges),
    );
}

/** Converts the given fields to those of the validation node. */
function toFields({ type, seqRef, value, addonValue, viewType, colors }: Partial<ValidationFields>) {
  return {
    ...(type && { type }),
    ...(seqRef && { sqref: toSqref(fromSqref(seqRef)) }),
    ...(value !== undefined && { formula1: { v_: value } }),
    ...(addonValue !== undefined && { formula2: addonValue ? { v_: addonValue } : undefined }),
    // Despite its name, this attribute hides the arrow of the drop-down list.
    ...(viewType && { viewType, showDropDown: viewType === "text" || undefined }),
    ...(colors && { colors: [...colors].map(([key, color = ""]) => ({ key, color })) }),
  };
}

export function isListTooLong(formula = ""): boolean {
  return /^"([^"]|"")*"$/.test(formula) && formula.replaceAll('""', '"').length - 2 > MAX_LIST_LENGTH;
}

export function isExtensionValidation({ path }: Validation): boolean {
  return path[0] === "extLst";
}

export function validationFormOf(validation: Validation) {
  return isExtensionValidation(validation) ? ruleFields.extendedValidation : ruleFields.validation;
}

export function validationNodeOf(context: InstructionContext, sheet: number, { path }: Validation): EditedField {
  return new EditedField(context, ["worksheet", sheet, ...path]);
}

function listOf(sheet: number) {
  return ["worksheet", sheet, "dataValidations", "dataValidation"];
}
