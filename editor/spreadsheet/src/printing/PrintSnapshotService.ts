import { lazyComponent, openDialog, type Printable } from "@zorvy/editor-shared";
import { loadWorkbookFonts, PrintedWorkbook, type PrintPage } from "@zorvy/grid";
import { action, computed, observable, runInAction, service } from "@zorvy/signals";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { conditionsOn } from "../conditionalFormats/ConditionalStylesStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type PrintParameters, toPageSetup, usualParameters } from "./printParameters.ts";

const PrintDialog = lazyComponent(() => import("./PrintDialog.tsx"), "PrintDialog");
const DIALOG_WIDTH = 1080;

/** The pages that the user has seen, for the hidden page that prints them. It is plain data. */
export interface PrintLayout {
  readonly params: PrintParameters;
  readonly pages: readonly PrintPage[];
}

/**
 * How the workbook is printed, and the pages that this makes. They are worked out of the workbook as it is, so no edit leaves
 * old values in them.
 */
export class PrintSnapshotService implements Printable {
  @observable.ref accessor params = usualParameters;
  /** The user has asked for a PDF file, and not for paper. */
  @observable.ref accessor isDownloadMode = false;
  /** No page can be made until the fonts are there. */
  @observable.ref accessor isLoading = false;
  /** Set where pages are printed for another window. */
  @observable.ref accessor #restoredPages: readonly PrintPage[] | undefined;

  @computed get workbook(): PrintedWorkbook {
    const { model } = commandManager;
    return new PrintedWorkbook(model, toPageSetup(this.params), (sheet) => conditionsOn(model, sheet));
  }

  @computed get pages(): readonly PrintPage[] {
    return this.#restoredPages ?? this.workbook.pagesOf(this.#sheets);
  }

  print(): Promise<void> {
    return this.open();
  }

  exportPDF(): Promise<void> {
    return this.open({ isDownloadMode: true });
  }

  /** Shows the pages, and asks how they shall be. */
  @action async open({ isDownloadMode = false } = {}): Promise<void> {
    formulaBarStore.completeEdit();
    this.isDownloadMode = isDownloadMode;
    await Promise.all([this.loadFonts(), openDialog(PrintDialog, {}, { modalProps: { width: DIALOG_WIDTH } })]);
  }

  @action async loadFonts(): Promise<void> {
    this.isLoading = true;
    await loadWorkbookFonts(commandManager.model).finally(() => runInAction(() => (this.isLoading = false)));
  }

  @action change(changes: Partial<PrintParameters>): void {
    this.params = { ...this.params, ...changes };
  }

  captureLayout(): PrintLayout {
    return { params: this.params, pages: this.pages };
  }

  /** Answers whether the workbook has the sheets of those pages. If not, nothing has changed. */
  @action restoreLayout({ params, pages }: PrintLayout): boolean {
    // A blank page needs none: the workbook may have only charts.
    if (pages.some(({ path: [sheet], box }) => box.width > 0 && !commandManager.model.worksheet[sheet])) return false;
    this.params = params;
    this.#restoredPages = pages;
    return true;
  }

  get #sheets(): number[] {
    const { sheets, activeSheetIndex } = sheetsStore;
    if (this.params.printArea === "this_sheet") return [activeSheetIndex];
    return [...sheets.keys()].filter((index) => sheetsStore.canShow(index));
  }
}

export const printSnapshotService = service(PrintSnapshotService);
