import { separatorsOf } from "../formats/formatLocales.ts";

/** The signs of formulas that depend on how a language writes numbers. */
export interface FormulaSeparators {
  readonly decimal: "." | ",";
  readonly argument: "," | ";";
  readonly arrayColumn: "," | ";";
  readonly arrayRow: ";" | ":";
}

/** Formulas in files have these. */
const WITH_POINT: FormulaSeparators = { decimal: ".", argument: ",", arrayColumn: ",", arrayRow: ";" };
const WITH_COMMA: FormulaSeparators = { decimal: ",", argument: ";", arrayColumn: ";", arrayRow: ":" };

export function formulaSeparatorsOf(locale: string): FormulaSeparators {
  return separatorsOf(locale).decimal === "," ? WITH_COMMA : WITH_POINT;
}
