import type { DocumentKind } from "@zorvy/constants";
import { assetIdOfStub } from "@zorvy/core-contracts";
import { toastStore } from "@zorvy/design-system/core";
import {
  type Answer,
  type AssetReference,
  bindPageTable,
  DirtyState,
  desktopUpdateNoticeStore,
  editorWindowChannels,
  FileInfoKind,
  LoadTimingMarks,
  type PageMark,
  type PrintSnapshot,
  pageConnection,
  pickClientSettings,
  pickUserSettings,
  registerHandlers,
  reportOpeningMeasurements,
  SAVE_HAS_PRIORITY,
  supportReportStore,
  type TransferStage,
} from "@zorvy/desktop-ipc";
import { assetManager, type PageListener } from "@zorvy/graphics";
import { compareShallow, computed, logger, observable, reaction, when } from "@zorvy/signals";
import { err, ok, splitExtension, unwrap, VError } from "@zorvy/utils";
import { pendingEdits } from "../actions/PendingEdits.ts";
import { AppLoadingState, appStore, DeadlockReason } from "../app/AppStore.ts";
import { DocumentHost, documentHost, type SaveState } from "../host/DocumentHost.ts";
import { localSession } from "../host/LocalSession.ts";
import { desktopPrintHooks, isPrintPreparationRenderer } from "../printing/desktopPrintHooks.ts";
import { printExecutor } from "../printing/PrintExecutor.ts";
import { renderForExport, savePdf } from "../printing/savePdf.tsx";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import { CurrentUser } from "./CurrentUser.ts";
import { captureInPause } from "./captureInPause.ts";
import { type CapturedDocument, DocumentSave } from "./DocumentSave.ts";
import { FileConversionChannel } from "./FileConversionChannel.ts";
import { InputBeforeLoad } from "./InputBeforeLoad.ts";
import { t } from "./messages.ts";
import { SaveTracker, type TrackedDocument } from "./SaveTracker.ts";

const transferMarks: Readonly<Record<TransferStage, PageMark>> = {
  begin: "snapshotTransferStart",
  decoding: "snapshotDecodeStart",
  decoded: "snapshotDecoded",
};

/** In milliseconds: how long closing a window waits for pictures that its file lacks. */
const PICTURE_TIMEOUT_MS = 3000;

export interface CaptureOptions {
  /** Cancels the capture, which then rejects with the reason of the signal. */
  signal?: AbortSignal;
  /**
   * Aborted by a change of the document. The capture then rejects if it would have to start again. Without this signal,
   * the capture blocks the renderer if necessary.
   */
  change?: AbortSignal;
  /** Whether the capture must not affect the user: the edit of a cell and the current undo step continue. */
  isInBackground?: boolean;
  /** How long the capture may block the renderer at once while the user continues to work. */
  maxBlockingMs?: number;
}

/**
 * The part of the desktop application in the renderer. It loads the file of the window, provides the document when the
 * main process saves it, and tracks the state of the file. Each editor implements how its documents are opened and
 * captured.
 */
