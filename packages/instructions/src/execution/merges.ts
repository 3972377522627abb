import {
  type CellShift,
  fromA1Text,
  type RangePath,
  rangeOf,
  rangeTransformForCellShift,
  reverseShift,
  ShiftAxis,
  spanOf,
  splitsRange,
  toA1Text,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { InvalidValueError, type PartNode, type WorkbookDraft } from "@zorvy/workbook";
import type { MergedUpdate, UpdateCells } from "../instruction/EditInstruction.ts";

type Merge = PartNode<"s:CT_MergeCell">;
type MergedLists = Pick<UpdateCells, "mergedCellsToInsert" | "mergedCellsToDelete">;

/** Removes and adds the merged ranges that belong to new cells. Returns the lists that undo this. */
export function updateMergedCells(draft: WorkbookDraft, instruction: UpdateCells): MergedLists {
  const { path, mergedCellsToInsert: inserted = [], mergedCellsToDelete: deleted = [] } = instruction;
  if (!inserted.length && !deleted.length) return {};
  const old = mergesOf(draft, path[0]);
  const gone = new Set(deleted.map(({ ref }) => ref));
  const updates = [
    ...deleted.map(({ ref }) => ({ oldRef: ref, ref: null })),
    ...inserted.map((merge) => ({ ...merge, oldRef: null })),
  ];
  setMerges(draft, path[0], updated(old, updates));
  return {
    mergedCellsToInsert: old.flatMap(({ ref }, index) => (gone.has(ref!) ? { ref: ref!, index } : [])),
    mergedCellsToDelete: inserted.map(({ ref }) => ({ ref })),
  };
}

/**
 * Moves the merged ranges with their cells and then applies the updates. Returns the updates that the reverse shift
 * needs.
 */
export function shiftMerges(
  draft: WorkbookDraft,
  shift: CellShift,
  updates: readonly MergedUpdate[] = [],
): MergedUpdate[] {
  const old = mergesOf(draft, shift.path[0]);
  const merges = updated(shifted(old, shift), updates);
  setMerges(draft, shift.path[0], merges);
  const returned = shifted(merges, reverseShift(shift));
  // Nearly all merged ranges are restored by the reverse shift itself, so equal ones at both ends are skipped.
  const isSame = (at: number, from: number) => old.at(at)?.ref === returned.at(from)?.ref;
  const shorter = Math.min(old.length, returned.length);
  let [first, behind] = [0, 0];
  while (first < shorter && isSame(first, first)) first++;
  while (behind < shorter - first && isSame(-1 - behind, -1 - behind)) behind++;
  const wanted = old.slice(first, old.length - behind).map(({ ref }) => ref!);
  const back = returned.slice(first, returned.length - behind).map(({ ref }) => ref!);
  const [isWanted, isBack] = [new Set(wanted), new Set(back)];
  return [
    ...back.flatMap((ref) => (isWanted.has(ref) ? [] : { oldRef: ref, ref: null })),
    ...wanted.flatMap((ref, at) => (isBack.has(ref) ? [] : { oldRef: null, ref, index: first + at })),
  ];
}

/**
 * Returns a function that adjusts the reference of a merged range for a shift. It returns `null` for ranges that are
 * deleted, torn or reduced to one cell.
 */
export function mergedRefShifter(shift: CellShift): (ref: string) => string | null {
  const [sheet] = shift.path;
  const [first] = spanOf(shift.path, shift.md);
  const end = shift.md === ShiftAxis.Y ? 2 : 3;
  const transform = rangeTransformForCellShift(shift);
  return (ref) => {
    const range = fromA1Text(ref);
    // A fast path: a sheet can have 50,000 merged ranges, most of which don't move.
    if (!range || (range[end] >= 0 && range[end] < first)) return ref;
    const path: RangePath = [sheet, ...range];
    const moved = splitsRange(path, shift) ? null : transform(path);
    if (moved === path) return ref;
    const text = moved && toA1Text(rangeOf(moved));
    return text && text.includes(":") === ref.includes(":") ? text : null;
  };
}

function shifted(merges: readonly Merge[], shift: CellShift): Merge[] {
  const refAfter = mergedRefShifter(shift);
  const list: Merge[] = [];
  for (const merge of merges) {
    const ref = refAfter(merge.ref ?? "");
    if (ref !== null) list.push(ref === merge.ref ? merge : { ...merge, ref });
  }
  return list;
}

function updated(merges: readonly Merge[], updates: readonly MergedUpdate[]): readonly Merge[] {
  if (!updates.length) return merges;
  const successors = new Map<string | undefined, string | null>();
  for (const { oldRef, ref } of updates) {
    if (ref !== null && !fromA1Text(ref))
      throw new InvalidValueError("{ref} is no range to merge", { additional: { ref } });
    if (oldRef !== null) successors.set(oldRef, ref);
  }
  const present = new Set<string | null | undefined>();
  const list: Merge[] = [];
  for (const merge of merges) {
    const ref = successors.get(merge.ref);
    if (ref !== undefined) present.add(merge.ref);
    if (ref !== null) list.push(ref === undefined ? merge : { ...merge, ref });
  }
  const added = updates.filter(({ oldRef, ref }) => ref !== null && !present.has(oldRef));
  for (const { ref, index = list.length } of added) list.splice(index, 0, { ref: ref! });
  return list;
}

function mergesOf(draft: WorkbookDraft, sheet: number): readonly Merge[] {
  return draft.model.worksheet[sheet]!.mergeCells.mergeCell;
}

function setMerges(draft: WorkbookDraft, sheet: number, merges: readonly Merge[]): void {
  if (!isEqual(merges, mergesOf(draft, sheet))) draft.writable(["worksheet", sheet, "mergeCells"])!.mergeCell = merges;
}
