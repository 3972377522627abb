import { modalStore } from "@zorvy/design-system/core";
import { appStore, documentHost, lazyComponent, openDialog, type Printable, runInSlices } from "@zorvy/editor-shared";
import { loadWorkbookFonts, PrintedWorkbook, type PrintPage } from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import { setPageSetup } from "@zorvy/sheet-operations";
import { action, computed, logger, observable, runInAction, service } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { conditionFinderFor } from "../conditionalFormats/ConditionalStylesStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { getSelectionDataBoundaries } from "./getSelectionDataBoundaries.ts";
import { type PrintParameters, printParametersOf, toPageSetup, toPageSetupChange } from "./printParameters.ts";

const PrintDialog = lazyComponent(() => import("./PrintDialog.tsx"), "PrintDialog");
const DIALOG_WIDTH = 1080;

/** The pages of the print preview, for the hidden window that prints them. Must be plain data. */
export interface PrintLayout {
  /** The settings that the user has changed from those of the sheets. */
  readonly choices: Partial<PrintParameters>;
  readonly fileName: string;
  readonly pages: readonly PrintPage[];
}

/** The sheets to print, and the print settings. */
interface PrintJob {
  readonly choices: Partial<PrintParameters>;
  readonly sheets: readonly number[];
  /** `undefined` unless only the selection is printed. */
  readonly areas: readonly Range[] | undefined;
}

/**
 * The print settings of the workbook, and the resulting pages. The pages are computed from the current workbook, so
 * they never contain outdated values.
 */
export class PrintSnapshotService implements Printable {
  @observable.ref accessor #choices: Partial<PrintParameters> = {};
  /** Whether the user exports a PDF file instead of printing. */
  @observable.ref accessor isDownloadMode = false;
  /** Whether fonts are being loaded or sheets measured. No page can be created before that. */
  @observable.ref accessor isLoading = false;
  #preparations = 0;
  /** Set when the pages of another window are printed. */
  @observable.ref accessor #restored: PrintLayout | undefined;
  /** The job that is being printed or exported, as the user has seen it in the dialog. */
  @observable.ref accessor #running: PrintJob | undefined;

