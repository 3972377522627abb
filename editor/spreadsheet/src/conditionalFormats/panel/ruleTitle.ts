/*
 * Turns a form into the one-line title of its card and picks message keys by the type of the rule.
 * Types without a case of their own fall through to the message `type_…`, so a new type needs at
 * least that message.
 */
import { t } from "./messages.ts";
import { formulaText, hasTwoValues, type RuleForm } from "./RuleForm.ts";

type MessageKey = Parameters<typeof t>[0];

/**
 * The cast is needed for keys built at run time. The compiler therefore doesn't notice a missing
 * message.
 */
const titleOf = (key: string) => t(key as MessageKey);

/** Returns a short description of a rule, such as "Между 1 и 5" or "Содержит «срочно»". */
export function ruleTitle(form: RuleForm): string {
  const { type, operator, values, text, period, rank } = form;
  if (type === "cellIs") {
    // Blank values get quotes, as they would be invisible otherwise. The second value is shown
    // only if the operator uses it.
    const shown = values.slice(0, hasTwoValues(form) ? 2 : 1).map((value) => (value.trim() ? value : `«${value}»`));
    return `${titleOf(`is_${operator}`)} ${shown.join(" – ")}`;
  }
  if (isTextType(type)) return `${titleOf(`text_${type}`)} «${text}»`;
  if (type === "timePeriod") return `${titleOf("type_timePeriod")}: ${titleOf(`date_${period}`).toLowerCase()}`;
  if (type === "expression") return formulaText(form);
  if (type === "top10") return `${titleOf(rankMessageKey(form))}: ${rank}`;
  if (type === "aboveAverage") return titleOf(averageMessageKey(form));
  return type === "colorScale" ? t("color_scale") : titleOf(`type_${type}`);
}

export function isTextType(type: string): boolean {
  return /Text$|With$/.test(type);
}

/**
 * A low rank in percent gives `rank_lowShare`.
 */
export function rankMessageKey({ isLow, isPercentage }: RuleForm): `rank_${"low" | "high"}${"" | "Share"}` {
  return `rank_${isLow ? "low" : "high"}${isPercentage ? "Share" : ""}`;
}

export function averageMessageKey({ isLow }: RuleForm): `average_${"low" | "high"}` {
  return `average_${isLow ? "low" : "high"}`;
}
