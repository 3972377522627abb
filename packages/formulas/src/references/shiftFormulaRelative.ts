import { MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { mapFormulaReferences } from "./mapFormulaReferences.ts";

type Cell = readonly [row: number, column: number];

/**
 * A formula without its "=" as it reads when it is copied from one cell to another. A reference that would leave the
 * sheet becomes "#REF!". With `keepOtherSheets`, references that name a sheet stay as they are.
 */
export function shiftFormulaRelative(formula: string, from: Cell, to: Cell, keepOtherSheets = false): string {
  const rows = to[0] - from[0];
  const columns = to[1] - from[1];
  if (rows === 0 && columns === 0) return formula;
  return mapFormulaReferences(formula, (reference) => {
    if (reference.kind !== "range" || (keepOtherSheets && reference.reference !== undefined)) return reference;
    const path: [number, number, number, number] = [...reference.path];
    for (let index = 0; index < 4; index++) {
      if (path[index]! < 0 || reference.absMap[index]) continue;
      const isRow = index % 2 === 0;
      const moved = (path[index]! += isRow ? rows : columns);
      if (moved < 0 || moved >= (isRow ? MAX_ROWS : MAX_COLUMNS)) return null;
    }
    return { ...reference, path };
  });
}
