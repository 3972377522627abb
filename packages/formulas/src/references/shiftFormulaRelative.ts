import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { type RangeReference, replaceReferenceRange } from "./FormulaReference.ts";
import { mapFormulaReferences } from "./mapFormulaReferences.ts";

type Cell = readonly [row: number, column: number];

/**
 * Adjusts a formula without its "=" as if it were copied from one cell to another. A reference that would leave the
 * sheet becomes "#REF!". `follow` can return another result for a reference.
 */
export function shiftFormulaRelative(
  formula: string,
  from: Cell,
  to: Cell,
  follow?: (reference: RangeReference) => RangeReference | undefined,
): string {
  if (from[0] === to[0] && from[1] === to[1]) return formula;
  return mapFormulaReferences(formula, (reference) => {
    if (reference.kind !== "range") return reference;
    return follow?.(reference) ?? shifted(reference, from, to, false);
  });
}

/**
 * Adjusts the formula of a conditional format or a validation for another cell. References that would leave the sheet
 * continue at its opposite edge. This is how a rule that begins in the first row can refer to the row above.
 */
export function shiftRuleFormula(formula: string, from: Cell, to: Cell): string {
  if (from[0] === to[0] && from[1] === to[1]) return formula;
  return mapFormulaReferences(formula, (reference) =>
    reference.kind === "range" ? shifted(reference, from, to, true) : reference,
  );
}

function shifted(reference: RangeReference, from: Cell, to: Cell, wraps: boolean): RangeReference | null {
  const path: [number, number, number, number] = [...reference.path];
  for (let index = 0; index < 4; index++) {
    if (path[index]! < 0 || reference.absMap[index]) continue;
    const axis = index % 2;
    const lines = axis ? MAX_COLUMNS : MAX_ROWS;
    const moved = path[index]! + to[axis]! - from[axis]!;
    if (!wraps && (moved < 0 || moved >= lines)) return null;
    path[index] = (moved + lines) % lines;
  }
  return replaceReferenceRange(reference, path);
}
