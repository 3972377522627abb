import { fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { CellKind, type WorksheetNode } from "@zorvy/workbook";

type Cell = readonly [row: number, col: number];

/**
 * Whoever is on a blank row at the end of a list, right below it, or where it has grown to since then, is about to add an entry. Where others'
 * entries have come there, or rows of the list have gone, he goes on below its last one. `place` is where the `cell` is since then.
 */
export function nextEntryAfter(cell: Cell, place: Cell, before: WorksheetNode, now: WorksheetNode): Cell {
  const [row, col] = cell;
  const lists = listsOf(now);
  for (const [id, [top, left, bottom, right]] of listsOf(before)) {
    const list = lists.get(id);
    if (!list || row <= top || row > Math.max(bottom + 1, list[2]) || col < left || col > right) continue;
    if (hasEntries(before, [row, left, Math.max(row, bottom), right])) continue;
    let [next] = place;
    while (next <= list[2] && hasEntries(now, [next, list[1], next, list[3]])) next++;
    if (list[2] - list[0] < bottom - top) next = Math.min(next, list[2] + 1);
    return hasEntries(now, [next, place[1], next, place[1]]) ? place : [next, place[1]];
  }
  return place;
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

function hasEntries({ sheetData }: WorksheetNode, range: Range): boolean {
  let has = false;
  sheetData.walk(range, (row, col) => {
    has = sheetData.kindAt(row, col) > CellKind.Blank || !!sheetData.formulaAt(row, col);
    return has;
  });
  return has;
}
