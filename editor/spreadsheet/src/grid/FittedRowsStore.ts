import { textMeasurer } from "@zorvy/graphics";
import { computeSheetRowHeights, createRowFitter } from "@zorvy/grid";
import { cellsAfterStep, type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, type Range, type RangePath, WHOLE_SHEET } from "@zorvy/ranges";
import { findCellsToFit } from "@zorvy/sheet-operations";
import { AtomMap, Initable, observable, reaction, service } from "@zorvy/signals";
import { runToEnd, sleep } from "@zorvy/utils";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { frozenPanesStore } from "./FrozenPanesStore.ts";
import { topLeftOfFile } from "./fileView.ts";

/** So many rows are measured before a sheet is first seen. The others follow while the user looks at it. */
const FIRST_ROWS = 80;
/** Of the rows that an edit has changed, so many are measured with it, and the others after it. */
const MOST_AT_ONCE = 200;
/** How long the page may be held at once. The user has other things to wait for. */
const SLICE_MS = 6;
const NONE: ReadonlyMap<number, number> = new Map();

/**
 * The rows that are higher than their file says, as their texts need it. Many programs leave these heights to the
 * reader.
 */
export class FittedRowsStore extends Initable {
  /** In pixels, by the ids of the sheets. */
  readonly #heights = new AtomMap<number, ReadonlyMap<number, number>>();
  /** Another number when texts have other widths than before. */
  @observable.ref accessor #fontGeneration = 0;
  /** Counts the measurings of whole sheets. The last one makes those before it needless. */
  #run = 0;
  /** What has been done since the present one has begun. */
  #missed: (readonly EditInstruction[])[] | undefined;

  override init(): void {
    super.init();
    textMeasurer.familyChanged(() => this.#fontGeneration++);
    reaction(
      () => [
        sheetsStore.activeSheetId,
        sheetsStore.worksheet?.cols,
        sheetsStore.worksheet?.sheetFormatPr,
        commandManager.model.styleSheet,
        this.#fontGeneration,
      ],
      () => void this.#measure(),
      // Each edit makes another list of the same.
      { fireImmediately: true, equals: (now, before) => now.every((part, at) => part === before[at]) },
    );
    // Behind the store of the sheets, which has to know first which one is active.
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    this.onDestroy(() => this.#run++);
  }

  /** The heights that rows of the active sheet need, by their indexes. */
  get heights(): ReadonlyMap<number, number> {
    return this.#heights.get(sheetsStore.activeSheetId) ?? NONE;
  }

  async #measure(): Promise<void> {
    const run = ++this.#run;
    this.#missed = undefined;
    const { worksheet, activeSheetIndex: sheet, activeSheetId: id } = sheetsStore;
    const last = worksheet?.sheetData.usedArea?.[2] ?? -1;
    if (!worksheet || last < 0) return;
    const { model } = commandManager;
    if (!this.#heights.get(id)) {
      const [frozen, frozenEnd] = frozenPanesStore.rows;
      const [top] = topLeftOfFile(worksheet);
      const seen = [
        [frozen, Math.min(frozenEnd, frozen + FIRST_ROWS)],
        [top, Math.min(top + FIRST_ROWS, last)],
      ] as const;
      const heights = seen.flatMap((rows) => [...runToEnd(computeSheetRowHeights(model, sheet, rows))]);
      this.#heights.set(id, new Map(heights));
    }
    const missed: (readonly EditInstruction[])[] = [];
    this.#missed = missed;
    const task = computeSheetRowHeights(model, sheet, [0, last]);
    let step = task.next();
    for (let start = performance.now(); !step.done; step = task.next()) {
      if (performance.now() - start < SLICE_MS) continue;
      await sleep(0);
      if (run !== this.#run) return;
      start = performance.now();
    }
    this.#missed = undefined;
    this.#refit(id, sheet, step.value, missed.flat());
  }

  #follow({ before, cmd }: CommittedChange): void {
    this.#missed?.push(cmd.bundle);
    const { activeSheetId: id } = sheetsStore;
    const sheet = before.workbook.sheets.sheet.findIndex(({ sheetId = 0 }) => sheetId === id);
    if (sheet >= 0) this.#refit(id, sheet, this.#heights.get(id) ?? NONE, cmd.bundle);
    // Nothing is known of the rows that were hidden.
    if (cmd.bundle.some(showsRows)) void this.#measure();
  }

  /**
   * Lets the heights that a sheet's rows needed before some steps go with them, and measures the rows that these have
   * changed.
   */
  #refit(id: number, from: number, known: ReadonlyMap<number, number>, steps: readonly EditInstruction[]): void {
    const moves = steps.filter(movesCells);
    const placeOf = (range: Range) =>
      moves.reduce<RangePath | null>((path, step) => path && cellsAfterStep(path, step), [from, ...range]);
    const sheet = placeOf(WHOLE_SHEET)?.[0] ?? -1;
    const cells = commandManager.model.worksheet[sheet]?.sheetData;
    if (!cells) return;
    const heights = new Map(moves.length ? [] : known);
    for (const [row, height] of moves.length ? known : []) {
      const place = placeOf([row, -1, row, -1]);
      if (place) heights.set(place[1], height);
    }

    const { mayGrow, heightOf } = createRowFitter(commandManager.model, sheet);
    const rows = new Set<number>();
    for (const [, ...range] of findCellsToFit(steps).filter(([other]) => other === sheet)) {
      const [top, , bottom] = limitRangeToGrid(range);
      // A bundle can have a great many areas of one row.
      const near = top === bottom ? [top] : heights.keys();
      for (const row of near) if (row >= top && row <= bottom && heights.has(row)) rows.add(row);
      const visit = (row: number, col: number) => {
        if (mayGrow(row, col)) rows.add(row);
        return rows.size > MOST_AT_ONCE;
      };
      cells.walk(range, visit, { byColumns: true });
      if (rows.size > MOST_AT_ONCE) break;
    }
    for (const row of [...rows].slice(0, MOST_AT_ONCE)) {
      const height = heightOf(row);
      if (height) heights.set(row, height);
      else heights.delete(row);
    }
    this.#set(id, heights);
    if (rows.size > MOST_AT_ONCE) void this.#measure();
  }

  /** Equal heights leave the sheet as it is painted. */
  #set(id: number, heights: ReadonlyMap<number, number>): void {
    const known = this.#heights.get(id) ?? NONE;
    const isSame = known.size === heights.size && [...heights].every(([row, height]) => known.get(row) === height);
    if (!isSame) this.#heights.set(id, heights);
  }
}

export const fittedRowsStore = service(FittedRowsStore);

function showsRows(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateRows && step.props.some(([name, value]) => name === "hidden" && !value);
}
