import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { FormulaNode } from "./FormulaNode.ts";

export type Expression = (scope: EvaluationScope) => Value;

/** Returns the value of an operand: a plain value, or an array that the operator processes item by item. */
export type Operand = (scope: EvaluationScope) => Scalar | ValueGrid;

/** Compiles parts of a formula to functions. An empty argument returns `null`. */
export interface Compiler {
  /** Whether operators process whole ranges, as in an array formula. */
  readonly isArray: boolean;
  expression(node: FormulaNode | undefined): Expression;
  operand(node: FormulaNode | undefined): Operand;
  /** Compiles parts in which operators always process whole ranges. */
  readonly forArrays: Compiler;
}
