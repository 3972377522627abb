import { createFieldErrorReporter } from "./createFieldErrorReporter.ts";
import { evaluateInstruction, type FieldEvaluation, type InstructionOptions } from "./evaluateInstruction.ts";
import type { FieldContext } from "./FieldContext.ts";

/** Whether a result is to be shown, or to be written into the document. */
export type EvaluationMode = "render" | "apply";

export interface InstructionEvaluationEvent {
  readonly instruction: string;
  readonly evaluation: FieldEvaluation;
  readonly source: {
    readonly fieldId: string;
    readonly instrText: readonly string[];
    readonly mode: EvaluationMode;
    readonly origin: "document";
  };
}

/** Tools that inspect fields hear of every evaluation here. A listener that throws is taken out. */
export const instructionEvaluationEvents = new Set<(event: InstructionEvaluationEvent) => void>();

/** Evaluates the instruction of one field, given in the pieces that the file has it in, and logs what goes wrong. */
export type FieldEvaluator = (
  instrText: readonly string[],
  overrides: Partial<FieldContext> | undefined,
  mode: EvaluationMode,
  options?: InstructionOptions,
) => FieldEvaluation;

/** The evaluator that a field keeps; what the caller knows better than the field's own context lies over it. */
export function createFieldEvaluator(field: { readonly _id: string }, context: FieldContext): FieldEvaluator {
  const report = createFieldErrorReporter(field);
  return (instrText, overrides, mode, options) => {
    const instruction = instrText.join("");
    const evaluation = evaluateInstruction(instruction, { ...context, ...overrides }, options);
    for (const listener of instructionEvaluationEvents) {
      try {
        listener({ instruction, evaluation, source: { fieldId: field._id, instrText, mode, origin: "document" } });
      } catch {
        instructionEvaluationEvents.delete(listener);
      }
    }
    report(evaluation);
    return evaluation;
  };
}
