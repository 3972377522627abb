import type { Grid, Scalar, Value } from "../values/Value.ts";
import type { FormulaNode } from "./FormulaNode.ts";
import type { Scope } from "./Scope.ts";

export type Expression = (scope: Scope) => Value;

/** What an operator takes: a plain value, or an array through which it goes item by item. */
export type Operand = (scope: Scope) => Scalar | Grid;

/** Makes functions of the parts of a formula. An argument that is left empty gives null. */
export interface Compiler {
  /** Whether operators go through whole ranges, as they do in an array formula. */
  readonly isArray: boolean;
  expression(node: FormulaNode | undefined): Expression;
  operand(node: FormulaNode | undefined): Operand;
  /** Compiles a part in which operators go through whole ranges anyway. */
  readonly forArrays: Compiler;
}
