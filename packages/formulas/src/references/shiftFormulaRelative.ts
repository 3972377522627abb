import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { type RangeReference, withPath } from "./FormulaReference.ts";
import { mapFormulaReferences } from "./mapFormulaReferences.ts";

type Cell = readonly [row: number, column: number];

/**
 * A formula without its "=" as it reads when it is copied from one cell to another. A reference that would leave the
 * sheet becomes "#REF!". `follow` says what becomes of those that go elsewhere.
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
 * The formula of a conditional format or a validation as it reads from another cell. Here a reference that leaves the
 * sheet comes in at its other end: that is how a rule that begins in the first row names the row above.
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
  return withPath(reference, path);
}
