import { loadDistributionFunctions } from "@zorvy/calculation";
import { DocumentKind } from "@zorvy/constants";
import { type EncodedPackage, type PackedPart, packPart } from "@zorvy/core-contracts";
import { decodeValue, type EncodedValue, type FirstRows, type PrintSnapshot } from "@zorvy/desktop-ipc";
import {
  AppLoadingState,
  appStore,
  type CapturedDocument,
  type CaptureOptions,
  captureAssets,
  DesktopService,
  desktopActions,
  documentAssets,
  isPrintPreparationRenderer,
  runInLongSlices,
  runInSlices,
  type TrackedDocument,
} from "@zorvy/editor-shared";
import type { PageListener } from "@zorvy/graphics";
import { refreshChartCaches } from "@zorvy/grid";
import { InstructionContext, setActiveSheet } from "@zorvy/sheet-operations";
import { logger } from "@zorvy/signals";
import { assertIsDefined, sleep, unwrap, VError, yieldToOtherTasks } from "@zorvy/utils";
import {
  packModel,
  type SpreadsheetModel,
  SpreadsheetPackage,
  unpackWorkbook,
  type WorkbookPiece,
} from "@zorvy/workbook";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { rowHeightFitting } from "../calculation/RowHeightFitting.ts";
import { editedWorkbook, formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commentPopupStore } from "../comments/CommentPopupStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { workbookOpening } from "../grid/WorkbookOpening.ts";
import { type PrintLayout, printSnapshotService } from "../printing/PrintSnapshotService.ts";
import { prepareToPrint, renderWorkbook } from "../printing/renderWorkbook.ts";
import { fitsEmptyCells } from "../selection/fitsEmptyCells.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** Opens workbooks and writes them back to their packages. */
export class SpreadsheetDesktopService extends DesktopService {
  #package: SpreadsheetPackage | undefined;
  /** The compressed sheets and shared strings of the last capture, which are reused if they haven't changed. */
  readonly #packedParts = new WeakMap<Iterable<Uint8Array>, PackedPart>();

  constructor() {
    super(DocumentKind.XLS);
  }

  override init(): void {
    super.init();
    desktopActions.onSave(() => formulaBarStore.writeEdit());
  }

