import { localBooleanName, normalizeFormula, separatorsOf, translateFormula } from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { numberText } from "../typing/getCellEditText.ts";
import { readTypedText } from "../typing/readTypedText.ts";
import { typedTextOptions } from "../typing/typedTextOptions.ts";

/** The workbook, and the settings of the user. */
type Place = Pick<InstructionContext, "model" | "host">;

/**
 * Returns a formula of a rule as the user types it: 1.5 as "1,5", `"да"` as "да", B2 as "=B2". Numbers have the format
 * of `cell`, which can be a percentage or a date.
 */
export function toTypedOperand(place: Place, formula: string, cell?: CellPath): string {
  const { locale } = place.host;
  if (!formula) return "";
  if (!Number.isNaN(Number(formula))) {
    return cell
      ? numberText(place.model, cell, Number(formula), locale)
      : formula.replace(".", separatorsOf(locale).decimal);
  }
  if (/^(TRUE|FALSE)$/i.test(formula)) return localBooleanName(/^T/i.test(formula), locale);
  const text = /^"((?:[^"]|"")*)"$/.exec(formula)?.[1]?.replaceAll('""', '"');
  if (text === undefined) return `=${translateFormula(formula, "en", locale)}`;
  return parseTypedOperand(place, text) === formula ? text : `'${text}`;
}

/** Returns the formula for typed text, or `undefined` if it is an invalid formula. */
export function parseTypedOperand(place: Place, text: string): string | undefined {
  const { value } = readTypedText(text, "General", typedTextOptions(place));
  if (typeof value === "string") return value && `"${value.replaceAll('"', '""')}"`;
  if (typeof value !== "object") return `${value}`.toUpperCase();
  if ("error" in value) return value.error;
  if (!("formula" in value)) return undefined;
  const stored = normalizeFormula(value.formula);
  return stored.valid && !stored.isMiscounted ? stored.value.slice(1) : undefined;
}
