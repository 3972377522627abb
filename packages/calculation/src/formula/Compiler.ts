import type { Grid, Scalar, Value } from "../values/Value.ts";
import type { FormulaNode } from "./FormulaNode.ts";
import type { Scope } from "./Scope.ts";

export type Expression = (scope: Scope) => Value;

/** What an operator takes: a plain value, or an array through which it goes item by item. */
export type Operand = (scope: Scope) => Scalar | Grid;

/**
 * What operators and functions take of a range where they need one value: the "cell" in the formula's own line, or all of it.
 * That is so in an array formula, "range", and in some functions' arguments anyway, "argument".
 */
export type Reach = "cell" | "range" | "argument";

/** Makes functions of the parts of a formula. An argument that is left empty gives null. */
export interface Compiler {
  readonly reach: Reach;
  expression(node: FormulaNode | undefined): Expression;
  operand(node: FormulaNode | undefined): Operand;
  /** The same for a part in which operators go through whole ranges anyway. */
  readonly forArrays: Compiler;
}
