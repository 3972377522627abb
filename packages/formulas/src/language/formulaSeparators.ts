import { separatorsOf } from "../formats/formatLocales.ts";

/** The separators in formulas, which depend on the decimal separator of a language. */
export interface FormulaSeparators {
  readonly decimal: "." | ",";
  readonly argument: "," | ";";
  readonly arrayColumn: "," | ";";
  readonly arrayRow: ";" | ":";
}

/** Used in files. */
const WITH_POINT: FormulaSeparators = { decimal: ".", argument: ",", arrayColumn: ",", arrayRow: ";" };
const WITH_COMMA: FormulaSeparators = { decimal: ",", argument: ";", arrayColumn: ";", arrayRow: ":" };

export function formulaSeparatorsOf(locale: string): FormulaSeparators {
  return separatorsOf(locale).decimal === "," ? WITH_COMMA : WITH_POINT;
}
