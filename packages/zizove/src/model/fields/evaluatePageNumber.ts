import { formatNumber } from "../numbering/formatNumber.ts";
import type { EvaluationScope } from "./EvaluationScope.ts";
import type { PageNumberStyle } from "./FieldContext.ts";
import type { FieldNode } from "./FieldSyntax.ts";
import { applySwitches } from "./formatting/applySwitch.ts";

const CHAPTER_SEPARATORS = new Map([
  ["colon", ":"],
  ["emDash", "—"],
  ["enDash", "–"],
  ["period", "."],
]);

/**
 * The text of a page's number, from the page's place in its section: in the format that a switch of the field asks for,
 * else in that of the section, and behind the chapter's number if there is one.
 */
export function evaluatePageNumber(
  position: number,
  style: PageNumberStyle,
  chapter: string,
  { name, switches }: Pick<FieldNode, "name" | "switches">,
  scope: EvaluationScope,
): string {
  const number = position - 1 + (style.start ?? 1);
  const value = applySwitches(switches, number, { ...scope, instruction: name });
  const page = typeof value === "number" ? formatNumber(value, style.fmt) : String(value);
  return chapter ? chapter + (CHAPTER_SEPARATORS.get(style.chapSep ?? "") ?? "-") + page : page;
}
