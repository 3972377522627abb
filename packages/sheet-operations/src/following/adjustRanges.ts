import { fromSqref, isWholeColumns, isWholeRows, type RangePath, rangeOf, toSqref } from "@zorvy/ranges";
import type { ModelPath, PartNode } from "@zorvy/workbook";
import type { EditedField } from "./EditedField.ts";
import type { CellMovementChange } from "./ReferenceChange.ts";
import { removeUnusedPivotCaches } from "./removeUnusedPivotCaches.ts";
import { removeUnusedSlicers } from "./removeUnusedSlicers.ts";

/**
 * Returns a function that updates an item with a range in `field`. The item is removed if all of these cells are
 * deleted.
 */
export function adjustRange(...field: ModelPath) {
  return (edited: EditedField, { cells }: CellMovementChange): void => {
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
export function adjustRanges(...field: ModelPath) {
  return (edited: EditedField, { cells }: CellMovementChange): void => {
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
export function adjustThread(ref: EditedField<string>, { cells }: CellMovementChange): void {
  const next = ref.range && cells.place(ref.range);
  if (next) ref.setRange(next);
  else if (next === null) ref.set(undefined);
}

/** Updates a changing cell of a scenario. A deleted cell stays in the scenario, marked as deleted. */
export function adjustInputCell(edited: EditedField<PartNode<"s:CT_InputCells">>, { cells }: CellMovementChange): void {
  const path = edited.at("r").range;
  const next = path && cells.place(path);
  if (next) edited.at("r").setRange(next);
  else if (next === null) edited.at("deleted").set(true);
}

/** Updates a pivot table. If it is deleted, its cache is removed unless another pivot table uses it. */
export function adjustPivotTable(
  edited: EditedField<PartNode<"s:CT_pivotTableDefinition">>,
  change: CellMovementChange,
): void {
  const path = edited.at("location", "ref").range;
  adjustRange("location", "ref")(edited, change);
  if (path && !change.cells.place(path)) {
    removeUnusedPivotCaches(edited.context);
    removeUnusedSlicers(edited.context);
  }
}

/** Updates page breaks. Each belongs to the first row or column of its page. */
export function adjustPageBreaks(edited: EditedField<PartNode<"s:CT_PageBreak">>, { cells }: CellMovementChange): void {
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
