import { boundingRange, openRange, type RangePath, rangeOf, ShiftAxis, WHOLE_SHEET } from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { cellsOf } from "./instruction/cellsOf.ts";
import type { EditInstruction, InstructionCommand, UpdateCells } from "./instruction/EditInstruction.ts";
import { indexedListAt } from "./instruction/indexedLists.ts";
import { isSheetChange, type SheetChange, sheetIndexAfter } from "./instruction/sheetIndexAfter.ts";

/** A command that has been applied, and how it came about. */
export interface Update {
  readonly cmd: InstructionCommand;
  /** How many calculations have led to it, one after another. */
  readonly recursionIndex?: number;
  /** It is an undo or a redo. */
  readonly isHistoryEdit?: boolean;
}

/** By the present index of each sheet, one range around all its changed cells. Null if any cell may have changed. */
export type SheetRanges = ReadonlyMap<number, RangePath> | null;

export interface ChangedRanges {
  readonly ranges: SheetRanges;
  readonly sideEffectRanges: SheetRanges;
  /** The sheets that were moved, from the index before all updates to the present one. */
  readonly movedSheets?: ReadonlyMap<number, number>;
}

/** What calculation and the grid have to know of some updates. */
export interface UpdateInfo extends ChangedRanges, Omit<Update, "cmd">, Record<keyof typeof FLAGS, boolean> {
  readonly isNewDocument: boolean;
  /** All of it has followed from an edit, and none is a user's own. */
  readonly sideEffect: boolean;
}

const isShift = (step: EditInstruction) => step.t === "ac" || step.t === "dc";
const concerns = ({ path, ...step }: EditInstruction, field: string) =>
  path[0] === "worksheet" && (path[2] ?? ("prop" in step && step.prop)) === field;

const FLAGS = {
  cellsUpdated: (step) => step.t === "uc" || isShift(step),
  columnsCellsUpdated: (step) => isShift(step) && step.md === ShiftAxis.X,
  rowsCellsUpdated: (step) => isShift(step) && step.md === ShiftAxis.Y,
  columnsPropertiesUpdated: (step) =>
    step.t === "ucolp" || concerns(step, "cols") || (isShift(step) && step.md === ShiftAxis.X),
  rowsPropertiesUpdated: (step) =>
    step.t === "urowp" || (step.t === "uc" && namesRows(step)) || (isShift(step) && step.md === ShiftAxis.Y),
  mergedCellsUpdated: (step) =>
    isShift(step) ||
    concerns(step, "mergeCells") ||
    (step.t === "uc" && !!(step.mergedCellsToInsert?.length || step.mergedCellsToDelete?.length)),
  autoFilterUpdated: (step) => concerns(step, "autoFilter") || concerns(step, "tableParts"),
  worksheetDeleted: (step) => step.t === "dw",
} satisfies Record<string, (step: EditInstruction) => boolean>;

/** Gathers updates until somebody has time for them. */
export class DocumentUpdatesCollector {
  readonly #lists = new Set<readonly Update[]>();
  #info: UpdateInfo | undefined;
  #isNewDocument = true;

  get hasUpdates(): boolean {
    return this.#lists.size > 0;
  }

  addUpdates(...lists: (readonly Update[])[]): void {
    for (const updates of lists) if (updates.length) this.#lists.add(updates);
    this.#info = undefined;
  }

  clearUpdates(): void {
    this.#lists.clear();
    this.#info = undefined;
  }

  /** The first one is that of a new document, in which everything counts as changed. */
  getUpdateInfo(): UpdateInfo {
    this.#info ??= infoOf([...this.#lists].flat(), this.#isNewDocument);
    this.#isNewDocument = false;
    return this.#info;
  }
}

function infoOf(updates: readonly Update[], isNewDocument: boolean): UpdateInfo {
  const steps = updates.flatMap(({ cmd }) => cmd.bundle);
  const flags = Object.entries(FLAGS).map(([name, test]) => [name, steps.some(test)]);
  const { recursionIndex, isHistoryEdit } = updates.at(-1) ?? {};
  // What calculation writes back comes with the formats that it needs, which don't say so.
  const own = steps.filter((step) => !step.sideEffect && !(step.t === "ie" && indexedListAt(step.path)));
  return {
    ...(Object.fromEntries(flags) as Record<keyof typeof FLAGS, boolean>),
    ...changedRangesOfUpdates(isNewDocument ? [] : updates),
    isNewDocument,
    sideEffect: !isNewDocument && own.length === 0 && steps.some(({ sideEffect }) => sideEffect),
    recursionIndex,
    isHistoryEdit,
  };
}

export function changedRangesOfUpdates(updates: readonly Update[]): ChangedRanges {
  const steps = updates.flatMap(({ cmd }) => cmd.bundle);
  const changes = steps.filter(isSheetChange);
  const moves = changes.some(({ t }) => t === "uwid") ? { movedSheets: movedSheetsOf(changes) } : {};
  const everything = { ranges: null, sideEffectRanges: null, ...moves };
  if (!updates.length) return everything;
  let [ranges, sideEffectRanges] = [new Map<number, RangePath>(), new Map<number, RangePath>()];
  for (const step of steps) {
    if (isSheetChange(step))
      [ranges, sideEffectRanges] = [followSheets(ranges, step), followSheets(sideEffectRanges, step)];
    else if (step.t === "uc" && !step.cutOptions) widen(step.sideEffect ? sideEffectRanges : ranges, step.path);
    else if (step.t !== "ie" && step.t !== "ue" && step.t !== "de") return everything;
  }
  return { ranges, sideEffectRanges, ...moves };
}

function widen(ranges: Map<number, RangePath>, path: RangePath): void {
  const [sheet] = path;
  ranges.set(sheet, [sheet, ...openRange(boundingRange([rangeOf(ranges.get(sheet) ?? path), rangeOf(path)])!)]);
}

function followSheets(ranges: ReadonlyMap<number, RangePath>, change: SheetChange): Map<number, RangePath> {
  const followed = new Map<number, RangePath>();
  for (const path of ranges.values()) {
    const sheet = sheetIndexAfter(path[0], change);
    if (sheet !== undefined) followed.set(sheet, [sheet, ...rangeOf(path)]);
  }
  // A copied or restored sheet comes with its cells.
  if (change.t === "aw" && (change.rollbackData || change.copyIndex !== undefined))
    widen(followed, [change.path[0], ...WHOLE_SHEET]);
  return followed;
}

function movedSheetsOf(changes: readonly SheetChange[]): Map<number, number> {
  const moved = new Map<number, number>();
  // No sheet behind these can have been moved.
  const count = Math.max(...changes.map(({ path }) => path[0])) + changes.length;
  for (let from = 0; from < count; from++) {
    let index: number | undefined = from;
    let isMoved = false;
    for (const change of changes) {
      isMoved ||= change.t === "uwid" && change.path[0] === index;
      if (index !== undefined) index = sheetIndexAfter(index, change);
    }
    if (isMoved && index !== undefined) moved.set(from, index);
  }
  return moved;
}

/** Whether new cells come with attributes for their rows. */
function namesRows({ rows }: UpdateCells): boolean {
  if (Array.isArray(rows)) return rows.some((row) => Object.keys(row).some((name) => name !== "r" && name !== "c"));
  return !!CellStore.partsOf(cellsOf(rows)).rows;
}
