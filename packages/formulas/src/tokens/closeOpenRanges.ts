import { addressText } from "../syntax/address.ts";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";
import { sheetPrefixText } from "../syntax/sheetPrefix.ts";

/**
 * Completes ranges that extend to the end of the sheet, so that other programs can read them: `A2:B` becomes
 * `A2:B1048576`.
 */
export function closeOpenRanges(formula: string, decimalSeparator?: "." | ","): string {
  let [closed, copied] = ["", 0];
  for (const scanner = new FormulaScanner(formula, decimalSeparator, true); scanner.next(); ) {
    const { isOpen, address, bodyStart, end, secondPrefix } = scanner;
    if (!isOpen) continue;
    closed +=
      formula.slice(copied, bodyStart) + addressText(address!, false, secondPrefix && sheetPrefixText(secondPrefix));
    copied = end;
  }
  return closed + formula.slice(copied);
}
