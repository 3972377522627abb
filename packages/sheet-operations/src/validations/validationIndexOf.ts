import { shiftRuleFormula } from "@zorvy/formulas";
import { boundingRange, type CellPath, fromSqref, type Range, RangeIndex } from "@zorvy/ranges";
import {
  createFromObject,
  type ModelPath,
  memoizeByObject,
  type PartNode,
  type SpreadsheetModel,
  type WorksheetNode,
} from "@zorvy/workbook";

export type ValidationNode = PartNode<"s:CT_DataValidation">;

/** A validation of a sheet, ordinary or from an extension. */
export interface Validation {
  /** The node of an ordinary validation. Validations in extensions are converted to this form. */
  readonly node: ValidationNode;
  readonly ranges: readonly Range[];
  /** The path of the node within its worksheet. */
  readonly path: ModelPath;
}

const indexValidations = memoizeByObject((own: readonly ValidationNode[]) =>
  memoizeByObject((extensions: WorksheetNode["extLst"]["ext"]) => {
    const ordinary = own.map((node, index) => ({ node, path: ["dataValidations", "dataValidation", index] }));
    const extended = extensions.flatMap(({ dataValidations }, extension) =>
      (dataValidations?.dataValidation ?? []).map(({ sqref, formula1, formula2, uid, ...rest }, index) => ({
        node: createFromObject("s:CT_DataValidation", {
          ...rest,
          order_: undefined,
          sqref: sqref?.v_,
          formula1: formula1?.f,
          formula2: formula2?.f,
        }),
        path: ["extLst", "ext", extension, "dataValidations", "dataValidation", index],
      })),
    );
    const all = [...ordinary, ...extended].map(
      (entry): Validation => ({ ...entry, ranges: fromSqref(entry.node.sqref) }),
    );
    return { all, index: new RangeIndex(all.flatMap((entry) => entry.ranges.map((range) => [range, entry] as const))) };
  }),
);

/** The validations of a sheet: first the ordinary ones, then those in extensions. */
export function validationsOf({ dataValidations, extLst }: WorksheetNode): readonly Validation[] {
  return indexValidations(dataValidations.dataValidation)(extLst.ext).all;
}

/**
 * Finds the validations of a sheet by their cells. If a file has several validations for a cell, the first one applies.
 */
export function validationIndexOf({ dataValidations, extLst }: WorksheetNode): RangeIndex<Validation> {
  return indexValidations(dataValidations.dataValidation)(extLst.ext).index;
}

export function validationAt({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): Validation | undefined {
  return validationIndexOf(worksheet[sheet]!).search([row, col, row, col])[0];
}

/** Returns a formula of a validation as it applies to one of its cells. */
export function validationFormulaAt({ ranges }: Validation, formula: string, [, row, col]: CellPath): string {
  const [top, left] = boundingRange(ranges)!;
  return shiftRuleFormula(formula, [top, left], [row, col]);
}

/** Returns the id of a validation, which consists of its sheet and its ranges. */
export function validationId(sheet: number, seqRef: readonly string[] = []): string {
  return `${sheet}-${seqRef.join(" ")}`;
}
