import { textMeasurer } from "@zorvy/graphics";
import { computeSheetRowHeights, rowFitter } from "@zorvy/grid";
import { AtomMap, Initable, observable, reaction, service } from "@zorvy/signals";
import { runToEnd, sleep } from "@zorvy/utils";
import { type WorksheetNode, walkChanges } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { topLeftOfFile } from "./fileView.ts";

/** So many rows are measured before a sheet is first seen. The others follow while the user looks at it. */
const FIRST_ROWS = 80;
/** Of the rows that an edit has changed, so many are measured with it, and the others after it. */
const MOST_AT_ONCE = 200;
/** How long the page may be held at once. The user has other things to wait for. */
const SLICE_MS = 6;
const NONE: ReadonlyMap<number, number> = new Map();

/** The rows that are higher than their file says, as their texts need it. Many programs leave these heights to the reader. */
export class FittedRowsStore extends Initable {
  /** In pixels, by the ids of the sheets. */
  readonly #heights = new AtomMap<number, ReadonlyMap<number, number>>();
  /** Another number when texts have other widths than before. */
  @observable.ref accessor #fontGeneration = 0;
  /** Counts the measurings of whole sheets. The last one makes those before it needless. */
  #run = 0;

  override init(): void {
    super.init();
    textMeasurer.familyChanged(() => this.#fontGeneration++);
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    reaction(
      () => [
        sheetsStore.activeSheetId,
        sheetsStore.worksheet?.cols,
        commandManager.model.styleSheet,
        this.#fontGeneration,
      ],
      () => void this.#measure(),
      // Each edit makes another list of the same.
      { fireImmediately: true, equals: (now, before) => now.every((part, at) => part === before[at]) },
    );
    this.onDestroy(() => this.#run++);
  }

  /** The heights that rows of the active sheet need, by their indexes. */
  get heights(): ReadonlyMap<number, number> {
    return this.#heights.get(sheetsStore.activeSheetId) ?? NONE;
  }

  async #measure(): Promise<void> {
    const run = ++this.#run;
    const { worksheet, activeSheetIndex: sheet, activeSheetId: id } = sheetsStore;
    const last = worksheet?.sheetData.usedArea?.[2] ?? -1;
    if (!worksheet || last < 0) return;
    const { model } = commandManager;
    const [top] = topLeftOfFile(worksheet);
    const end = Math.min(top + FIRST_ROWS, last);
    if (!this.#heights.get(id)) this.#heights.set(id, runToEnd(computeSheetRowHeights(model, sheet, [top, end])));
    const task = computeSheetRowHeights(model, sheet, [0, last]);
    let step = task.next();
    for (let start = performance.now(); !step.done; step = task.next()) {
      if (performance.now() - start < SLICE_MS) continue;
      await sleep(0);
      if (run !== this.#run) return;
      start = performance.now();
    }
    this.#set(id, step.value);
    const now = commandManager.model.worksheet[sheet];
    if (now && now.sheetData !== worksheet.sheetData) this.#refit(id, sheet, worksheet, now);
  }

  #follow({ before, model }: CommittedChange): void {
    const { activeSheetIndex: sheet, activeSheetId: id } = sheetsStore;
    const [old, now] = [before.worksheet[sheet], model.worksheet[sheet]];
    if (old && now && old.sheetData !== now.sheetData) this.#refit(id, sheet, old, now);
  }

  /** Measures the rows whose cells aren't as they were. */
  #refit(id: number, sheet: number, old: WorksheetNode, now: WorksheetNode): void {
    const known = this.#heights.get(id) ?? NONE;
    const { mayGrow, heightOf } = rowFitter(commandManager.model, sheet);
    const rows = new Set<number>();
    walkChanges(old.sheetData, now.sheetData, (row, col) => {
      if (known.has(row) || mayGrow(row, col)) rows.add(row);
    });
    if (!rows.size) return;
    const heights = new Map(known);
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
