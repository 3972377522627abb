import { getLocale } from "@zorvy/i18n";
import { cellsOf, type EditInstruction, formulaTextAt, movesCells, SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  fromSqref,
  groupPathsBySheet,
  intersectRanges,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
} from "@zorvy/ranges";
import { changesValues, type Reason, type UnconfirmedEdit } from "@zorvy/shared-workbook";
import { getCellEditText, mergeIndexOf, storedTextAt } from "@zorvy/sheet-operations";
import { type CommittedChange, cellsAfterSteps, newEntries, rearranges } from "@zorvy/spreadsheet-editor/shared";
import { groupBy } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { SharedNewEntries, type UnseenEntry } from "./following/SharedNewEntries.ts";

type Made = ReturnType<UnconfirmedEdit["makeBehind"]>;
type Steps = readonly EditInstruction[];

/** A cell that an own edit has taken from others, and what stood there. Undo may bring that back. */
interface Gone {
  readonly cell: CellPath;
  readonly content: string;
}

/** Cells of this page's user that an edit of others replaces. */
export interface Taken {
  /** The first step of theirs, and the workbook in front of that. */
  readonly taker: EditInstruction;
  readonly before: SpreadsheetModel;
  /** The id of his own edit. */
  readonly by: string;
  readonly path: RangePath;
}

/** An own edit that was made again on a workbook. */
interface MadeAgain extends Pick<Made, "applied" | "edit"> {
  readonly before: SpreadsheetModel;
}

/**
 * Finds what users type into cells that others write or merge at that moment. The later edit wins, and only the page that it comes
 * from knows what its author had not seen: it tells the others with the edit.
 */
export class ReplacedTexts {
  readonly #replaced = new WeakMap<UnconfirmedEdit, readonly UnseenEntry[]>();
  /** What an edit and those in front of it have taken from others, by the places behind it. */
  readonly #gone = new WeakMap<UnconfirmedEdit, ReadonlyMap<string, Gone>>();
  readonly #kept = new WeakMap<UnconfirmedEdit, Steps>();
  /** The ids of all edits that this page has sent. */
  readonly #sent = new Set<string>();
  /** What an edit has taken from others, by its id and by those of its undo and redo. */
  readonly #takenWith = new Map<string, readonly (UnseenEntry & Gone)[]>();

