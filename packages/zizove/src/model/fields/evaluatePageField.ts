import type { EvaluationScope } from "./EvaluationScope.ts";
import { evaluatePageNumber } from "./evaluatePageNumber.ts";
import type { FieldValue } from "./FieldContext.ts";
import type { FieldNode } from "./FieldSyntax.ts";

/** The number of the page on which a PAGE field stands. */
export function evaluatePageField(node: FieldNode, scope: EvaluationScope): FieldValue {
  const { context } = scope;
  const style = context.getPageNumberStyle();
  const chapter = style.chapStyle === undefined ? "" : context.getChapNumbering(style.chapStyle);
  return evaluatePageNumber(context.getPageNumber(), style, chapter, node, scope);
}
