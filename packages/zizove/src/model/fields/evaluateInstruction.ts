import type { EvaluationOptions, EvaluationOutcome, EvaluationScope } from "./EvaluationScope.ts";
import { evaluateExpression } from "./evaluateExpression.ts";
import { evaluateWithDepthLimit } from "./evaluateWithDepthLimit.ts";
import type { FieldContext, FieldValue } from "./FieldContext.ts";
import type { FieldNode, InstructionNode } from "./FieldSyntax.ts";
import { applySwitches } from "./formatting/applySwitch.ts";
import { parseInstruction } from "./parseInstruction.ts";
import { evaluateTocField } from "./toc/evaluateTocField.ts";

/** The result of a field, or the stage at which its evaluation failed, with the instruction if it could be parsed. */
export type FieldEvaluation =
  | (Extract<EvaluationOutcome, { status: "success" }> & { readonly ast: InstructionNode })
  /** The instruction itself is invalid: it can't be parsed, or divides by zero, for example. */
  | (Extract<EvaluationOutcome, { status: "error" }> & {
      readonly failureStage: "parse" | "evaluation";
      readonly ast?: InstructionNode;
    })
  /** The field keeps its last result: fields of this type aren't supported, or the page numbers aren't known yet. */
  | (Extract<EvaluationOutcome, { status: "notEvaluated" }> & {
      readonly failureStage: "evaluation";
      readonly ast: InstructionNode;
    });

export interface InstructionOptions extends EvaluationOptions {
  /** Run properties for the text of the result. */
  readonly textProps?: object;
}

/** Evaluates a field instruction, given as text or already parsed. Never throws. */
export function evaluateInstruction(
  instruction: string | InstructionNode,
  context: FieldContext,
  { textProps, ...options }: InstructionOptions = {},
): FieldEvaluation {
  let ast: InstructionNode;
  try {
    ast = typeof instruction === "string" ? parseInstruction(instruction) : instruction;
  } catch (error) {
    return { status: "error", failureStage: "parse", error, diagnostics: [] };
  }
  const outcome = evaluateWithDepthLimit(context, (root) => {
    const scope = { ...root, options };
    for (const diagnostic of ast.parseDiagnostics ?? []) scope.reportDiagnostic(diagnostic);
    return isContents(ast) ? evaluateTocField(ast, scope) : scope.inline(evaluateRoot(ast, scope), textProps);
  });
  return outcome.status === "success" ? { ...outcome, ast } : { ...outcome, failureStage: "evaluation", ast };
}

function isContents(root: InstructionNode): root is FieldNode {
  return root.kind === "Field" && root.name === "TOC";
}

function evaluateRoot(root: InstructionNode, scope: EvaluationScope): FieldValue {
  if (root.kind === "Field") return evaluateExpression(root, scope);
  if (root.kind === "FormulaNode")
    return applySwitches(root.switches, evaluateExpression(root.expression, scope), scope);
  const clause = evaluateExpression(root.condition, scope) ? root.thenClause : root.elseClause;
  return applySwitches(root.switches, clause.value, scope);
}
