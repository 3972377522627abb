/*
 * Keeps the selection and the frozen pane of a sheet view in step with changed cells. The
 * selection is placed cell by cell through the movement, while the pane is recalculated from line
 * counts. The pane part reads the shift without checking for it, so it must only run for inserts
 * and deletes, not for cuts.
 */
import { SheetOp } from "@zorvy/instructions";
import {
  cellText,
  containsCell,
  fromA1Text,
  fromSqref,
  lastRowOrColumn,
  otherAxis,
  rangeOf,
  ShiftAxis,
  spanLength,
  spanOf,
  toSqref,
} from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import type { EditedField } from "./EditedField.ts";
import type { CellMovementChange } from "./ReferenceChange.ts";

/** Moves a selection with its cells. If any of them are deleted, the selection stays at its position. */
export function adjustSelection(edited: EditedField<PartNode<"s:CT_Selection">>, { cells }: CellMovementChange): void {
  const active = edited.at("activeCell");
  const old = fromSqref(edited.value.sqref);
  const [cell, ...ranges] = [active.range, ...old.map((range) => [edited.sheet, ...range] as const)].map(
    (path) => path && cells.place(path),
  );
  if (!cell || !ranges.length || !ranges.every((path) => !!path)) return;
  // A cut can take the active cell out of a range that stays, and the active cell has to lie
  // within the selection.
  if (!ranges.some((path) => containsCell(rangeOf(path), cell[1], cell[2]))) return;
  active.setRange(cell);
  const sqref = toSqref(ranges.map(rangeOf));
  if (sqref.join() !== toSqref(old).join()) edited.at("sqref").set(sqref);
}

/** Keeps frozen rows and columns frozen, including those that are inserted among them. */
export function adjustPane(view: EditedField<PartNode<"s:CT_SheetView">>, { cells }: CellMovementChange): void {
  const { t, path, md } = cells.shift!;
  const { pane, topLeftCell = "" } = view.value;
  const isOfRows = md === ShiftAxis.Y;
  const [split, otherSplit] = isOfRows ? (["ySplit", "xSplit"] as const) : (["xSplit", "ySplit"] as const);
  const count = pane?.[split];
  // Only shifts across the whole sheet change the number of frozen lines. The last index counts
  // from 0, so a full span is one longer than it.
  if (
    !count ||
    !pane.state?.startsWith("frozen") ||
    spanLength(spanOf(path, otherAxis(md))) <= lastRowOrColumn(otherAxis(md))
  )
    return;
  const first = fromA1Text(topLeftCell)?.[isOfRows ? 0 : 1] ?? 0;
  const [start, end] = spanOf(path, md);
  if (start >= first + count) return;
  // Counts the frozen lines within the shift. With rows 0 to 2 frozen, deleting rows 1 to 5 gives
  // 3 - 1 = 2, so one stays frozen; inserting two rows at 1 freezes five.
  const among = Math.min(end + 1, first + count) - Math.max(start, first);
  const growth = t === SheetOp.DeleteCells ? -Math.max(among, 0) : start < first ? 0 : end - start + 1;

  const [row = 0, col = 0] = fromA1Text(pane.topLeftCell ?? "") ?? [];
  // The lower limit keeps the scrolling pane from starting among the frozen lines.
  const line = clamp((isOfRows ? row : col) + growth, first + count + growth, lastRowOrColumn(md));
  if (pane.topLeftCell) view.at("pane", "topLeftCell").set(isOfRows ? cellText(line, col) : cellText(row, line));
  view.at("pane", split).set(count + growth || undefined);
  if (count + growth > 0) return;

  // The panes on both sides of the split are joined, and keep the selection of the second one.
  const [second, joined] = isOfRows ? ["bottom", "top"] : ["Right", "Left"];
  const nameAfter = (name = "topLeft") => name.replace(second, joined);
  const seen = new Set<string>();
  for (const selection of view.each<PartNode<"s:CT_Selection">>("selection.*")) {
    // Two panes can now share a name, as bottomRight becomes topRight when no frozen rows remain.
    // The selection visited first keeps it.
    const name = nameAfter(selection.value.pane);
    if (seen.has(name)) selection.remove();
    else selection.at("pane").set(name);
    seen.add(name);
  }
  // The pane is still needed if the other direction is split.
  if (pane[otherSplit]) view.at("pane", "activePane").set(nameAfter(pane.activePane));
  else view.at("pane").set(undefined);
}
