export { evaluateInstruction, type FieldEvaluation } from "./model/fields/evaluateInstruction.ts";
export {
  type BookmarkPageLookup,
  defaultFieldContext,
  type FieldContext,
  type FieldValue,
  type PageNumberStyle,
} from "./model/fields/FieldContext.ts";
export { FieldNotEvaluatedError } from "./model/fields/FieldNotEvaluatedError.ts";
export { buildPageReferenceInstruction } from "./model/fields/pageReferenceInstruction.ts";
export { parseInstruction } from "./model/fields/parseInstruction.ts";
