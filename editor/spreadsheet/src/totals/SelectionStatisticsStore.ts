/*
 * Computes the statistics of the selected cells in slices, so that large selections don't block
 * the page. A reaction to changes of the workbook, sheet or selection starts a run after a pause.
 * The run walks the selected ranges in blocks of rows, feeds numbers to a `NumberSummary` and
 * counts all filled cells itself. A newer run makes older ones stale: they stop at their next
 * block and their results are dropped.
 */
import { runInSlices } from "@zorvy/editor-shared";
import { numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { cellFormatOf, localFormatCode, styleAt } from "@zorvy/sheet-operations";
import { Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { NumberSummary } from "./NumberSummary.ts";

/** The available statistics of the selection. */
export type Statistic = "sum" | "average" | "min" | "max" | "anyCount" | "numericCount";

/** The number of rows that are processed before checking the time. */
const ROWS_PER_STEP = 500;
/** In milliseconds. While the selection keeps changing, no statistics are calculated. */
const PAUSE_MS = 80;

/** Calculates statistics of the visible selected values in the background. */
export class SelectionStatisticsStore extends Initable {
  /** The formatted results. Empty for a single cell. */
  @observable.ref accessor results: Partial<Record<Statistic, string>> = {};
  /**
   * The number of the latest run. A run that holds a smaller number is stale.
   */
  #run = 0;

  override init(): void {
    super.init();
    reaction(
      () => [commandManager.changedAt, sheetsStore.activeSheetId, selectionStore.selections],
      () => void this.#count(),
      { delay: PAUSE_MS, fireImmediately: true },
    );
  }

  async #count(): Promise<void> {
    const run = ++this.#run;
    const results = await runInSlices(this.#resultsUnless(() => run !== this.#run));
    // Checked again because another run may have started before the awaited result arrives. An
    // empty object is truthy and therefore clears the previous results.
    if (results && run === this.#run) runInAction(() => (this.results = results));
  }

  /** Returns `undefined` if the selection has changed in the meantime. */
  *#resultsUnless(isStale: () => boolean): Task<Partial<Record<Statistic, string>> | undefined> {
    const { worksheet } = sheetsStore;
    if (!worksheet || selectionStore.isOneCellSelected) return {};
    const { sheetData: cells } = worksheet;
    // The last used row, or -1 on an empty sheet, in which case the loop over the rows never
    // starts.
    const last = cells.usedArea?.[2] ?? -1;
    const { rs, cs } = gridDataStore;
    const seen = new Set<number>();
    const isMulti = selectionStore.isMultiselection;
    const { styleSheet, workbook } = commandManager.model;
    const options = { locale: getLocale(), date1904: workbook.workbookPr?.date1904 ?? false };
    const codeOf = (style: number) => localFormatCode(cellFormatOf(styleSheet, style), options.locale);
    const numbers = new NumberSummary({ ...options, codeOf });
    let anyCount = 0;
    for (const [top, left, bottom, right] of selectionStore.selections) {
      // A negative `bottom` means that the range has no lower end, so it stops at the last used
      // row. If that is 1199, a whole column is processed as rows 0 to 499, 500 to 999 and 1000 to
      // 1199.
      const end = bottom < 0 ? last : Math.min(bottom, last);
      for (let first = Math.max(top, 0); first <= end; first += ROWS_PER_STEP) {
        cells.walk(
          [first, left, Math.min(first + ROWS_PER_STEP - 1, end), right],
          (row, column) => {
            const kind = cells.kindAt(row, column);
            if (kind <= CellKind.Blank || rs.isHidden(row) || cs.isHidden(column)) return;
            // Selected ranges can overlap.
            const key = row * 16_384 + column;
            // Keys are unique because a sheet has 16,384 columns: row 2, column 5 gives 32,773. A
            // single range can't contain a cell twice, so it saves the memory for the set.
            if (isMulti && seen.has(key)) return;
            if (isMulti) seen.add(key);
            anyCount++;
            // Texts and other values count in `anyCount` but don't reach the summary.
            if (kind === CellKind.Number) numbers.add(cells.numberAt(row, column), styleAt(worksheet, row, column));
          },
          { byColumns: true },
        );
        yield;
        // The selection may have changed while the task was suspended at `yield`, so this is
        // checked before more cells are read.
        if (isStale()) return undefined;
      }
    }
    if (!anyCount) return {};
    const count = (value: number) => numberFormatterOf("#,##0", options)(value).value;
    // Without numbers, `texts` is empty and spreading the count 0 adds nothing, so `anyCount` is
    // the only result.
    return {
      ...numbers.texts,
      anyCount: count(anyCount),
      ...(numbers.count && { numericCount: count(numbers.count) }),
    };
  }
}

export const selectionStatisticsStore = service(SelectionStatisticsStore);
