import { randomUUID } from "node:crypto";
import { DocumentKind } from "@zorvy/constants";
import {
  type ConversionResult,
  editorWindowAPI,
  type OpeningMeasurements,
  releaseChannelTable,
  type UIActionMessage,
} from "@zorvy/desktop-ipc";
import { app, type LocatedFile } from "@zorvy/desktop-shell";
import { type FileResult, FileSystem } from "@zorvy/files";
import { Destroyable, reaction } from "@zorvy/signals";
import { startTimer, withResolvers } from "@zorvy/utils";
import { isRecoveryCopyOutdated, type RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import { lostChangesDialog, recoveryUnavailableDialog } from "../AutoRecoverManager/recoveryDialog.ts";
import { OpenMetrics, type OpenMetricsSnapshot } from "../openMetrics/OpenMetrics.ts";
import type { PrintJobs } from "../printing/PrintJobs.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { usageStatistics } from "../usageStatistics/UsageStatistics.ts";
import { bringToFront } from "../WindowManager/bringToFront.ts";
import type { EditedDocument, EditedDocumentOptions, OpenOutcome } from "../WindowManager/EditedDocument.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { prepareClose } from "./closing/prepareClose.ts";
import { ConvertedDocument } from "./conversion/ConvertedDocument.ts";
import type { DocumentWindow } from "./DocumentWindow.ts";
import { FileWatcher } from "./FileWatcher.ts";
import { publishDocumentState } from "./publishDocumentState.ts";
import { FileRecoveryController } from "./recovery/FileRecoveryController.ts";
import { RecoveryPrompt } from "./recovery/RecoveryPrompt.ts";
import { State } from "./State.ts";
import { DocumentSaver } from "./saving/DocumentSaver.ts";
import { PdfExport } from "./saving/PdfExport.ts";
import { rememberFile } from "./saving/rememberFile.ts";
import { serveRenderer } from "./serveRenderer.ts";
import { uniqId } from "./uniqId.ts";

/** Time after opening before the conversion worker of an unedited document is released. */
const WORKER_IDLE_MS = 5000;

/**
 * An editor window in the main process: opens its document, and creates the objects that save, recover and close it.
 */
export class FileManager extends Destroyable implements EditedDocument {
  readonly #window: DocumentWindow;
  readonly #state: State;
  readonly #saver: DocumentSaver;
  readonly #pdfExport: PdfExport;
  readonly #metrics: OpenMetrics;
  readonly #opening = withResolvers<OpenOutcome>();
  /** Resolves when a renderer has requested the document, or the window has closed. */
  readonly #paged = withResolvers<void>();
  #printJobs: PrintJobs | undefined;
  /** The time origin of the renderer that has the document. */
  #servedPage: number | undefined;
  #keepWorker = () => {};
  /** Whether the user has decided about unsaved changes. */
  #isCloseResolved = false;

  constructor(options: EditedDocumentOptions, settings: SettingsManager) {
    super();
    const { window, kind, stages, reopenedAfterKindMismatch } = options;
    const state = new State(options);
    const metrics = new OpenMetrics(stages, {
      kind: DocumentKind[kind],
      blank: state.isBlank,
      ...(reopenedAfterKindMismatch && { reopenedAfterKindMismatch }),
    });
    const document = new ConvertedDocument(options, {
      ready: (timeOrigin) => this.#admitPage(timeOrigin),
      openingEncoded: ({ durationMs, bytes }) => metrics.recordOpeningEncoding(durationMs, bytes),
    });
    const api = editorWindowAPI(window);
    const recovery = new FileRecoveryController({
      state,
      document,
      api,
      focus: () => bringToFront(window),
      // After a crash, the user reaches the recovery copy through the file's entry in the start window.
      onCopied: () =>
        this.path && settings.files.rememberFile(this.path, { id: state.documentId, lastOpen: Date.now(), kind }),
    });
    const recoveryPrompt = new RecoveryPrompt({ options, state, api, recovery });
    const dialog = new ZorvyDialog(window);
    this.#state = state;
    this.#window = {
      options,
      settings,
      state,
      document,
      api,
      dialog,
      metrics,
      recovery,
      recoveryPrompt,
    };
    this.#saver = new DocumentSaver(this.#window);
    this.#pdfExport = new PdfExport(this.#window);
    this.#metrics = metrics;
  }

  get kind(): DocumentKind {
    return this.#state.kind;
  }

  get path(): string {
    return this.#state.path;
  }

  get isDirty(): boolean {
    return this.#state.isDirty;
  }

  get needsCloseResolution(): boolean {
    const { isDirty, hasUnsentComment, isClosing } = this.#state;
    const isWriting = !!(this.#saver.asked ?? this.#saver.running) || this.#pdfExport.isRunning;
    return isDirty || hasUnsentComment || isClosing || isWriting;
  }

  get restored(): RecoveryCopy | undefined {
    return this.#state.restored;
  }

  get isResolvingRecovery(): boolean {
    return this.#window.recoveryPrompt.isResolving;
  }

  get opened(): Promise<OpenOutcome> {
    return this.#opening.promise;
  }

  /** How long the steps of opening took, for the developer tools. */
  get openMetrics(): OpenMetricsSnapshot {
    return this.#metrics.snapshot();
  }

  init(handleAction: (action: UIActionMessage) => Promise<void>): void {
    const { options, document, recovery, api } = this.#window;
    this.#metrics.mark("initStart");
    this.onDestroy(document);
    this.onDestroy(recovery);
    recovery.runInit();
    this.onDestroy(options.window.page.on("process-lost", () => recovery.stop()));
    this.onDestroy(() => releaseChannelTable(api));
    this.onDestroy(() => this.#keepWorker());
    this.onDestroy(this.#paged.resolve);
    this.runInDestroyScope(() => {
      this.#watchFile();
      publishDocumentState(this.#window);
      // Starts the worker at the first change, so that the next save doesn't wait for it.
      reaction(
        () => this.isDirty,
        (isDirty) => isDirty && void document.prepareToSave(),
      );
      this.#pdfExport.serve();
      this.#printJobs = serveRenderer(this.#window, {
        saver: this.#saver,
        opened: this.opened,
        performAction: handleAction,
        acceptMeasurements: (report) => this.#acceptMeasurements(report),
      });
    });
    void this.#open().then(this.#opening.resolve);
  }

  async isSameFile({ key, version }: LocatedFile): Promise<boolean> {
    const { isBlank, fileKey, contents } = this.#state;
    if (isBlank) return false;
    const isLinked = !!version && !!contents?.version && FileSystem.isSameFile(version, contents.version);
    return isLinked || (await fileKey) === key;
  }

  followRename(path: string): void {
    this.#state.path = path;
  }

  save(): Promise<void> {
    return this.#saver.save();
  }

  saveAs(): Promise<void> {
    return this.#saver.saveAs();
  }

  /** The renderer creates the file, and reports failures to the user itself. */
  async exportPdf(): Promise<void> {
    const { api, recoveryPrompt } = this.#window;
    if (!recoveryPrompt.ask()) await api.TriggerExportPDF.ask();
  }

  async typeText(text: string): Promise<boolean> {
    // The window starts with an empty page, where messages would be lost.
    await this.#paged.promise;
    return (await this.#window.api.TypedText.ask(text)).ok;
  }

  writeRecoveryCopy(): Promise<void> {
    return this.#window.recovery.copyNow();
  }

  async prepareClose(): Promise<boolean> {
    this.#isCloseResolved = await prepareClose(this.#window, this.#saver, this.#pdfExport);
    return this.#isCloseResolved;
  }

  async close(): Promise<void> {
    const { logger } = this.#state;
    if (this.isDirty && !this.#isCloseResolved) {
      logger.warn("Force closing opened file!!! Content may be lost", "desktop");
    }
    if (this.#saver.running) logger.warn("Closing started during saving process!", "desktop");
    this.#metrics.finish("closed");
    await this.#printJobs?.close();
    // The renderer has sent the document, so its window isn't needed any longer.
    await this.#saver.running;
    await this.#window.recovery.finish();
    this.destroy();
    logger.info("File manager closed", "desktop");
  }

  async #open(): Promise<OpenOutcome> {
    const { options, settings } = this.#window;
    const { path, restored, pendingRecovery } = options;
    const start = performance.now();
    const conversion = await (restored ? this.#openCopy(restored) : this.#openFile());
    this.#metrics.mark("fileReady");
    if (!conversion.ok || conversion.payload.type !== "opened") {
      this.#metrics.finish("failed");
      return conversion.ok ? conversion.payload : { type: "failed", error: conversion.error };
    }
    const { documentId, contents, dimensions } = conversion.payload;
    const { startupMs } = this.#window.document;
    const reported = Object.entries(dimensions).map(([name, value]) => [`utility.${name}`, value]);
    this.#metrics.setDimensions({
      utilityPreparationMs: performance.now() - start,
      ...(startupMs !== undefined && { utilitySpawnMs: startupMs }),
      ...Object.fromEntries(reported),
    });
    this.#state.commitOpen(documentId, contents);
    this.#state.logger.info(`Opened the file: ${documentId}`, "desktop");
    this.#state.logger.info("File manager initialized", "desktop");
    if (path) {
      void this.#state.fileKey;
      rememberFile(this.#state, settings);
      void settings.files.markResourceOpened(documentId);
      usageStatistics.recordOpen(this.kind);
    }
    if (pendingRecovery) await this.#checkPending(pendingRecovery);
    return { type: "opened" };
  }

  async #openFile(): Promise<FileResult<ConversionResult>> {
    const { options, settings, document } = this.#window;
    const { path, data } = options;
    if (path) await settings.files.loadKnownFiles();
    return document.open({ path, data, fallbackId: path ? settings.files.getKnownFile(path)?.id : undefined });
  }

  async #openCopy({ key, path, metadata: { source } }: RecoveryCopy): Promise<FileResult<ConversionResult>> {
    const { document, recovery } = this.#window;
    const whole = await recovery.readCopy(key);
    if (!whole.ok) return whole;
    // The copy may be saved as another file, which must not share the settings of the original.
    return document.open({ path, replaceId: source.kind === "draft" ? source.resourceId : randomUUID() });
  }

  /**
   * Drops the pending recovery copy if there is nothing to choose: the file has the same changes, or the copy is
   * damaged.
   */
  async #checkPending(copy: RecoveryCopy): Promise<void> {
    const { state, dialog, recovery } = this.#window;
    if (isRecoveryCopyOutdated(copy, state.contents?.digest)) return void (await recovery.discardPending());
    const whole = await recovery.readCopy(copy.key);
    if (whole.ok || !whole.error.isDamage()) return;
    void app.whenReady().then(() => dialog.show(recoveryUnavailableDialog()));
  }

  /**
   * Returns whether a renderer may load the document: the first renderer, the same one again, or its replacement after
   * a loss.
   */
  async #admitPage(timeOrigin: number): Promise<boolean> {
    const { document, api, recovery, dialog } = this.#window;
    this.#paged.resolve();
    this.#keepWorker();
    if (!this.#metrics.beginRenderer(timeOrigin)) return false;
    this.#metrics.mark("askFile");
    if ((await this.opened).type !== "opened") return false;
    const isReloaded = this.#servedPage !== undefined && this.#servedPage !== timeOrigin;
    // Completes what the lost renderer had sent: its saves concern the current file, and the new renderer must load
    // their result.
    if (isReloaded) await recovery.rendererReloaded(this.#saver.running);
    if (!(await document.prepareForPage({ isReloaded }))) {
      if (this.#state.restored) this.#state.logger.error("Cannot reload recovery copy", "desktop");
      return false;
    }
    // Unsaved changes of the lost renderer are in the recovery copy, or lost.
    if (isReloaded) {
      const { isDirty, pendingRecovery, restored, filename } = this.#state;
      if (isDirty && !pendingRecovery && !restored) void dialog.show(lostChangesDialog(filename));
      this.#state.reportChanges(false);
      this.#state.unsentComments = this.#state.restoredComments;
    }
    if (this.#servedPage !== timeOrigin) {
      // Only log messages need the id, so the document doesn't wait for the response.
      this.#metrics.span("idAsk", () => api.Id.ask(uniqId(this.#state.documentId))).catch(() => {});
    }
    this.#servedPage = timeOrigin;
    this.#metrics.mark("responseReady");
    return true;
  }

  #acceptMeasurements(report: OpeningMeasurements): boolean {
    if (!this.#metrics.acceptRenderer(report)) return false;
    const { timeOriginMs, marks } = report;
    if (timeOriginMs !== this.#servedPage || marks.editorReady === undefined) return true;
    this.#window.recovery.start();
    void this.#window.document.keepSource();
    this.#keepWorker();
    this.#keepWorker = startTimer(() => this.isDirty || this.#window.document.releaseWorker(), WORKER_IDLE_MS);
    return true;
  }

  #watchFile(): void {
    const { settings, recovery } = this.#window;
    const watcher = new FileWatcher(this.#state, this.#saver, (path) => {
      void recovery.followRename(this.path, path);
      void settings.files.renameKnownFile(this.path, path);
      this.followRename(path);
    });
    this.onDestroy(watcher);
    watcher.runInit();
  }
}
