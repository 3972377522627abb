import { createFieldErrorReporter } from "./createFieldErrorReporter.ts";
import { evaluateInstruction, type FieldEvaluation, type InstructionOptions } from "./evaluateInstruction.ts";
import type { FieldContext } from "./FieldContext.ts";

/** Evaluates the instruction of one field, given in the pieces that the file has it in, and logs what goes wrong. */
export type FieldEvaluator = (
  instruction: readonly string[],
  overrides?: Partial<FieldContext>,
  options?: InstructionOptions,
) => FieldEvaluation;

/** The evaluator that a field keeps; what the caller knows better than the field's own context lies over it. */
export function createFieldEvaluator(field: { readonly _id: string }, context: FieldContext): FieldEvaluator {
  const report = createFieldErrorReporter(field);
  return (instruction, overrides, options) => {
    const evaluation = evaluateInstruction(instruction.join(""), { ...context, ...overrides }, options);
    report(evaluation);
    return evaluation;
  };
}
