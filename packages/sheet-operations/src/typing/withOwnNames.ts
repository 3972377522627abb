import { FormulaScanner, isSameName, quoteSheetName } from "@zorvy/formulas";
import { isSameText } from "@zorvy/i18n";
import type { SpreadsheetModel } from "@zorvy/workbook";

/**
 * A formula with its sheets and names as the workbook writes them, where only the user's language knows them again:
 * `=indirim!A1` means the sheet "İndirim" in Turkish. Other languages and programs wouldn't find it.
 */
export function withOwnNames({ workbook }: SpreadsheetModel, formula: string): string {
  let own = "";
  let copied = 0;
  const replace = (start: number, end: number, text: string) => {
    own += formula.slice(copied, start) + text;
    copied = end;
  };
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    const { type, start, bodyStart, end, prefix } = scanner;
    const { reference, reference2, workbook: file } = prefix ?? {};
    const sheet = reference && !reference2 && !file && ownName(workbook.sheets.sheet, reference);
    if (sheet) replace(start, bodyStart, `${formula[start] === "@" ? "@" : ""}${quoteSheetName(sheet)}!`);
    const name = type === "named-range" && ownName(workbook.definedNames.definedName, formula.slice(bodyStart, end));
    if (name) replace(bodyStart, end, name);
  }
  return own + formula.slice(copied);
}

/** Nothing for a name that all languages find, or none. */
function ownName(known: readonly { readonly name?: string | undefined }[], typed: string): string | undefined {
  if (known.some(({ name }) => isSameName(name, typed))) return undefined;
  return known.find(({ name = "" }) => isSameText(name, typed))?.name;
}
