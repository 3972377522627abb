import type { EvaluationOptions, EvaluationScope } from "./EvaluationScope.ts";
import { evaluateExpression } from "./evaluateExpression.ts";
import type { FieldContext, FieldValue } from "./FieldContext.ts";
import type { FieldDiagnostic } from "./FieldDiagnostic.ts";
import { FieldNotEvaluatedError, type NotEvaluatedReason } from "./FieldNotEvaluatedError.ts";
import type { FieldResultContent, InlineResult } from "./FieldResultContent.ts";
import type { FieldNode, InstructionNode } from "./FieldSyntax.ts";
import { applySwitches } from "./formatting/applySwitch.ts";
import { parseInstruction } from "./parseInstruction.ts";
import { evaluateTocField } from "./toc/evaluateTocField.ts";

export type FieldEvaluation = { readonly diagnostics: readonly FieldDiagnostic[] } & (
  | { readonly status: "success"; readonly result: FieldResultContent; readonly ast: InstructionNode }
  /** The instruction is at fault: it can't be read, or divides by zero. */
  | {
      readonly status: "error";
      readonly failureStage: "parse" | "evaluation";
      readonly error: unknown;
      readonly ast?: InstructionNode;
    }
  /** The field keeps the result it has: it is of a kind that nothing evaluates, or its pages are not known yet. */
  | {
      readonly status: "notEvaluated";
      readonly failureStage: "evaluation";
      readonly reason: NotEvaluatedReason;
      readonly error: FieldNotEvaluatedError;
      readonly ast: InstructionNode;
    }
);

export interface InstructionOptions extends EvaluationOptions {
  /** Run properties for the text of the result. */
  readonly textProps?: object;
}

/** The result of a field instruction, given as text or already parsed. Never throws. */
export function evaluateInstruction(
  instruction: string | InstructionNode,
  context: FieldContext,
  { textProps, ...options }: InstructionOptions = {},
): FieldEvaluation {
  const diagnostics: FieldDiagnostic[] = [];
  let ast: InstructionNode;
  try {
    ast = typeof instruction === "string" ? parseInstruction(instruction) : instruction;
  } catch (error) {
    return { status: "error", failureStage: "parse", error, diagnostics };
  }
  diagnostics.push(...(ast.parseDiagnostics ?? []));
  try {
    const scope = { context, options, report: (diagnostic: FieldDiagnostic) => diagnostics.push(diagnostic) };
    const result = isContents(ast) ? evaluateTocField(ast, scope) : inline(evaluateRoot(ast, scope), textProps);
    return { status: "success", result, diagnostics, ast };
  } catch (error) {
    const failure = { failureStage: "evaluation", diagnostics, ast } as const;
    return error instanceof FieldNotEvaluatedError
      ? { status: "notEvaluated", reason: error.reason, error, ...failure }
      : { status: "error", error, ...failure };
  }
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

function inline(value: FieldValue, rPr: object | undefined): InlineResult {
  const text = { nodeType: "text", value: String(value), ...(rPr && { styles: { ownStyles: { rPr } } }) } as const;
  return { contentShape: "inline", nodes: [text] };
}
