import type { Range } from "@zorvy/ranges";
import type { ReferenceAddress } from "../syntax/address.ts";
import type { SheetPrefix } from "../syntax/sheetPrefix.ts";

/** A cell or a range. For a cell, start and end are the same. */
export interface RangeReference extends SheetPrefix, ReferenceAddress {
  readonly kind: "range";
  /** Set for `B2`, but not for `B2:B2`. */
  readonly isCell?: boolean;
}

/** A defined name, or the name of a table without a specifier. */
export interface NameReference extends SheetPrefix {
  readonly kind: "name";
  readonly name: string;
}

/** A part of a table. Within the table, its name may be omitted. */
export interface TableReference extends SheetPrefix {
  readonly kind: "table";
  readonly table: string | undefined;
  /** Empty, one column, or the first and last of several. */
  readonly columns: readonly string[];
  /** Whether it only refers to the row of its formula. */
  readonly isOfOwnRow?: boolean;
}

/** `Data!#REF!`: the cells were deleted, but the reference still contains their sheet. */
export interface LostReference extends SheetPrefix {
  readonly kind: "lost";
}

/** A reference in a formula. */
export type FormulaReference = RangeReference | NameReference | TableReference | LostReference;

/**
 * Returns a copy of a reference with another range. When many formulas are changed, listing the fields takes half the
 * time of a spread.
 */
export function replaceReferenceRange(
  { workbook, reference, reference2, absMap }: RangeReference,
  path: Range,
): RangeReference {
  return { kind: "range", path, absMap, workbook, reference, reference2 };
}
