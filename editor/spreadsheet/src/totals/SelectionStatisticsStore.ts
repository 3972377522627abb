import { runInSlices } from "@zorvy/editor-shared";
import { numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { cellFormatAt, localFormatCode } from "@zorvy/sheet-operations";
import { Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** What can be said of the selected values. */
export type Statistic = "sum" | "average" | "min" | "max" | "anyCount" | "numericCount";

/** So many rows are counted between two looks at the clock. */
const ROWS_PER_STEP = 500;
/** While a selection grows, nothing is counted. */
const PAUSE_MS = 80;

/** Counts the selected values that aren't hidden, beside the user's work. */
export class SelectionStatisticsStore extends Initable {
  /** As texts. Nothing for a lone cell. */
  @observable.ref accessor results: Partial<Record<Statistic, string>> = {};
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
    if (results && run === this.#run) runInAction(() => (this.results = results));
  }

  /** Nothing once another selection has made them needless. */
  *#resultsUnless(isStale: () => boolean): Task<Partial<Record<Statistic, string>> | undefined> {
    const { worksheet, activeSheetIndex: sheet } = sheetsStore;
    if (!worksheet || selectionStore.isOneCellSelected) return {};
    const { sheetData: cells } = worksheet;
    const last = cells.usedArea?.[2] ?? -1;
    const { rs, cs } = gridDataStore;
    const seen = new Set<number>();
    const isMulti = selectionStore.isMultiselection;
    let [sum, min, max, numericCount, anyCount] = [0, Infinity, -Infinity, 0, 0];
    let format: [row: number, column: number] | undefined;
    for (const [top, left, bottom, right] of selectionStore.selections) {
      const end = bottom < 0 ? last : Math.min(bottom, last);
      for (let first = Math.max(top, 0); first <= end; first += ROWS_PER_STEP) {
        cells.walk(
          [first, left, Math.min(first + ROWS_PER_STEP - 1, end), right],
          (row, column) => {
            const kind = cells.kindAt(row, column);
            if (kind <= CellKind.Blank || rs.isHidden(row) || cs.isHidden(column)) return;
            // Ranges may lie over each other.
            const key = row * 16_384 + column;
            if (isMulti && seen.has(key)) return;
            if (isMulti) seen.add(key);
            anyCount++;
            if (kind !== CellKind.Number) return;
            const value = cells.numberAt(row, column);
            format ??= [row, column];
            numericCount++;
            sum += value;
            min = Math.min(min, value);
            max = Math.max(max, value);
          },
          { byColumns: true },
        );
        yield;
        if (isStale()) return undefined;
      }
    }
    const code = format
      ? localFormatCode(cellFormatAt(commandManager.model, [sheet, ...format]), getLocale())
      : "General";
    const options = { locale: getLocale(), date1904: commandManager.model.workbook.workbookPr?.date1904 ?? false };
    const show = (value: number) => numberFormatterOf(code, options)(Number(value.toPrecision(15))).value;
    const count = (value: number) => value.toLocaleString(getLocale());
    const ofNumbers = numericCount > 0 && {
      sum: show(sum),
      average: show(sum / numericCount),
      min: show(min),
      max: show(max),
    };
    return anyCount
      ? { ...ofNumbers, anyCount: count(anyCount), ...(numericCount > 0 && { numericCount: count(numericCount) }) }
      : {};
  }
}

export const selectionStatisticsStore = service(SelectionStatisticsStore);
