import type { Value } from "../values/Value.ts";
import { compileNode } from "./compileNode.ts";
import { describeFormula, type FormulaDescription } from "./describeFormula.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { CompiledExpression } from "./FormulaCompiler.ts";
import type { FormulaNode } from "./FormulaNode.ts";

/**
 * A formula that can be evaluated in any cell. All cells whose formulas are the same in relative form share one
 * instance.
 */
export class Formula {
  #plain: CompiledExpression | undefined;
  #array: CompiledExpression | undefined;
  #description: FormulaDescription | undefined;

  constructor(readonly node: FormulaNode) {}

  get description(): FormulaDescription {
    return (this.#description ??= describeFormula(this.node));
  }

  /**
   * In an array formula, operators and functions process whole ranges. Otherwise, they use the cell in their own row or
   * column.
   */
  evaluate(scope: EvaluationScope, isArray: boolean): Value {
    if (isArray) return (this.#array ??= compileNode(this.node, true))(scope);
    return (this.#plain ??= compileNode(this.node, false))(scope);
  }
}
