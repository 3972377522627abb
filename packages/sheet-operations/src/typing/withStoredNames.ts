import { FormulaScanner, isSameName, quoteSheetName } from "@zorvy/formulas";
import { isSameText } from "@zorvy/i18n";
import type { SpreadsheetModel } from "@zorvy/workbook";

/**
 * Replaces the names of sheets and defined names in a formula by their spelling in the workbook, where upper and lower
 * case match only in the user's language: in Turkish, `=indirim!A1` means the sheet "İndirim". In other languages and
 * programs the formula wouldn't find the sheet.
 */
export function withStoredNames({ workbook }: SpreadsheetModel, formula: string): string {
  let own = "";
  let copied = 0;
  const replace = (start: number, end: number, text: string) => {
    own += formula.slice(copied, start) + text;
    copied = end;
  };
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    const { type, start, bodyStart, end, prefix } = scanner;
    const { reference, reference2, workbook: file } = prefix ?? {};
    const sheet = reference && !reference2 && !file && storedNameOf(workbook.sheets.sheet, reference);
    if (sheet) replace(start, bodyStart, `${formula[start] === "@" ? "@" : ""}${quoteSheetName(sheet)}!`);
    const name =
      type === "named-range" && storedNameOf(workbook.definedNames.definedName, formula.slice(bodyStart, end));
    if (name) replace(bodyStart, end, name);
  }
  return own + formula.slice(copied);
}

/**
 * Returns the spelling of a name in the workbook, or `undefined` if the name is unknown or is found in all languages.
 */
function storedNameOf(known: readonly { readonly name?: string | undefined }[], typed: string): string | undefined {
  if (known.some(({ name }) => isSameName(name, typed))) return undefined;
  return known.find(({ name = "" }) => isSameText(name, typed))?.name;
}
