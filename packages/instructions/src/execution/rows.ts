/*
 * Changes the attributes of rows in a draft: sets them from an instruction, copies them from
 * another store, moves the hidden state of sorted rows or clears them. Each function passes its
 * rows to a `RowChanges`, which compares them with the present attributes, writes the difference
 * and collects the undo. Rows must arrive in ascending order for their undo steps to be joined;
 * only `moveHiddenState` doesn't use that undo.
 */
import { type RangePath, ShiftAxis, spanOf } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import {
  type Cells,
  createFromObject,
  type RowProperties,
  type WorkbookDraft,
  type WritableCells,
} from "@zorvy/workbook";
import { assertRange } from "../instruction/copyInstructionCells.ts";
import type { AttributeChanges, EditInstruction, UpdateCells, UpdateLines } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { changeProperties } from "./changeProperties.ts";

const FORMAT = ["s", "customFormat"] as const;

/**
 * A `null` value removes an attribute.
 */
export function runUpdateRows(
  draft: WorkbookDraft,
  { path, props }: UpdateLines<typeof SheetOp.UpdateRows>,
): EditInstruction[] {
  assertRange(draft.model, path, "Failed to update rows");
  const named = Object.fromEntries(props);
  const known = createFromObject("s:CT_Row", named);
  // Drops `r`, `c` and names that a converted row doesn't have, without an error. A `null` needs
  // no check against `known`, since it only removes something.
  const valid = props.filter(([name, value]) => !/^[rc]$/.test(name) && (value === null || Object.hasOwn(known, name)));
  const changes = new RowChanges(draft, path[0]);
  const [first, last] = spanOf(path, ShiftAxis.Y);
  // Removals can't affect rows without attributes, so walking the stored rows is enough. Setting a
  // value must reach each row of the span, even one that isn't stored yet.
  if (valid.every(([, value]) => value === null)) {
    draft.cells(path[0])!.walkRows(first, last, (row) => changes.set(row, valid));
  } else for (let row = first; row <= last; row++) changes.set(row, valid);
  return changes.rollback;
}

/** Sets the attributes of rows to those in another store. Attributes that this doesn't have are kept. */
export function copyRowProperties(draft: WorkbookDraft, path: RangePath, given: Cells): EditInstruction[] {
  const changes = new RowChanges(draft, path[0]);
  given.walkRows(...spanOf(path, ShiftAxis.Y), (row, properties) =>
    changes.set(row, Object.entries(properties) as AttributeChanges),
  );
  return changes.rollback;
}

/** Moves the hidden state of rows when they are sorted. */
export function moveHiddenState(draft: WorkbookDraft, { path: [sheet], movedRows = [] }: UpdateCells): void {
  const { sheetData } = draft.model.worksheet[sheet]!;
  // Reads the old states completely before any row changes, since a row can be both a source and a
  // target.
  const hidden = movedRows.flatMap(([from, to]) => {
    const properties = sheetData.rowProperties(from);
    return from !== to && properties?.hidden ? [{ from, to, isHiddenByUser: properties.isHiddenByUser }] : [];
  });
  const changes = new RowChanges(draft, sheet);
  // All sources are cleared before any target is set. If hidden rows move from 2 to 3 and from 3
  // to 4, clearing 3 afterwards would lose the state that just arrived from 2.
  for (const { from } of hidden) changes.set(from, Object.entries({ hidden: null, isHiddenByUser: null }));
  for (const { to, isHiddenByUser = null } of hidden) changes.set(to, Object.entries({ hidden: true, isHiddenByUser }));
}

/** Removes all attributes from the rows of a range. */
export function clearRowProperties(draft: WorkbookDraft, path: RangePath): EditInstruction[] {
  const changes = new RowChanges(draft, path[0]);
  draft.cells(path[0])!.walkRows(...spanOf(path, ShiftAxis.Y), (row, properties) =>
    changes.set(
      row,
      Object.keys(properties).map((name) => [name, null]),
    ),
  );
  return changes.rollback;
}

/**
 * Changes rows in ascending order. In the rollback, adjacent rows with the same previous values share one instruction.
 */
class RowChanges {
  readonly rollback: UpdateLines<typeof SheetOp.UpdateRows>[] = [];
  /**
   * Requested from the draft at the first `set`, so no writable store is needed if there are no
   * rows to change.
   */
  #cells: WritableCells | undefined;

  constructor(
    private readonly draft: WorkbookDraft,
    private readonly sheet: number,
  ) {}

  set(row: number, props: AttributeChanges): void {
    const cells = (this.#cells ??= this.draft.cells(this.sheet)!);
    const before = cells.rowProperties(row) ?? {};
    // `different` holds the old values of just those attributes that change, with `null` for
    // absent ones. If it is empty, the row is neither written nor added to the undo.
    const { changed, previous: different } = changeProperties<RowProperties>(before, props);
    if (!different.length) return;
    const previous = withWholeFormat(different, before);
    // A row that has no attributes left is reset to `undefined` instead of keeping an empty
    // object.
    cells.setRowProperties(row, Object.keys(changed).length ? changed : undefined);
    const last = this.rollback.at(-1);
    // The elements 1 and 3 of the path are the first and last row. If the last step covers rows 4
    // to 5 and row 6 had the same values, that step is replaced by one for 4 to 6.
    const first = last?.path[3] === row - 1 && isEqual(last.props, previous) ? this.rollback.pop()!.path[1] : row;
    this.rollback.push({ t: SheetOp.UpdateRows, path: [this.sheet, first, -1, row, -1], props: previous });
  }
}

/** The format of a row consists of two attributes, which must be changed together. */
function withWholeFormat(props: AttributeChanges, row: RowProperties): AttributeChanges {
  // If only `s` changes in a row with `s` 3 and `customFormat` true, the undo contains both
  // values. It stays as it is if both or neither changed.
  const missing = FORMAT.filter((name) => !props.some(([changed]) => changed === name));
  return missing.length === 1 ? [...props, [missing[0]!, row[missing[0]!] ?? null]] : props;
}
