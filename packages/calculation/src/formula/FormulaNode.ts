import type { ArrayValue } from "../values/ArrayValue.ts";
import type { Scalar } from "../values/Value.ts";

export type BinaryOperator = "+" | "-" | "*" | "/" | "^" | "&" | "=" | "<>" | "<" | "<=" | ">" | ">=";

/**
 * Cells as a formula names them, seen from the formula's own cell. A number is a distance where its line is relative,
 * and a place on the sheet elsewhere.
 */
export interface CellsNode {
  readonly type: "cells";
  /** Nothing for the formula's own sheet. */
  readonly sheet: string | undefined;
  /** The last sheet of `Jan:Mar!A1`. */
  readonly lastSheet: string | undefined;
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
  readonly isTopRelative: boolean;
  readonly isLeftRelative: boolean;
  readonly isBottomRelative: boolean;
  readonly isRightRelative: boolean;
  readonly isCell: boolean;
}

export interface TableNode {
  readonly type: "table";
  /** Inside a table its name may be left out. */
  readonly table: string | undefined;
  /** With its brackets: `[[#All],[Q1]]`. */
  readonly specifier: string;
}

export interface NameNode {
  readonly type: "name";
  readonly sheet: string | undefined;
  readonly name: string;
}

/** Something in another file. */
export interface ExternalNode {
  readonly type: "external";
  /** The file as formulas have it, "[1]", with the cells there if it is that. */
  readonly file?: string;
  readonly cells?: CellsNode;
}

export interface CallNode {
  readonly type: "call";
  /** In upper case and without the prefix of files. */
  readonly name: string;
  /** Nothing for one that is left empty between its commas. */
  readonly values: readonly (FormulaNode | undefined)[];
}

/** A formula as a tree. */
export type FormulaNode =
  | { readonly type: "value"; readonly value: Scalar | ArrayValue }
  | CellsNode
  | TableNode
  | NameNode
  | ExternalNode
  | CallNode
  /** `LAMBDA(x,x+1)(2)` */
  | { readonly type: "invocation"; readonly callee: FormulaNode; readonly values: readonly (FormulaNode | undefined)[] }
  | { readonly type: "negation" | "percent" | "plus"; readonly of: FormulaNode }
  | {
      readonly type: "binary";
      readonly operator: BinaryOperator;
      readonly left: FormulaNode;
      readonly right: FormulaNode;
    }
  /** `A1:INDEX(…)`, `A1:B5 B2:C9` and `A1,B2`. */
  | { readonly type: "span" | "intersection" | "union"; readonly left: FormulaNode; readonly right: FormulaNode };