export abstract class DesktopService extends DocumentHost {
  readonly api = bindPageTable(editorWindowChannels());
  readonly loadTimingMarks = new LoadTimingMarks((report) => void reportOpeningMeasurements(this.api, report));
  /** The channel for the contents of the file. Its first transfer is the document itself. */
  readonly conversion: FileConversionChannel;
  readonly #user = new CurrentUser(this.api);
  @observable.ref accessor #hasFile = true;
  /**
   * Whether the main process considers the document changed. That includes restored recovery copies, and documents
   * whose file was deleted.
   */
  @observable.ref accessor #isDirtyForMain = false;
  @observable.ref accessor #saveTracker: SaveTracker | undefined;
  readonly #save = new DocumentSave({
    api: this.api,
    capture: () => this.capture(),
    noteSaved: () => this.#noteSaved(),
  });
  /**
   * Resolves when the document is loaded and contains everything that was typed in the meantime, or when loading has
   * failed.
   */
  #loading: Promise<void> | undefined;

  constructor(kind: DocumentKind) {
    super(kind);
    this.conversion = new FileConversionChannel(kind, (stage) => this.loadTimingMarks.mark(transferMarks[stage]));
  }

  override get isSaving(): boolean {
    return this.#save.isRunning;
  }

  @computed override get saveState(): SaveState | undefined {
    const { stage, isRunning } = this.#save;
    if (isRunning && stage !== "asking") return "saving";
    const isDirty = this.#isDirtyForMain || this.#saveTracker?.isDirty;
    // The file lacks the changes of its recovery copy, and the user hasn't chosen between them yet.
    if (fileRecoveryChoiceStore.isPending) return isDirty ? "changed" : undefined;
    if (!isDirty && this.#hasFile) return "saved";
    if (stage === "failed") return "failed";
    return isDirty ? "changed" : undefined;
  }

  /** Loads the document of the window's file. Rejects if that fails. */
  protected abstract open(): Promise<TrackedDocument>;

  /**
   * Returns the document for writing, including text that is still being edited. The result must not change afterwards.
   */
  abstract capture(options?: CaptureOptions): Promise<CapturedDocument>;

  /**
   * Returns the document as a PDF file, or `undefined` if the signal was aborted. The hidden window that prints passes
   * the `parameters` of `captureForPrint`. An editor without this method can neither export nor print.
   */
  renderPdf?(
    title: string,
    signal?: AbortSignal,
    parameters?: unknown,
    onPage?: PageListener,
  ): Promise<Blob | undefined>;

  /** Comments that the user has typed but not sent. Observed. */
  protected get unsentComments(): string[] {
    return [];
  }

  /** Restores unsent comments from a recovery copy. */
  protected restoreUnsentComments?(texts: readonly string[]): void;

  /** Moves the focus to the field with an unsent comment. */
  protected showUnsentComment?(): void;

  /**
   * Whether `text`, or any text, that was typed before the document could be edited can be inserted at the caret or
   * active cell. Otherwise, it would replace something or end up in the wrong place.
   */
  protected canTakeTypedText(_text?: string): boolean {
    return !appStore.isReadonly;
  }

  /**
   * Returns the document and the parameters for the hidden window that prints it. The main process forwards both
   * unread.
   */
  protected async captureForPrint(): Promise<PrintSnapshot> {
    const { snapshot, assets } = await this.capture();
    return { snapshot, assets, parameters: null };
  }

  override init(): void {
    super.init();
    const removeReason = appStore.registerReadonlyDependency(
      "local-file-write-access",
      () => !this.hasWriteAccess,
      t("no_write_access"),
    );
    this.onDestroy(removeReason);
    this.onDestroy(this.conversion);
    this.onDestroy(this.#user);
    this.#user.runInit();
    this.onDestroy(this.loadTimingMarks.observeBrowser());
    this.onDestroy(this.#answerMainProcess());
    fileRecoveryChoiceStore.connect(this.api);
    supportReportStore.connect(this.api);
    desktopUpdateNoticeStore.connect(this.api);
    printExecutor.hooks = desktopPrintHooks(this.api, () => this.exportPDF());
    if (isPrintPreparationRenderer()) void this.#announcePrintRenderer();
    pageConnection.onReconnected(() => this.#catchUp());
    this.#loading = this.#load();
  }

  /** Returns the contents of an asset that isn't stored in this renderer. */
  async getAsset(reference: AssetReference): Promise<Uint8Array | undefined> {
    const answer =
      reference.userId === undefined && !isPrintPreparationRenderer()
        ? await this.conversion.request("asset", reference.index)
        : await this.api.Asset.ask(reference);
    return (answer.ok && answer.payload) || undefined;
  }

  override getUserSettings() {
    return payloadOf(this.api.GetUserSettings.ask());
  }

  override setUserSettings(changes: Record<string, unknown>) {
    return payloadOf(this.api.SetUserSettings.ask(pickUserSettings(changes)));
  }

  override getResourceSettings() {
    return payloadOf(this.api.GetResourceSettings.ask());
  }

  override setResourceSettings(changes: Record<string, unknown>) {
    return payloadOf(this.api.SetResourceSettings.ask(pickClientSettings(changes)));
  }

  override async exportPDF(): Promise<boolean> {
    return this.#mayRender() && savePdf(this.api);
  }

  override async print(): Promise<void> {
    if (!this.#mayRender()) return;
    await printExecutor.execute(() => this.renderPdf!(this.#title));
  }

  #mayRender(): boolean {
    return !!this.renderPdf && appStore.isDocumentLoaded && !fileRecoveryChoiceStore.requestChoice();
  }

  get #title(): string {
    return splitExtension(this.resourceName).stem;
  }

  #answerMainProcess(): () => void {
    return registerHandlers(this.api, {
      Id: (fileId, ok) => {
        logger.extendFields({ fileId });
        return ok();
      },
      UserName: (name, ok) => {
        this.#user.systemName = name;
        return ok();
      },
      FileInfo: (info, ok) => {
        if (info.infoType === FileInfoKind.NAME) this.resourceName = info.filename;
        else this.#isDirtyForMain = info.isDirty;
        return ok();
      },
      ShowUnsentComment: (_, ok) => {
        this.showUnsentComment?.();
        return ok();
      },
      FinishEdits: (_, ok) => this.#finishEdits().then(ok),
      TriggerSave: async (saveType) => {
        await this.#loading;
        const tracker = this.#saveTracker;
        return tracker ? this.#save.run(saveType, tracker) : err("Editor model is not ready");
      },
      SaveQuestion: (isOpen, ok) => {
        this.#save.setAsking(isOpen);
        return ok();
      },
      TriggerExportPDF: async (_, ok, fail) => ((await this.exportPDF()) ? ok() : fail("Unable to export PDF")),
      RenderPDF: () => renderForExport((signal, onPage) => this.renderPdf!(this.#title, signal, undefined, onPage)),
      TriggerPrint: (_, ok) => this.print().then(ok),
      CapturePrintSnapshot: () => this.#capturePrintSnapshot(),
      RenderPrintPDF: (parameters) => this.#preparePrintPDF(parameters),
      Asset: async (reference, ok, fail) => {
        const source = assetManager.getAsset(assetIdOfStub(reference))?.source;
        const id = [reference.userId, reference.index].filter((part) => part !== undefined).join(":");
        return source ? ok(new Uint8Array(await source.arrayBuffer())) : fail(`No such asset with id ${id}`);
      },
      CaptureRecoverySnapshot: async (isUrgent, ok, fail) => {
        const document = this.#saveTracker?.document;
        if (!document) return fail("Editor model is not ready");
        const save = new AbortController();
        const stopWatching = reaction(
          () => this.#save.stage === "capturing",
          (isCapturing) => isCapturing && save.abort(),
          { fireImmediately: true },
        );
        const capture = (options?: CaptureOptions) =>
          this.capture({ ...options, signal: save.signal, isInBackground: true });
        try {
          const { snapshot, assets } = await (isUrgent ? capture() : captureInPause(document, capture));
          return ok({ snapshot, assets });
        } catch (error) {
          if (save.signal.aborted) return fail(SAVE_HAS_PRIORITY);
          logger.error("Unable to capture recovery snapshot", "desktop", { error });
          return fail("Unable to capture recovery snapshot");
        } finally {
          stopWatching();
        }
      },
    });
  }

  async #capturePrintSnapshot(): Promise<Answer<PrintSnapshot>> {
    if (isPrintPreparationRenderer()) return err("Printing renderer cannot capture another job");
    try {
      return ok(await this.captureForPrint());
    } catch (error) {
      logger.error("Unable to capture print snapshot", "desktop", { error });
      return err("Unable to capture print snapshot");
    }
  }

  /** Reports that the message handlers are ready. The document is loaded later; `#preparePrintPDF` waits for it. */
  async #announcePrintRenderer(): Promise<void> {
    try {
      const answer = await this.api.PrintRendererReady.ask();
      if (!answer.ok)
        logger.warn("Print renderer readiness rejected", "desktop", { additional: { reason: answer.error } });
    } catch (error) {
      logger.warn("Unable to announce print renderer readiness", "desktop", { error });
    }
  }

  async #preparePrintPDF(parameters: unknown): Promise<Answer<Uint8Array>> {
    if (!isPrintPreparationRenderer()) return err("PDF preparation requires an isolated renderer");
    await when(() => appStore.isDocumentLoaded || appStore.isDeadlocked);
    try {
      const pdf = await this.renderPdf?.(this.#title, undefined, parameters);
      return pdf?.size ? ok(new Uint8Array(await pdf.arrayBuffer())) : err("PDF preparation returned no pages");
    } catch (error) {
      logger.error("PDF preparation failed", "desktop", { error });
      return err("PDF preparation failed");
    }
  }

  async #load(): Promise<void> {
    this.loadTimingMarks.mark("bootstrapStart");
    appStore.appLoadingState = AppLoadingState.Start;
    const earlyInput = new InputBeforeLoad({
      canTakeTypedText: (text) => this.canTakeTypedText(text),
      reportDirty: (isDirty) => this.#reportDirty(isDirty),
    });
    this.onDestroy(earlyInput);
    earlyInput.runInit();
    try {
      const [document, unsentComments] = await Promise.all([
        this.open(),
        this.#startSession(),
        fileRecoveryChoiceStore.load(),
      ]);
      this.#saveTracker = new SaveTracker(document, this.api);
      this.onDestroy(this.#saveTracker);
      this.#saveTracker.runInit();
      this.runInDestroyScope(() =>
        reaction(
          () => this.unsentComments,
          () => this.#reportUnsentComments(),
          { equals: compareShallow },
        ),
      );
      appStore.appLoadingState = AppLoadingState.Complete;
      localSession.finishLoading();
      if (unsentComments.length) this.restoreUnsentComments?.(unsentComments);
      await earlyInput.release();
      this.loadTimingMarks.mark("editorReady");
    } catch (error) {
      logger.error("Unable to open the document", "desktop", { error });
      appStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
      earlyInput.discard();
    }
    // The held keys may not have changed anything.
    if (earlyInput.hasEdits) this.#reportDirty(!!this.#saveTracker?.isDirty);
  }

  /**
   * Waits for pending edits, and then reports the state of the document to the main process. Until then the document
   * counts as changed, because the main process doesn't wait indefinitely.
   */
  async #finishEdits(): Promise<void> {
    const tracker = this.#saveTracker;
    if (pendingEdits.hasAny || tracker?.awaitsPicture) this.#reportDirty(true);
    await pendingEdits.finish();
    if (tracker?.awaitsPicture) {
      await when(() => !tracker.awaitsPicture, { timeout: PICTURE_TIMEOUT_MS }).catch(() => {});
      // If a picture doesn't arrive, the user decides whether to close the window.
      if (tracker.awaitsPicture) return;
    }
    await tracker?.report();
  }

  #reportDirty(isDirty: boolean): void {
    this.api.FileStateChanged.ask(isDirty ? DirtyState.DIRTY : DirtyState.CLEAN).catch(() => {});
  }

  /** Starts the session. Returns the unsent comments of the recovery copy. */
  async #startSession(): Promise<readonly string[]> {
    const { unsentComments = [] } = await this.#askFileInfo();
    localSession.start();
    await this.#askWriteAccess();
    return unsentComments;
  }

  async #askWriteAccess(): Promise<void> {
    this.hasWriteAccess = (await this.api.WriteAccess.ask()).ok;
  }

  async #askFileInfo() {
    const info = unwrap(await this.api.FileInitInfo.ask(), () => new VError("Cannot get file name"));
    const { filename, userName, hasFile = true, isDirty = false } = info;
    this.resourceName = filename;
    this.#hasFile = hasFile;
    this.#isDirtyForMain = isDirty;
    if (userName) this.#user.systemName = userName;
    return info;
  }

  #reportUnsentComments(): void {
    const { unsentComments } = this;
    if (!unsentComments.length) toastStore.close("unsent-comment");
    this.api.UnsentCommentsChanged.ask(unsentComments).catch(() => {});
  }

  /**
   * Synchronizes the state after the connection was interrupted, because messages may have been lost in both
   * directions.
   */
  async #catchUp(): Promise<void> {
    // The connection was interrupted for so long that loading the document has failed.
    if (appStore.isStopped && !appStore.isDocumentLoaded) return location.reload();
    if (this.#saveTracker) this.#reportUnsentComments();
    try {
      await Promise.all([this.#askFileInfo(), this.#saveTracker?.report(), fileRecoveryChoiceStore.load()]);
    } catch (error) {
      logger.warn("Unable to catch up with the main process", "desktop", { error });
    }
  }

  async #noteSaved(): Promise<void> {
    this.#hasFile = true;
    if (this.unsentComments.length)
      toastStore.create({ id: "unsent-comment", feedback: "warning", title: t("unsent") });
    // After "Save as", the document may have a writable file instead of a read-only one.
    await Promise.all([this.#saveTracker?.report(), this.#askWriteAccess()]);
  }
}

/** The service `documentHost` with its type in the desktop application. */
export const desktopService = documentHost.as(DesktopService);

async function payloadOf<Payload>(asked: Promise<Answer<Payload>>): Promise<Payload> {
  return unwrap(await asked, (reason) => new VError(`${reason}`));
}
