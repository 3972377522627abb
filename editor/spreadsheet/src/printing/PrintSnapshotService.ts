import { modalStore } from "@zorvy/design-system/core";
import { appStore, documentHost, lazyComponent, openDialog, type Printable, runInSlices } from "@zorvy/editor-shared";
import { loadWorkbookFonts, PrintedWorkbook, type PrintPage } from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import { setPageSetup } from "@zorvy/sheet-operations";
import { action, computed, logger, observable, runInAction, service } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { conditionsOn } from "../conditionalFormats/ConditionalStylesStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { getSelectionDataBoundaries } from "./getSelectionDataBoundaries.ts";
import { type PrintParameters, parametersOf, toPageSetup, toPageSetupChange } from "./printParameters.ts";

const PrintDialog = lazyComponent(() => import("./PrintDialog.tsx"), "PrintDialog");
const DIALOG_WIDTH = 1080;

/** The pages that the user has seen, for the hidden page that prints them. It is plain data. */
export interface PrintLayout {
  /** What the user has changed of how the sheets' authors want them. */
  readonly choices: Partial<PrintParameters>;
  readonly fileName: string;
  readonly pages: readonly PrintPage[];
}

/** What is to be printed, and how. */
interface PrintJob {
  readonly choices: Partial<PrintParameters>;
  readonly sheets: readonly number[];
  /** Nothing unless only what is selected is to be printed. */
  readonly areas: readonly Range[] | undefined;
}

/**
 * How the workbook is printed, and the pages that this makes. They are worked out of the workbook as it is, so no edit
 * leaves old values in them.
 */
export class PrintSnapshotService implements Printable {
  @observable.ref accessor #choices: Partial<PrintParameters> = {};
  /** The user has asked for a PDF file, and not for paper. */
  @observable.ref accessor isDownloadMode = false;
  /** No page can be made until the fonts are there, and the sheets are measured in them. */
  @observable.ref accessor isLoading = false;
  #preparations = 0;
  /** Set where pages are printed for another window. */
  @observable.ref accessor #restored: PrintLayout | undefined;
  /** What the user has seen in the dialog, while it comes on paper or into a file. */
  @observable.ref accessor #running: PrintJob | undefined;

  /** What the active sheet says, with what the user has chosen. */
  get params(): PrintParameters {
    return { ...parametersOf(sheetsStore.worksheet), ...this.#choices };
  }

  @computed get workbook(): PrintedWorkbook {
    const { model } = commandManager;
    const { choices, areas } = this.#job;
    return new PrintedWorkbook(model, {
      setupOf: (sheet) => {
        const worksheet = model.worksheet[sheet];
        return toPageSetup({ ...parametersOf(worksheet), ...choices }, worksheet);
      },
      areasOf: () => areas,
      conditionsOn: (sheet) => soundConditions(conditionsOn(model, sheet), sheet),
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

  /** Shows the pages, and asks how they shall be. */
  @action async open({ isDownloadMode = false } = {}): Promise<void> {
    if (!formulaBarStore.completeEdit()) return;
    this.isDownloadMode = isDownloadMode;
    this.#running = undefined;
    const options = { modalProps: { width: DIALOG_WIDTH }, onHide: () => this.#keepChoices() };
    await Promise.all([this.#prepare(), openDialog(PrintDialog, {}, options)]);
  }

  /**
   * Closes the dialog, and lets the pages that it shows be printed or saved, whatever is chosen or selected meanwhile.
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

  /** Of several that are under way only the last one ends the loading, since it knows which sheets are wanted. */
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
    // What is as in the file is no choice, and another sheet may have it otherwise.
    this.#choices = Object.fromEntries(choices.filter(([, value]) => value !== "AsInFile"));
    if (changes.printArea) void this.#prepare();
  }

  /**
   * Writes into the sheets how the user wants them printed. Where nothing can be edited, that only lasts as long as the
   * page.
   */
  @action #keepChoices(): void {
    if (appStore.isReadonly) return;
    const { printArea, ...choices } = this.#choices;
    // Next time other cells are selected.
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

  /** Returns whether the workbook has the sheets of those pages. If not, nothing has changed. */
  @action restoreLayout(layout: PrintLayout): boolean {
    // A blank page needs none: the workbook may have only charts.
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

/** A sheet whose conditional formats can't be worked out is printed without them. */
function soundConditions(find: ReturnType<typeof conditionsOn>, sheetIndex: number): typeof find {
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
