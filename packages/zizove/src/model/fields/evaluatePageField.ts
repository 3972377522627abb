import type { EvaluationScope } from "./EvaluationScope.ts";
import type { FieldValue } from "./FieldContext.ts";
import type { FieldNode } from "./FieldSyntax.ts";
import { formatPageNumber } from "./formatPageNumber.ts";
import { applySwitches } from "./formatting/applySwitch.ts";

/** The number of the page on which a PAGE field stands: as a switch of the field asks for it, else as the section does. */
export function evaluatePageField({ name, switches }: FieldNode, scope: EvaluationScope): FieldValue {
  const { context } = scope;
  const style = context.getPageNumberStyle();
  const chapter = style.chapStyle === undefined ? "" : context.getChapNumbering(style.chapStyle);
  const value = applySwitches(switches, context.getPageNumber(), { ...scope, instruction: name });
  return formatPageNumber(typeof value === "number" ? value : String(value), style, chapter);
}
