import { fromSqref, isWholeColumns, isWholeRows, type RangePath, rangeOf, toSqref } from "@zorvy/ranges";
import type { ModelPath, PartNode } from "@zorvy/workbook";
import type { ChangeOfCells } from "./Change.ts";
import type { EditedField } from "./EditedField.ts";
import { removeUnusedPivotCaches } from "./removeUnusedPivotCaches.ts";
import { removeUnusedSlicers } from "./removeUnusedSlicers.ts";

/**
 * Returns a function that updates an item with a range in `field`. The item is removed if all of these cells are
 * deleted.
 */
export function followRange(...field: ModelPath) {
  return (edited: EditedField, { cells }: ChangeOfCells): void => {
    const path = edited.at(...field).range;
    const next = path && cells.place(path);
    if (next === path) return;
    if (!next) {
      edited.remove();
      return;
    }
    edited.at(...field).setRange(next);
    edited.carryTo(next[0]);
  };
}

/**
 * Returns a function that updates an item with a list of ranges in `field`. It moves to another sheet if all ranges do,
 * and otherwise loses the ranges that do.
 */
export function followRanges(...field: ModelPath) {
  return (edited: EditedField, { cells }: ChangeOfCells): void => {
    const paths = fromSqref(edited.at(...field).value).map((range): RangePath => [edited.sheet, ...range]);
    const placed = paths.map((path) => cells.place(path));
    if (placed.every((path, index) => path === paths[index])) return;
    const left = placed.filter((path) => !!path);
    if (!left.length) {
      edited.remove();
      return;
    }
    const sheet = left.some((path) => path[0] === edited.sheet) ? edited.sheet : left[0]![0];
    edited.at(...field).set(toSqref(left.filter((path) => path[0] === sheet).map(rangeOf)));
    edited.carryTo(sheet);
  };
}

/** Updates the cell of a thread. If the cell is deleted, the thread stays without a cell. */
export function followThread(ref: EditedField<string>, { cells }: ChangeOfCells): void {
  const next = ref.range && cells.place(ref.range);
  if (next) ref.setRange(next);
  else if (next === null) ref.set(undefined);
}

/** Updates a changing cell of a scenario. A deleted cell stays in the scenario, marked as deleted. */
export function followInputCell(edited: EditedField<PartNode<"s:CT_InputCells">>, { cells }: ChangeOfCells): void {
  const path = edited.at("r").range;
  const next = path && cells.place(path);
  if (next) edited.at("r").setRange(next);
  else if (next === null) edited.at("deleted").set(true);
}

/** Updates a pivot table. If it is deleted, its cache is removed unless another pivot table uses it. */
export function followPivotTable(
  edited: EditedField<PartNode<"s:CT_pivotTableDefinition">>,
  change: ChangeOfCells,
): void {
  const path = edited.at("location", "ref").range;
  followRange("location", "ref")(edited, change);
  if (path && !change.cells.place(path)) {
    removeUnusedPivotCaches(edited.context);
    removeUnusedSlicers(edited.context);
  }
}

/** Updates page breaks. Each belongs to the first row or column of its page. */
export function followBreaks(edited: EditedField<PartNode<"s:CT_PageBreak">>, { cells }: ChangeOfCells): void {
  const isOfRows = edited.path.at(-1) === "rowBreaks";
  if (!(isOfRows ? isWholeRows : isWholeColumns)(rangeOf(cells.bounds[0]!))) return;
  const count = edited.value.brk.length;
  for (const line of edited.each<number>("brk.*.id")) {
    const at = line.value;
    const next = cells.place(isOfRows ? [edited.sheet, at, -1, at, -1] : [edited.sheet, -1, at, -1, at])?.[
      isOfRows ? 1 : 2
    ];
    if (next) line.set(next);
    else line.parent.remove();
  }
  const { brk } = edited.value;
  if (brk.length === count) return;
  if (brk.length) edited.at("manualBreakCount").set(brk.filter(({ man }) => man).length);
  else edited.set(undefined);
}
