import { mergeRanges, type RangePath, rangeOf, toSqref } from "@zorvy/ranges";
import { groupBy, isEqual, ok } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import {
  createDataValidation,
  dataValidationFieldsFromForm,
  updateDataValidation,
  type ValidationForm,
} from "./dataValidations.ts";
import { type Validation, validationFormulaAt, validationId, validationsOf } from "./validationIndexOf.ts";

/** The values of the validation form, with cells on any sheets. An empty id creates a new validation. */
export type SavedValidation = ValidationForm extends infer Form
  ? Form extends ValidationForm
    ? Omit<Form, "ranges"> & { readonly paths: readonly RangePath[] }
    : never
  : never;

/**
 * Saves a list of allowed values. Each sheet gets its own validation. If an equal validation exists there, it is
 * extended by the cells. With `keepsValues`, the source of the list isn't changed, for example if it is a defined name.
 */
export function saveValidation(
  context: InstructionContext,
  { paths, keepsValues, ...form }: SavedValidation & { readonly keepsValues?: boolean },
) {
  const { id, sheetIndex } = form;
  const groups = groupBy(paths, ([sheet]) => sheet);
  if (id) groups.set(sheetIndex, groups.get(sheetIndex) ?? []);
  for (const [sheet, group] of groups) {
    if (context.worksheet(sheet).sheetProtection?.sheet) return refuse("locked-cells");
    const own = { ...form, id: sheet === sheetIndex ? id : "", sheetIndex: sheet, ranges: group.map(rangeOf) };
    const { fields, newId } = dataValidationFieldsFromForm(context.model, own);
    const { value, ...others } = fields;
    const written = own.id
      ? updateDataValidation(context, keepsValues ? others : fields)
      : createDataValidation(context, fields);
    if (!written.ok) return written;
    joinWithEqualValidation(context, sheet, newId);
  }
  return ok();
}

function joinWithEqualValidation(context: InstructionContext, sheet: number, id: string): void {
  const all = validationsOf(context.worksheet(sheet));
  const own = all.find(({ node }) => validationId(sheet, node.sqref) === id);
  const twin = own && all.find((other) => other !== own && isEqual(comparableFields(other), comparableFields(own)));
  if (!twin) return;
  updateDataValidation(context, {
    id: validationId(sheet, twin.node.sqref),
    sheetIndex: sheet,
    seqRef: toSqref(mergeRanges([...twin.ranges, ...own.ranges])),
  });
}

/** All fields of a validation except its cells. */
function comparableFields(validation: Validation) {
  const { sqref, formula1, formula2, ...rest } = validation.node;
  const read = (formula = "") => validation.ranges.length > 0 && validationFormulaAt(validation, formula, [0, 0, 0]);
  return { ...rest, formula1: read(formula1?.v_), formula2: read(formula2?.v_) };
}
