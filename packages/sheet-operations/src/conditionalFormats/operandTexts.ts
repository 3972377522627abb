import { localBooleanName, normalizeFormula, separatorsOf, translateFormula } from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { numberText } from "../typing/getCellEditText.ts";
import { readTypedText } from "../typing/readTypedText.ts";
import { typedTextOptions } from "../typing/typedTextOptions.ts";

/** The workbook, and the page of the user who types. */
type Place = Pick<InstructionContext, "model" | "host">;

/**
 * What a rule compares cells with, as the user types it: 1.5 as "1,5", `"да"` as "да", B2 as "=B2". A number is written
 * as one of a cell, which may have percentages or dates.
 */
export function operandText(place: Place, formula: string, cell?: CellPath): string {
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
  return readOperand(place, text) === formula ? text : `'${text}`;
}

/** The formula for a text that was typed. Nothing for one that begins a formula and makes none. */
export function readOperand(place: Place, text: string): string | undefined {
  const { value } = readTypedText(text, "General", typedTextOptions(place));
  if (typeof value === "string") return value && `"${value.replaceAll('"', '""')}"`;
  if (typeof value !== "object") return `${value}`.toUpperCase();
  if ("error" in value) return value.error;
  if (!("formula" in value)) return undefined;
  const stored = normalizeFormula(value.formula);
  return stored.valid && !stored.isMiscounted ? stored.value.slice(1) : undefined;
}
