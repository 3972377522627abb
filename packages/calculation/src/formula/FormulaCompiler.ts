import type { Scalar, Value, ValueGrid } from "../values/Value.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { FormulaNode } from "./FormulaNode.ts";

export type CompiledExpression = (scope: EvaluationScope) => Value;

/** Returns the value of an operand: a plain value, or an array that the operator processes item by item. */
export type CompiledOperand = (scope: EvaluationScope) => Scalar | ValueGrid;

/** Compiles parts of a formula to functions. An empty argument returns `null`. */
export interface FormulaCompiler {
  /** Whether operators process whole ranges, as in an array formula. */
  readonly isArray: boolean;
  expression(node: FormulaNode | undefined): CompiledExpression;
  operand(node: FormulaNode | undefined): CompiledOperand;
  /** Compiles parts in which operators always process whole ranges. */
  readonly forArrays: FormulaCompiler;
}
