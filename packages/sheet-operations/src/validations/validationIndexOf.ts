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

/** A validation, wherever the file has it. */
export interface Validation {
  /** In the ordinary form, also for one that lies in an extension. */
  readonly node: ValidationNode;
  readonly ranges: readonly Range[];
  /** From its worksheet. */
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

/** The validations of a sheet: the ordinary ones, then those of its extensions. */
export function validationsOf({ dataValidations, extLst }: WorksheetNode): readonly Validation[] {
  return indexValidations(dataValidations.dataValidation)(extLst.ext).all;
}

/** The validations of a sheet by the cells that they cover. Where a file gives a cell several, the first counts. */
export function validationIndexOf({ dataValidations, extLst }: WorksheetNode): RangeIndex<Validation> {
  return indexValidations(dataValidations.dataValidation)(extLst.ext).index;
}

export function validationAt({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): Validation | undefined {
  return validationIndexOf(worksheet[sheet]!).search([row, col, row, col])[0];
}

/** A formula of a validation as it reads from one of its cells. */
export function validationFormulaAt({ ranges }: Validation, formula: string, [, row, col]: CellPath): string {
  const [top, left] = boundingRange(ranges)!;
  return shiftRuleFormula(formula, [top, left], [row, col]);
}

/** By what a validation is known: its sheet and the texts of its ranges. */
export function validationId(sheet: number, seqRef: readonly string[] = []): string {
  return `${sheet}-${seqRef.join(" ")}`;
}
