/*
 * Keeps the column records of a sheet, spans from `min` to `max` counted from 1, in step with
 * changed attributes and with shifts of whole columns. Both exported functions compute a new list
 * from the old one, replace spans in it with `overlay`, and store it through `setColumns`. They
 * rely on records that are sorted and don't overlap. Each returns what undo needs: instructions in
 * one case, records for `given` in the other.
 */
import {
  type CellShift,
  MAX_COLUMNS,
  type RangePath,
  reverseShift,
  ShiftAxis,
  spanOf,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type ColumnNode, createFromObject, InvalidValueError, type WorkbookDraft } from "@zorvy/workbook";
import { assertRange } from "../instruction/copyInstructionCells.ts";
import type { EditInstruction, UpdateLines } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { changeProperties } from "./changeProperties.ts";

const FAILED = "Failed to update columns";

/**
 * Sets attributes of columns. If `min` and `max` are among them, the columns had a common record before, and are joined
 * again if they are equal.
 */
export function updateColumns(
  draft: WorkbookDraft,
  { path, props }: UpdateLines<typeof SheetOp.UpdateColumns>,
): EditInstruction[] {
  assertRange(draft.model, path, FAILED);
  const [sheet] = path;
  const known = createFromObject("s:CT_Col", Object.fromEntries(props));
  const joins = known.min !== undefined;
  // The bounds only signal a join; each piece gets its own. Other names must be known to the
  // schema, except that `null` passes for any name, as removing an absent attribute does nothing.
  const valid = props.filter(([name, value]) => !isBound(name) && (value === null || Object.hasOwn(known, name)));
  const [first, last] = spanOf(path, ShiftAxis.X);
  const old = columnsOf(draft, sheet);
  const rollback: EditInstruction[] = [];
  const pieces: ColumnNode[] = [];
  // Each pass handles one record or one gap. For A:C and a record 2-6, the pieces are 1-1 and 2-3.
  for (let min = first + 1; min <= last + 1; ) {
    const next = old.find((column) => column.max! >= min);
    const record = next && next.min! <= min ? next : undefined;
    const max = Math.min(record?.max ?? (next?.min ?? Infinity) - 1, last + 1);
    const { changed, previous } = changeProperties<ColumnNode>({ ...record, min, max }, valid);
    if (record) {
      // Undo covers the whole record, even the part outside the range, and includes its bounds.
      // That makes the pieces 2-3 and 4-6 equal again and joins them to 2-6.
      const bounds = [
        ["min", record.min!],
        ["max", record.max!],
      ] as const;
      rollback.push({ t: SheetOp.UpdateColumns, path: pathOf(sheet, record), props: [...bounds, ...previous] });
    } else if (previous.length || joins)
      rollback.push({ t: SheetOp.UpdateColumns, path: pathOf(sheet, changed), props: previous });
    const before = pieces.at(-1);
    // Pieces without attributes are dropped, except when joining, since the record being restored
    // may have had only bounds.
    if (joins && before && isEqual({ ...before, min, max }, changed)) pieces.push({ ...pieces.pop(), max });
    else if (joins || !Object.keys(changed).every(isBound)) pieces.push(changed);
    min = max + 1;
  }
  setColumns(draft, sheet, overlay(old, { min: first + 1, max: last + 1 }, pieces));
  return rollback;
}

/**
 * Moves the records of whole columns, and replaces some with `given` ones. Returns those that must be passed to the
 * reverse shift.
 */
export function shiftColumns(draft: WorkbookDraft, shift: CellShift, given: readonly ColumnNode[] = []): ColumnNode[] {
  const [sheet] = shift.path;
  const old = columnsOf(draft, sheet);
  let columns = shifted(old, shift);
  for (const record of given) {
    const column = createFromObject("s:CT_Col", record);
    // Written as a negation so that missing bounds fail too.
    if (!(column.min! >= 1 && column.min! <= column.max!)) throw new InvalidValueError(FAILED);
    columns = overlay(columns, column, [column]);
  }
  setColumns(draft, sheet, columns);
  // Tries the reverse shift to find what it can't restore. Deleting F:H turns 2-6 and 7-7 into
  // 2-5, from which neither comes back, so both are returned.
  const back = new Map(shifted(columns, reverseShift(shift)).map((column) => [column.min, column]));
  return old.filter((column) => !isEqual(column, back.get(column.min)));
}

function shifted(columns: readonly ColumnNode[], shift: CellShift): ColumnNode[] {
  return columns.flatMap((column) => {
    const path = pathOf(shift.path[0], column);
    const moved = transformRangeForCellShift(path, shift);
    const [first, last] = spanOf(shift.path, ShiftAxis.X);
    // A range of all columns never moves. A record can, because it may have become that wide by the deletion that is
    // being undone.
    const isBehind = shift.t === SheetOp.InsertCells && first === 0 && last + 1 < MAX_COLUMNS;
    // Inserting A:B makes a full-width record start at 3, and it still ends at the last column.
    if (isBehind && path[2] === 0 && path[4] === MAX_COLUMNS - 1) return { ...column, min: last + 2 };
    if (moved === path) return column;
    return moved ? { ...column, min: moved[2] + 1, max: moved[4] + 1 } : [];
  });
}

/** Returns the records with those of one span replaced. */
function overlay(
  columns: readonly ColumnNode[],
  { min, max }: ColumnNode,
  pieces: readonly ColumnNode[],
): ColumnNode[] {
  // A record that sticks out on both sides is in both lists: 2-6 around the span 3-4 leaves 2-2
  // and 5-6.
  const left = columns.filter((column) => column.min! < min!);
  const right = columns.filter((column) => column.max! > max!);
  return [
    ...left.map((column) => (column.max! < min! ? column : { ...column, max: min! - 1 })),
    ...pieces,
    ...right.map((column) => (column.min! > max! ? column : { ...column, min: max! + 1 })),
  ];
}

/**
 * Converts to positions from 0, with -1 for all rows, and limits them to the grid: 2-6 gives
 * columns 1 to 5.
 */
function pathOf(sheet: number, { min = 1, max = min }: ColumnNode): RangePath {
  return [sheet, -1, Math.max(min, 1) - 1, -1, Math.min(max, MAX_COLUMNS) - 1];
}

function isBound(name: string): boolean {
  return name === "min" || name === "max";
}

function columnsOf(draft: WorkbookDraft, sheet: number): readonly ColumnNode[] {
  return draft.model.worksheet[sheet]!.cols.col;
}

function setColumns(draft: WorkbookDraft, sheet: number, columns: ColumnNode[]): void {
  if (!isEqual(columns, columnsOf(draft, sheet))) draft.writable(["worksheet", sheet, "cols"])!.col = columns;
}
