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
import { savedTopLeftCell } from "./fileView.ts";

/** The number of rows that are measured before a sheet is first shown. The others are measured afterwards. */
const FIRST_ROWS = 80;
/** The number of changed rows that are measured together with an edit. The others are measured afterwards. */
const MAX_ROWS_PER_EDIT = 200;
/** In milliseconds: how long measuring may block the renderer at once. */
const SLICE_MS = 6;
const NONE: ReadonlyMap<number, number> = new Map();

/**
 * Row heights that exceed those in the file because the text needs them. Many programs leave these heights to the
 * reader.
 */
export class FittedRowsStore extends Initable {
  /** The heights in pixels by row, by the ids of the sheets. */
  readonly #heights = new AtomMap<number, ReadonlyMap<number, number>>();
  /** Incremented when the widths of a font change. */
  @observable.ref accessor #fontGeneration = 0;
  /** Incremented for each measurement of a whole sheet, so that earlier ones stop. */
  #run = 0;
  /** The changes since the current measurement began. */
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
      // The expression returns a new array each time, so its items are compared.
      { fireImmediately: true, equals: (now, before) => now.every((part, at) => part === before[at]) },
    );
    // Subscribed after `sheetsStore`, which must first update the active sheet.
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    this.onDestroy(() => this.#run++);
  }

  /** The fitted heights on the active sheet by row. */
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
      const [top] = savedTopLeftCell(worksheet);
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
    // Hidden rows haven't been measured yet.
    if (cmd.bundle.some(showsRows)) void this.#measure();
  }

  /** Adjusts the known heights of a sheet to some steps, and measures the rows that these have changed. */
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
      // A bundle can contain very many areas of one row.
      const near = top === bottom ? [top] : heights.keys();
      for (const row of near) if (row >= top && row <= bottom && heights.has(row)) rows.add(row);
      const visit = (row: number, col: number) => {
        if (mayGrow(row, col)) rows.add(row);
        return rows.size > MAX_ROWS_PER_EDIT;
      };
      cells.walk(range, visit, { byColumns: true });
      if (rows.size > MAX_ROWS_PER_EDIT) break;
    }
    for (const row of [...rows].slice(0, MAX_ROWS_PER_EDIT)) {
      const height = heightOf(row);
      if (height) heights.set(row, height);
      else heights.delete(row);
    }
    this.#set(id, heights);
    if (rows.size > MAX_ROWS_PER_EDIT) void this.#measure();
  }

  /** Equal heights must not cause another painting. */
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
