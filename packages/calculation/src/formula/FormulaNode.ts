import type { ArrayValue } from "../values/ArrayValue.ts";
import type { Scalar } from "../values/Value.ts";

export type BinaryOperator = "+" | "-" | "*" | "/" | "^" | "&" | "=" | "<>" | "<" | "<=" | ">" | ">=";

/**
 * Cells that a formula refers to. A number is a distance from the formula's cell if its row or column is relative, and
 * otherwise a position on the sheet.
 */
export interface CellsNode {
  readonly type: "cells";
  /** `undefined` for the formula's own sheet. */
  readonly sheet: string | undefined;
  /** The last sheet of a reference like `Jan:Mar!A1`. */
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
  /** `undefined` for the table that contains the formula. */
  readonly table: string | undefined;
  /** Including its brackets: `[[#All],[Q1]]`. */
  readonly specifier: string;
}

export interface NameNode {
  readonly type: "name";
  readonly sheet: string | undefined;
  readonly name: string;
}

/** A reference to another file. */
export interface ExternalNode {
  readonly type: "external";
  /** The file as written in formulas, "[1]", and its cells. `undefined` if it isn't a reference to cells. */
  readonly file?: string;
  readonly cells?: CellsNode;
}

export interface CallNode {
  readonly type: "call";
  /** In uppercase, and without the prefix that files use. */
  readonly name: string;
  /** `undefined` for an empty argument. */
  readonly values: readonly (FormulaNode | undefined)[];
}

/** The syntax tree of a formula. */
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
  /** References combined by an operator, in the order of the types: `A1:INDEX(…)`, `A1:B5 B2:C9` and `A1,B2`. */
  | { readonly type: "span" | "intersection" | "union"; readonly left: FormulaNode; readonly right: FormulaNode };
