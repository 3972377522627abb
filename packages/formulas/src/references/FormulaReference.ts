import type { Range } from "@zorvy/ranges";
import type { Address } from "../syntax/address.ts";
import type { SheetPrefix } from "../syntax/sheetPrefix.ts";

/** A cell or a range. A cell's path and markers have the same start and end. */
export interface RangeReference extends SheetPrefix, Address {
  readonly kind: "range";
  /** Set for `B2`, and not for `B2:B2`. */
  readonly isCell?: boolean;
}

/** A defined name, or the name of a table alone. */
export interface NameReference extends SheetPrefix {
  readonly kind: "name";
  readonly name: string;
}

/** A part of a table. Inside the table, its name may be left out. */
export interface TableReference extends SheetPrefix {
  readonly kind: "table";
  readonly table: string | undefined;
  /** None, one, or the first and the last of several. */
  readonly columns: readonly string[];
  /** It names only what is in the row of its formula. */
  readonly isOfOwnRow?: boolean;
}

/** `Data!#REF!`: its cells are gone, but it still names their sheet. */
export interface LostReference extends SheetPrefix {
  readonly kind: "lost";
}

/** Something that a formula reads from a workbook. */
export type FormulaReference = RangeReference | NameReference | TableReference | LostReference;

/** A reference to other cells of the same sheet. Where many formulas change, this takes half the time of a spread. */
export function withPath({ workbook, reference, reference2, absMap }: RangeReference, path: Range): RangeReference {
  return { kind: "range", path, absMap, workbook, reference, reference2 };
}
