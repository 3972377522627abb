import { fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { CellKind, type WorksheetNode } from "@zorvy/workbook";

type Cell = readonly [row: number, col: number];

/**
 * Whoever is on a blank cell right below a list means its next row, wherever the list ends once others have added rows or taken them back.
 * Returns nothing for all other cells.
 */
export function nextEntryAfter([row, col]: Cell, before: WorksheetNode, now: WorksheetNode): Cell | undefined {
  const lists = listsOf(now);
  for (const [id, [top, left, bottom, right]] of listsOf(before)) {
    const list = lists.get(id);
    if (!list || row !== bottom + 1 || col < left || col > right || list[2] - list[0] === bottom - top) continue;
    const next = [list[2] + 1, col] as const;
    return isBlank(before, row, col) && isBlank(now, ...next) ? next : undefined;
  }
  return undefined;
}

/** The tables of a sheet by their ids, and what its own filter covers. */
function listsOf({ tableParts, autoFilter }: WorksheetNode): ReadonlyMap<number | undefined, Range> {
  const lists = [{ id: undefined, ref: autoFilter.ref }, ...tableParts.tablePart.flatMap(({ table }) => table ?? [])];
  return new Map(
    lists.flatMap(({ id, ref }) => {
      const range = fromA1Text(ref ?? "");
      return range ? [[id, limitRangeToGrid(range)] as const] : [];
    }),
  );
}

function isBlank({ sheetData }: WorksheetNode, row: number, col: number): boolean {
  return sheetData.kindAt(row, col) <= CellKind.Blank && !sheetData.formulaAt(row, col);
}