  /** Is told of each new edit of this page's user. To redo one takes the same from the others again, unless they have changed that. */
  add(edit: UnconfirmedEdit, change: CommittedChange): void {
    const { before, model: after } = change;
    const unseen = newEntries.as(SharedNewEntries).unseenIn(change);
    const { id = "", takesBack = [] } = edit.bundle[0]?.mark ?? {};
    const taken = takesBack.flatMap((former) => this.#takenWith.get(former) ?? []);
    taken.push(...unseen.map((entry) => ({ ...entry, content: contentAt(before, entry.cell) })));
    if (!taken.length) return;
    this.#takenWith.set(id, taken);
    const isTakenAgain = ({ cell, content }: Gone) =>
      !!before.worksheet[cell[0]] &&
      contentAt(before, cell) === content &&
      isReplaced(cell, edit.bundle, before, after);
    this.#replaced.set(edit, taken.filter(isTakenAgain));
  }

  /** Is told of an own edit that is made again on a workbook, behind the `former` one. */
  follow(
    old: UnconfirmedEdit,
    { edit, applied }: Made,
    before: SpreadsheetModel,
    others: readonly Reason[],
    former: UnconfirmedEdit | undefined,
  ): void {
    if (!edit || !applied) return;
    const written = writtenBy(others, areasOf(edit.bundle, before, applied.model), this.#replaced.get(old));
    const gone = (former && this.#gone.get(former)) ?? new Map<string, Gone>();
    const replaced = written.filter(({ cell }) => {
      const known = gone.get(`${cell}`);
      const isTheirs = !known || known.content === contentAt(before, cell);
      return isTheirs && isReplaced(cell, edit.bundle, before, applied.model);
    });
    this.#replaced.set(edit, replaced);
    const taken = replaced.map((written) => ({ ...written, content: contentAt(before, written.cell) }));
    const id = edit.bundle[0]?.mark?.id;
    if (id && taken.length) this.#takenWith.set(id, taken);
    this.#gone.set(edit, goneAfter(gone, taken, edit.bundle));
  }

  /** An edit as the others get it. It tells them what it has taken from them. */
  toSend(edit: UnconfirmedEdit): Steps {
    const [first] = edit.bundle;
    if (first?.mark) this.#sent.add(first.mark.id);
    return this.#withUnseen(edit, edit.bundle);
  }

  /** The same for a place that keeps only plain values. It is always the same one. */
  toKeep(edit: UnconfirmedEdit): Steps {
    let kept = this.#kept.get(edit);
    if (!kept) this.#kept.set(edit, (kept = this.#withUnseen(edit, edit.asJson as Steps)));
    return kept;
  }

  /** Takes up an edit that a closed page has kept. It may have been sent. */
  restore(edit: UnconfirmedEdit, [first]: Steps): void {
    if (!first?.mark) return;
    const { id, unseen = [] } = first.mark;
    this.#sent.add(id);
    const written: UnseenEntry[] = [];
    for (const { by, path } of unseen) {
      const [sheet, top, left, bottom, right] = path;
      for (let row = top; row <= bottom; row++)
        for (let col = left; col <= right; col++) written.push({ by, cell: [sheet, row, col] });
    }
    this.#replaced.set(edit, written);
  }

  #withUnseen(edit: UnconfirmedEdit, bundle: Steps): Steps {
    const [first, ...rest] = bundle;
    if (!first?.mark) return bundle;
    const unseen = [...groupBy(this.#replaced.get(edit) ?? [], ({ by }) => by)].flatMap(([by, cells]) =>
      groupPathsBySheet(cells.map(({ cell: [sheet, row, col] }) => [sheet, row, col, row, col])).map((path) => ({
        by,
        path,
      })),
    );
    return unseen.length ? [{ ...first, mark: { ...first.mark, unseen } }, ...rest] : bundle;
  }

  /** What an edit of others replaces of what this page has sent. */
  takenBy([taker]: Steps, before: SpreadsheetModel): Taken[] {
    const { unseen = [] } = taker?.mark ?? {};
    return unseen.flatMap(({ by, path }) => (this.#sent.has(by) ? { taker: taker!, before, by, path } : []));
  }

  /** The same for what this page has said of things that are removed. */
  removedBy([taker]: Steps): Steps {
    const removed = taker?.mark?.removed?.filter(({ by }) => this.#sent.has(by)) ?? [];
    return removed.map(({ path }) => ({ t: SheetOp.UpdateElement, path: path.slice(0, -1), prop: `${path.at(-1)}` }));
  }
}

/**
 * The text of such cells, rows below each other. It leaves out what the user has changed himself since, in `own` edits that the
 * others don't know yet. `others` are all steps of theirs that these come behind.
 */
export function textOfTaken({ taker, before, path, by }: Taken, others: Steps, own: readonly MadeAgain[]): string {
  if (own.some(({ edit }) => edit?.bundle[0]?.mark?.takesBack?.includes(by))) return "";
  const later = others.slice(others.indexOf(taker));
  const isHis = (cell: CellPath) => {
    let place = cellAfter(cell, later);
    for (const made of own) {
      if (!place || !made.applied) continue;
      const next = cellAfter(place, made.applied.cmd.bundle);
      if (!next || contentAt(made.before, place) !== contentAt(made.applied.model, next)) return false;
      place = next;
    }
    return true;
  };
  const [sheet, top, left, bottom, right] = path;
  const rows: string[] = [];
  for (let row = top; row <= bottom; row++) {
    const texts: string[] = [];
    for (let col = left; col <= right; col++) {
      const cell: CellPath = [sheet, row, col];
      texts.push(isHis(cell) ? getCellEditText(before, cell, getLocale()) : "");
    }
    if (texts.some(Boolean)) rows.push(texts.join("\t"));
  }
  return rows.join("\n");
}

function goneAfter(
  former: ReadonlyMap<string, Gone>,
  taken: readonly Gone[],
  bundle: Steps,
): ReadonlyMap<string, Gone> {
  if (!taken.length && !bundle.some((step) => movesCells(step) || rearranges(step))) return former;
  const gone = new Map<string, Gone>();
  for (const { cell, content } of [...former.values(), ...taken]) {
    const place = cellAfter(cell, bundle);
    if (place) gone.set(`${place}`, { cell: place, content });
  }
  return gone;
}

/**
 * The cells of some areas that others have written themselves, where these are behind all of their edits. `known` are those of
 * earlier ones.
 */
function writtenBy(
  others: readonly Reason[],
  areas: readonly RangePath[],
  known: readonly UnseenEntry[] = [],
): readonly UnseenEntry[] {
  const takenBack = takenBackBy(others);
  const steps = others.flatMap(({ bundle, mark }) => {
    // Undo and redo only bring back what was there, or somebody's edit, which then counts itself.
    const by = mark?.takesBack || takenBack.has(mark?.id ?? "") ? undefined : mark?.id;
    return bundle.map((step) => ({ by, step }));
  });
  const stepsFrom = (at: number) => steps.slice(at).map(({ step }) => step);
  const written = new Map<string, UnseenEntry>();
  const add = (by: string, cell: CellPath) => written.set(`${cell}`, { by, cell });
  for (const { by, cell } of known) {
    const place = takenBack.has(by) ? undefined : cellAfter(cell, stepsFrom(0));
    if (place) add(by, place);
  }
  for (const [at, { by, step }] of steps.entries()) {
    // Who has coloured a cell has not written what stands in it.
    const isWritten = step.t === SheetOp.UpdateCells && !rearranges(step) && changesValues(step);
    const place = by && isWritten && cellsAfterSteps(step.path, stepsFrom(at + 1));
    if (!place) continue;
    const [range, [top, left]] = [limitRangeToGrid(rangeOf(place)), limitRangeToGrid(rangeOf(step.path))];
    const [down, right] = [range[0] - top, range[1] - left];
    for (const [sheet, ...area] of areas) {
      const common = sheet === place[0] && intersectRanges(limitRangeToGrid(area), range);
      if (!common) continue;
      const old = [common[0] - down, common[1] - right, common[2] - down, common[3] - right] as const;
      cellsOf(step.rows).walk(old, (row, col) => void add(by, [sheet, row + down, col + right]));
    }
  }
  return [...written.values()];
}

/** The ids of the edits that are undone in the end. */
export function takenBackBy(edits: readonly Pick<Reason, "mark">[]): ReadonlySet<string> {
  const takenBack = new Set<string>();
  for (const { mark } of edits.toReversed())
    if (mark && !takenBack.has(mark.id)) for (const id of mark.takesBack ?? []) takenBack.add(id);
  return takenBack;
}

/** Where an edit writes or merges cells. One that moves some takes along what stands in them. */
function areasOf(bundle: Steps, before: SpreadsheetModel, after: SpreadsheetModel): RangePath[] {
  if (bundle.some(movesCells)) return [];
  const merged = after.worksheet.flatMap((worksheet, sheet) => {
    const old = before.worksheet[sheet]?.mergeCells;
    if (!worksheet || worksheet.mergeCells === old) return [];
    const known = new Set(old?.mergeCell.map(({ ref }) => ref));
    const added = worksheet.mergeCells.mergeCell.filter(({ ref }) => !known.has(ref));
    return added.flatMap(({ ref }) => fromSqref(ref).map((range): RangePath => [sheet, ...range]));
  });
  const written = bundle.flatMap((step) =>
    step.t === SheetOp.UpdateCells && !step.sideEffect && !step.movedRows ? [step.path] : [],
  );
  return [...written, ...merged];
}

function isReplaced(cell: CellPath, bundle: Steps, before: SpreadsheetModel, after: SpreadsheetModel): boolean {
  const content = contentAt(before, cell);
  const next = cellAfter(cell, bundle);
  if (!content || !next) return !!content;
  return content !== contentAt(after, next) || (isBelowMerge(after, next) && !isBelowMerge(before, cell));
}

export function cellAfter([sheet, row, col]: CellPath, steps: Steps): CellPath | undefined {
  const place = cellsAfterSteps([sheet, row, col, row, col], steps);
  return place && [place[0], place[1], place[2]];
}

/** What was typed into a cell, whatever its format makes of that. */
function contentAt(model: SpreadsheetModel, cell: CellPath): string {
  const [sheet, row, col] = cell;
  const formula = formulaTextAt(model.worksheet[sheet]!.sheetData, row, col);
  return formula === undefined ? storedTextAt(model, cell) : `=${formula}`;
}

/** Whether a merged range hides a cell, which isn't its first one. */
function isBelowMerge({ worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): boolean {
  const merge = mergeIndexOf(worksheet[sheet]!).at(row, col);
  return !!merge && (merge.range[0] !== row || merge.range[1] !== col);
}
