/*
 * Walks two workbook models side by side and collects an instruction for each difference it finds.
 * Plain objects and lists of equal length are entered property by property, with the path growing
 * along the way, while cell stores leave this recursion and are compared by column and then by
 * row. The instructions carry the values of the second model and are marked as side effects.
 */
import {
  type AttributeChanges,
  type EditInstruction,
  expandSharedFormulas,
  indexedListAt,
  SheetOp,
} from "@zorvy/instructions";
import { MAX_ROWS, type Range } from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import { type CellNode, CellStore, type ModelPath, type SpreadsheetModel } from "@zorvy/workbook";

/** Returns the instructions that turn one workbook into another with the same sheets, strings and formats. */
export function findDifferences(from: SpreadsheetModel, to: SpreadsheetModel): EditInstruction[] {
  return between(from, to, []);
}

function between(from: object, to: object, path: ModelPath): EditInstruction[] {
  const [old, next] = [from, to] as Record<string, unknown>[];
  return keysOf(old!, next!).flatMap((prop): EditInstruction[] => {
    const [had, v] = [old![prop], next![prop]];
    const place = [...path, prop];
    // Identical references end the descent early, so parts that both models share cost nothing.
    // Lists that indexedListAt recognises are passed over, which is why both workbooks must
    // already agree on them.
    if (had === v || indexedListAt([...place, 0])) return [];
    if (had instanceof CellStore && v instanceof CellStore) return betweenCells(had, v, Number(path[1]));
    if (isEqual(had, v)) return [];
    // A list that has grown from 3 to 4 items is replaced whole, since its items can't be paired
    // by index.
    const isSameList = Array.isArray(had) && Array.isArray(v) && had.length === v.length;
    if (isSameList || (isPlainObject(had) && isPlainObject(v))) return between(had as object, v as object, place);
    return [{ t: SheetOp.UpdateElement, path, prop, ...(v !== undefined && { v }), sideEffect: true }];
  });
}

function betweenCells(from: CellStore, to: CellStore, sheet: number): EditInstruction[] {
  if (from.equals(to)) return [];
  const both = [expandSharedFormulas(from), expandSharedFormulas(to)] as const;
  const [old, next] = both;
  const changed = new CellStore();
  // Both stores are walked, so a cell found in only one still gets here. One that is gone is
  // recorded as an empty cell, or the sparse update wouldn't mention it.
  const compare = (row: number, col: number) => {
    const cell = next.cell(row, col);
    if (!isEqual(withoutResult(old.cell(row, col)), withoutResult(cell))) changed.setCell(row, col, cell ?? {});
  };
  // Two empty stores give -1, and the loop doesn't run.
  const lastColumn = Math.max(...both.map(({ usedArea }) => usedArea?.[3] ?? -1));
  for (let col = 0; col <= lastColumn; col++) {
    const column: Range = [0, col, MAX_ROWS - 1, col];
    // Most columns are unchanged, so their cells needn't be compared.
    if (!old.slice(column).equals(next.slice(column))) for (const cells of both) cells.walk(column, compare);
  }
  const area = changed.usedArea;
  const cells: EditInstruction[] = area
    ? [{ t: SheetOp.UpdateCells, path: [sheet, ...area], rows: changed, sparse: true, sideEffect: true }]
    : [];
  return [...cells, ...betweenRows(old, next, sheet)];
}

function betweenRows(from: CellStore, to: CellStore, sheet: number): EditInstruction[] {
  const rows = new Set<number>();
  for (const cells of [from, to]) cells.walkRows(0, -1, (row) => void rows.add(row));
  return [...rows].flatMap((row): EditInstruction[] => {
    const [had, has] = [from, to].map((cells): Record<string, any> => cells.rowProperties(row) ?? {});
    // A lost attribute is written as null: from hidden 1, ht 20 to ht 25 gives hidden null and ht
    // 25.
    const props: AttributeChanges = keysOf(had!, has!).flatMap((name) =>
      isEqual(had![name], has![name]) ? [] : [[name, has![name] ?? null]],
    );
    return props.length ? [{ t: SheetOp.UpdateRows, path: [sheet, row, -1, row, -1], props, sideEffect: true }] : [];
  });
}

/** Results are recalculated from the formulas. */
function withoutResult(cell: CellNode | undefined): CellNode | undefined {
  // A cell with a spillRoot counts as absent, and one with a formula is compared by f and s alone.
  return cell?.spillRoot ? undefined : cell?.f ? { f: cell.f, s: cell.s } : cell;
}

function keysOf(one: object, other: object): string[] {
  return [...new Set([...Object.keys(one), ...Object.keys(other)])];
}