  protected override async open(): Promise<TrackedDocument> {
    const [pieces] = await (isPrintPreparationRenderer()
      ? Promise.all([this.#receiveCaptured(), loadDistributionFunctions()])
      : Promise.all([this.#receiveConverted(), loadDistributionFunctions(), this.#showBeginning()]));
    appStore.appLoadingState = AppLoadingState.Chunks;
    const { model, source } = await runInLongSlices(unpackWorkbook(pieces)).catch((error) => {
      appStore.initError = "TRANSFORMATOR_FAILED";
      throw error;
    });
    this.#package = new SpreadsheetPackage(model, source);
    this.loadTimingMarks.mark("spreadsheetModelReady");
    logger.info("The workbook is in its page", "desktop", { additional: { time: Date.now() } });
    // Painting all cells blocks the renderer, so it runs in a task of its own.
    await yieldToOtherTasks();
    await workbookOpening.show(model);
    return editedWorkbook;
  }

  /**
   * Captures the workbook for saving. The model is immutable, so edits can continue meanwhile. Parts are compressed in
   * the renderer, because the XML of a large sheet would be too large for a single message.
   */
  override async capture({ isInBackground, signal }: CaptureOptions = {}): Promise<CapturedDocument> {
    // `desktopActions.onSave` has already written the edited text, and the user may have continued typing.
    if (!isInBackground && !desktopActions.isSaving) formulaBarStore.completeEdit();
    await calculationStore.finish();
    if (!isInBackground) await rowHeightFitting.finish();
    // Otherwise a later change that is merged into the last undo step would count as saved.
    if (!isInBackground) commandManager.finishGrouping();
    const model = withActiveSheet(isInBackground ? formulaBarStore.modelWithText : commandManager.model);
    const { currentPoint: point } = commandManager;
    assertIsDefined(this.#package, "There is no package yet");
    const written = await runInSlices(refreshChartCaches(model, this.#package.opened)).catch((error) => {
      // Outdated values in a chart are better than a workbook that can't be saved.
      logger.error("Unable to refresh the values of charts", "desktop", { error });
      return model;
    });
    const snapshot: EncodedPackage = Object.create(null);
    for (const [path, part] of Object.entries(await runInSlices(this.#package.fromModelDeferred(written)))) {
      signal?.throwIfAborted();
      if (Symbol.iterator in part) {
        const packed = this.#packedParts.get(part) ?? (await packPart(part, signal));
        this.#packedParts.set(part, packed);
        snapshot[path] = packed;
      } else snapshot[path] = part;
    }
    // Joining the last part and serializing the message would block the renderer for too long in one task.
    await sleep(0);
    return { snapshot, ...(await captureAssets(snapshot, documentAssets())), point };
  }

  protected override get unsentComments(): string[] {
    return commentPopupStore.unsentTexts;
  }

  protected override restoreUnsentComments(texts: readonly string[]): void {
    commentPopupStore.restoreUnsent(texts);
    void commentPopupStore.openPopup();
  }

  protected override showUnsentComment(): void {
    void commentPopupStore.showUnsent();
  }

  protected override canTakeTypedText(text?: string): boolean {
    return text !== undefined && super.canTakeTypedText(text) && fitsEmptyCells(text);
  }

  /** The hidden window that prints gets the model itself, in the same pieces that a worker sends. */
  protected override async captureForPrint(): Promise<PrintSnapshot> {
    await prepareToPrint();
    const parameters = printSnapshotService.captureLayout();
    const pieces = await runInSlices(packModel(commandManager.model));
    const named = pieces.map(({ kind, path, bytes }, index) => [JSON.stringify([index, kind, path]), bytes]);
    // Only this renderer has the pictures that the user has inserted.
    const inserted = documentAssets().assets.filter(({ reference }) => reference.userId !== undefined);
    const stubs = inserted.map(({ id, reference }) => [id, { t_: "asset", ...reference }]);
    const { assets } = await captureAssets(Object.fromEntries(stubs), documentAssets());
    return { snapshot: Object.fromEntries(named), assets, parameters };
  }

  override renderPdf(
    title: string,
    signal?: AbortSignal,
    layout?: unknown,
    onPage?: PageListener,
  ): Promise<Blob | undefined> {
    return renderWorkbook(title, signal, layout as PrintLayout | undefined, onPage);
  }

  async #receiveConverted(): Promise<WorkbookPiece[]> {
    const answer = await this.loadTimingMarks.receive(() => this.conversion.request("openSpreadsheet", null));
    if (!answer.ok) appStore.initError = "DOWNLOAD_FAILED";
    return unwrap(answer, (reason) => new VError(`The workbook can't be read: ${reason}`));
  }

  /**
   * Shows the first screen of a long sheet before the rest is loaded. A failure doesn't prevent the workbook from
   * opening.
   */
  async #showBeginning(): Promise<void> {
    try {
      const [answer] = await Promise.all([this.api.Beginning.ask(), loadDistributionFunctions()]);
      if (!answer.ok || !answer.payload) return;
      const { pieces, rows } = decodeValue(answer.payload as EncodedValue<FirstRows>);
      const { model } = await runInSlices(unpackWorkbook(pieces));
      await workbookOpening.show(model, [rows[0], rows[1] - 1]);
    } catch (error) {
      logger.warn("The beginning of the workbook can't be shown", "desktop", { error });
    }
  }

  async #receiveCaptured(): Promise<WorkbookPiece[]> {
    const snapshot = unwrap(await this.loadTimingMarks.requestFile(this.api), () => new VError("Unable to open file"));
    return Object.entries(snapshot).map(([name, bytes]) => {
      const [, kind, path] = JSON.parse(name);
      return { kind, path, bytes: bytes as Uint8Array };
    });
  }
}

/**
 * Returns the model with the current sheet as the active one, for the next time it is opened. Switching sheets isn't an
 * edit, so only the saved copy contains it.
 */
function withActiveSheet(model: SpreadsheetModel): SpreadsheetModel {
  const context = new InstructionContext(model, sheetContext);
  setActiveSheet(context, sheetsStore.activeSheetIndex);
  return context.finish()?.model ?? model;
}
