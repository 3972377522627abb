import { createFieldErrorReporter } from "./createFieldErrorReporter.ts";
import { evaluateInstruction, type FieldEvaluation, type InstructionOptions } from "./evaluateInstruction.ts";
import type { FieldContext } from "./FieldContext.ts";

/** Whether a result is calculated for display, or to update the document. */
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

/** Listeners for debugging tools, called after every evaluation. A listener that throws is removed. */
export const instructionEvaluationEvents = new Set<(event: InstructionEvaluationEvent) => void>();

/**
 * Evaluates the instruction of a field, given in parts as in the file, and logs errors. `overrides` replaces members of
 * the context.
 */
export type FieldEvaluator = (
  instrText: readonly string[],
  overrides: Partial<FieldContext> | undefined,
  mode: EvaluationMode,
  options?: InstructionOptions,
) => FieldEvaluation;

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
