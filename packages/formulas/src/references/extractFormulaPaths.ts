import { declarationOf } from "../functions/functionCatalogue.ts";
import { FormulaScanner } from "../syntax/FormulaScanner.ts";
import { specifierColumns } from "../syntax/tableSpecifier.ts";
import type { FormulaReference } from "./FormulaReference.ts";

/** A reference with its place in the formula. */
export type PlacedReference = FormulaReference & {
  readonly start: number;
  /** Where its address or name begins, behind "@" and the sheet. */
  readonly bodyStart: number;
  readonly end: number;
};

/** The references of a formula without its "=", in their order. With `isTyped`, also what only users write. */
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
      // A name may stand for a function of the user's.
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