  /** The settings of the active sheet, with the changes by the user. */
  get params(): PrintParameters {
    return { ...printParametersOf(sheetsStore.worksheet), ...this.#choices };
  }

  @computed get workbook(): PrintedWorkbook {
    const { model } = commandManager;
    const { choices, areas } = this.#job;
    return new PrintedWorkbook(model, {
      setupOf: (sheet) => {
        const worksheet = model.worksheet[sheet];
        return toPageSetup({ ...printParametersOf(worksheet), ...choices }, worksheet);
      },
      areasOf: () => areas,
      conditionsOn: (sheet) => soundConditions(conditionFinderFor(model, sheet), sheet),
      findLink: calculationStore.findLink,
      fileName: this.#restored?.fileName ?? documentHost.resourceName,
    });
  }

  @computed get pages(): readonly PrintPage[] {
    return this.#restored?.pages ?? this.workbook.pagesOf(this.#job.sheets);
  }

  print(): Promise<void> {
    return this.open();
  }

  exportPDF(): Promise<void> {
    return this.open({ isDownloadMode: true });
  }

  /** Opens the print dialog. */
  @action async open({ isDownloadMode = false } = {}): Promise<void> {
    if (!formulaBarStore.completeEdit()) return;
    this.isDownloadMode = isDownloadMode;
    this.#running = undefined;
    const options = { modalProps: { width: DIALOG_WIDTH }, onHide: () => this.#keepChoices() };
    await Promise.all([this.#prepare(), openDialog(PrintDialog, {}, options)]);
  }

  /**
   * Closes the dialog, and prints or exports the pages that it shows, regardless of later changes to settings and
   * selection.
   */
  async finish(output: () => Promise<unknown>): Promise<void> {
    const job = this.#job;
    modalStore.closeModal();
    runInAction(() => (this.#running = job));
    try {
      await output();
    } finally {
      runInAction(() => {
        if (this.#running === job) this.#running = undefined;
      });
    }
  }

  loadFonts(): Promise<void> {
    return loadWorkbookFonts(commandManager.model);
  }

  /**
   * Loads fonts and measures sheets. If several calls overlap, only the last one ends the loading state, because it
   * measures the sheets that are currently chosen.
   */
  @action async #prepare(): Promise<void> {
    const number = ++this.#preparations;
    this.isLoading = true;
    try {
      await this.loadFonts();
      await runInSlices(this.workbook.measure(this.#sheets));
    } finally {
      if (number === this.#preparations) runInAction(() => (this.isLoading = false));
    }
  }

  @action change(changes: Partial<PrintParameters>): void {
    const choices = Object.entries({ ...this.#choices, ...changes });
    // "AsInFile" isn't stored as a choice, because another sheet may have other settings.
    this.#choices = Object.fromEntries(choices.filter(([, value]) => value !== "AsInFile"));
    if (changes.printArea) void this.#prepare();
  }

  /**
   * Stores the user's print settings in the sheets. In a read-only workbook they are only kept until the window is
   * closed.
   */
  @action #keepChoices(): void {
    if (appStore.isReadonly) return;
    const { printArea, ...choices } = this.#choices;
    // The selection will be different next time.
    const isLasting = printArea && printArea !== "selection";
    commandManager.change({ actionName: "setPageSetup", isForGood: true }, (context) => {
      for (const sheet of this.#sheets) {
        const worksheet = context.model.worksheet[sheet];
        const change = worksheet && toPageSetupChange(choices, worksheet);
        if (change) setPageSetup(context, sheet, change);
      }
    });
    this.#choices = isLasting ? { printArea } : {};
  }

  captureLayout(): PrintLayout {
    return { choices: this.#job.choices, fileName: documentHost.resourceName, pages: this.pages };
  }

  /**
   * Applies a layout from another window. Returns `false`, without any change, if the workbook lacks a sheet of its
   * pages.
   */
  @action restoreLayout(layout: PrintLayout): boolean {
    // A blank page needs no sheet: the workbook may contain only charts.
    const isMissing = ({ path: [sheet], box }: PrintPage) => box.width > 0 && !commandManager.model.worksheet[sheet];
    if (layout.pages.some(isMissing)) return false;
    this.#choices = layout.choices;
    this.#restored = layout;
    return true;
  }

  get #job(): PrintJob {
    return this.#running ?? { choices: this.#choices, sheets: this.#sheets, areas: this.#selectedAreas };
  }

  get #selectedAreas(): readonly Range[] | undefined {
    const { worksheet } = sheetsStore;
    if (this.params.printArea !== "selection" || !worksheet) return undefined;
    const { selectedDrawing } = drawingsStore;
    const ranges = selectedDrawing ? selectionStore.selections.slice(0, 1) : selectionStore.selections;
    return ranges.flatMap((range) => {
      const bounds = getSelectionDataBoundaries(worksheet, range, !!selectedDrawing);
      return bounds ? [bounds] : [];
    });
  }

  get #sheets(): number[] {
    const { sheets, activeSheetIndex } = sheetsStore;
    if (this.params.printArea !== "all_sheets") return [activeSheetIndex];
    return [...sheets.keys()].filter((index) => sheetsStore.canShow(index));
  }
}

/** Prints a sheet without its conditional formats if they can't be calculated. */
function soundConditions(find: ReturnType<typeof conditionFinderFor>, sheetIndex: number): typeof find {
  let isSound = true;
  return (
    find &&
    ((row, col) => {
      try {
        return isSound ? find(row, col) : undefined;
      } catch (thrown) {
        isSound = false;
        const details = { error: toError(thrown), additional: { sheetIndex } };
        logger.error("CF calculation for print failed", "print", details);
        return undefined;
      }
    })
  );
}

export const printSnapshotService = service(PrintSnapshotService);
