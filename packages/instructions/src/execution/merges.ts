import {
  type CellShift,
  fromA1Text,
  fromSqref,
  RangeIndex,
  type RangePath,
  rangeOf,
  reverseShift,
  tearsRange,
  toA1Text,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { isEqual, VError } from "@zorvy/utils";
import type { PartNode, WorkbookDraft } from "@zorvy/workbook";
import type { MergedUpdate, UpdateCells } from "../instruction/EditInstruction.ts";

type Merge = PartNode<"s:CT_MergeCell">;
type MergedLists = Pick<UpdateCells, "mergedCellsToInsert" | "mergedCellsToDelete">;

/** Removes and adds the merged ranges that go with new cells. Returns the lists that take this back. */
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

/** The instruction without the merged ranges that it would put over others. */
export function withoutOverlaps<Step extends UpdateCells>(draft: WorkbookDraft, step: Step): Step {
  const { path, mergedCellsToInsert: inserted, mergedCellsToDelete: deleted = [] } = step;
  if (!inserted?.length) return step;
  const gone = new Set(deleted.map(({ ref }) => ref));
  const staying = mergesOf(draft, path[0]).flatMap(({ ref = "" }) => (gone.has(ref) ? [] : fromSqref(ref)));
  const taken = new RangeIndex(staying.map((range) => [range, range]));
  return { ...step, mergedCellsToInsert: inserted.filter(({ ref }) => !taken.meets(fromA1Text(ref)!)) };
}

/** Moves the merged ranges with their cells and then makes the updates. Returns those that the reverse shift needs. */
export function shiftMerges(
  draft: WorkbookDraft,
  shift: CellShift,
  updates: readonly MergedUpdate[] = [],
): MergedUpdate[] {
  const old = mergesOf(draft, shift.path[0]);
  const merges = updated(shifted(old, shift), updates);
  setMerges(draft, shift.path[0], merges);
  const wanted = new Set(old.map(({ ref }) => ref!));
  const back = new Set(shifted(merges, reverseShift(shift)).map(({ ref }) => ref!));
  return [
    ...[...back].flatMap((ref) => (wanted.has(ref) ? [] : { oldRef: ref, ref: null })),
    ...old.flatMap(({ ref }, index) => (back.has(ref!) ? [] : { oldRef: null, ref: ref!, index })),
  ];
}

/** The text of a merged range after a shift. Null for one that is deleted, torn or left with one cell. */
export function shiftMergedRef(ref: string, shift: CellShift): string | null {
  const range = fromA1Text(ref);
  if (!range) return ref;
  const path: RangePath = [shift.path[0], ...range];
  const moved = tearsRange(path, shift) ? null : transformRangeForCellShift(path, shift);
  if (moved === path) return ref;
  const text = moved && toA1Text(rangeOf(moved));
  return text && text.includes(":") === ref.includes(":") ? text : null;
}

function shifted(merges: readonly Merge[], shift: CellShift): Merge[] {
  return merges.flatMap((merge) => {
    const ref = shiftMergedRef(merge.ref ?? "", shift);
    return ref === null ? [] : ref === merge.ref ? merge : { ...merge, ref };
  });
}

function updated(merges: readonly Merge[], updates: readonly MergedUpdate[]): Merge[] {
  const present = new Set(merges.map(({ ref }) => ref));
  const successors = new Map<string | undefined, string | null>();
  const added: MergedUpdate[] = [];
  for (const update of updates) {
    const { oldRef, ref } = update;
    if (ref !== null && !fromA1Text(ref)) throw new VError("{ref} is no range to merge", { additional: { ref } });
    if (oldRef !== null && present.has(oldRef)) successors.set(oldRef, ref);
    else if (ref !== null) added.push(update);
  }
  const list = merges.flatMap((merge) => {
    const ref = successors.get(merge.ref);
    return ref === undefined ? merge : ref === null ? [] : { ...merge, ref };
  });
  for (const { ref, index = list.length } of added) list.splice(index, 0, { ref: ref! });
  return list;
}

function mergesOf(draft: WorkbookDraft, sheet: number): readonly Merge[] {
  return draft.model.worksheet[sheet]!.mergeCells.mergeCell;
}

function setMerges(draft: WorkbookDraft, sheet: number, merges: Merge[]): void {
  if (!isEqual(merges, mergesOf(draft, sheet))) draft.writable(["worksheet", sheet, "mergeCells"])!.mergeCell = merges;
}
