import { declarationOf } from "../functions/functionCatalogue.ts";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";
import { specifierColumns } from "../syntax/tableSpecifier.ts";
import type { FormulaReference } from "./FormulaReference.ts";

/** A reference with its position in the formula. */
export type PlacedReference = FormulaReference & {
  readonly start: number;
  /** The start of its address or name, after "@" and the sheet. */
  readonly bodyStart: number;
  readonly end: number;
};

/**
 * Returns the references of a formula without its "=", in order. With `isTyped`, forms that only users type are
 * recognised, too.
 */
export function extractFormulaPaths(formula: string, isTyped = false): PlacedReference[] {
  const references: PlacedReference[] = [];
  for (const scanner = new FormulaScanner(formula, ".", isTyped); scanner.next(); ) {
    const { type, start, bodyStart, end, prefix, address } = scanner;
    const workbook = prefix?.workbook;
    const reference = prefix?.reference;
    const reference2 = prefix?.reference2 ?? scanner.secondPrefix?.reference;
    if (type === "cell" || type === "range") {
      const { path, absMap } = address!;
      const isCell = type === "cell";
      references.push({ kind: "range", isCell, path, absMap, workbook, reference, reference2, start, bodyStart, end });
    } else if (type === "function") {
      // The name of an unknown function may be a defined name.
      const name = formula.slice(bodyStart, end);
      if (!prefix && declarationOf(name)) continue;
      references.push({ kind: "name", name, workbook, reference, reference2, start, bodyStart, end });
    } else if (type === "named-range" || type === "table-range" || (type === "error" && prefix)) {
      const place = { workbook, reference, reference2, start, bodyStart, end };
      const body = formula.slice(bodyStart, end);
      if (type === "error") references.push({ kind: "lost", ...place });
      else if (type === "named-range") references.push({ kind: "name", name: body, ...place });
      else {
        const bracket = body.indexOf("[");
        const table = body.slice(0, bracket) || undefined;
        const isOfOwnRow = /\[#This Row\]/i.test(body);
        references.push({ kind: "table", table, columns: specifierColumns(body.slice(bracket)), isOfOwnRow, ...place });
      }
    }
  }
  return references;
}
