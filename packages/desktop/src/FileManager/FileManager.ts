import { randomUUID } from "node:crypto";
import type { BigIntStats } from "node:fs";
import { DocumentKind } from "@zorvy/constants";
import {
  type Answer,
  type AssetReference,
  type Conversion,
  DirtyState,
  type EditorWindowChannels,
  type EndpointHandlers,
  editorWindowAPI,
  FileInfoKind,
  type RecoveryChoice,
  registerHandlers,
  releaseChannelTable,
  type SaveRequest,
  SaveType,
  type UIActionMessage,
} from "@zorvy/desktop-ipc";
import { app } from "@zorvy/desktop-shell";
import { checkPermissions, type FileOperationError, type FileResult, FileSystem, removeLeftovers } from "@zorvy/files";
import { Destroyable, reaction } from "@zorvy/signals";
import { err, ok, startTimer, toError, UnsavedChangesAnswer, withResolvers } from "@zorvy/utils";
import { authRuntime } from "../AuthManager/AuthRuntime.ts";
import type { RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import { recoveryUnavailableNotice } from "../AutoRecoverManager/recoveryDialog.ts";
import { appSession } from "../appSession.ts";
import { supportReports } from "../help/SupportReports.ts";
import { MainLogger } from "../logging/MainLogger.ts";
import { askFormulaServer } from "../network/askFormulaServer.ts";
import { fetchImage } from "../network/fetchImage.ts";
import { OpenMetrics, type OpenMetricsSnapshot } from "../openMetrics/OpenMetrics.ts";
import type { PrintJobs } from "../printing/PrintJobs.ts";
import { servePrinting } from "../printing/servePrinting.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { usageStatistics } from "../statistics/UsageStatistics.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
import { bringForward } from "../WindowManager/bringForward.ts";
import type {
  CloseOptions,
  EditedDocument,
  EditedDocumentOptions,
  OpenOutcome,
} from "../WindowManager/EditedDocument.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { unsentCommentQuestion } from "./closing/unsentCommentQuestion.ts";
import { ConvertedDocument } from "./conversion/ConvertedDocument.ts";
import { FileWatcher } from "./FileWatcher.ts";
import { FileRecoveryController } from "./recovery/FileRecoveryController.ts";
import { State } from "./State.ts";
import { type SaveOutcome, saveDocument } from "./saving/saveDocument.ts";
import { uniqId } from "./uniqId.ts";
import { windowTitle } from "./windowTitle.ts";

/** How long a page may take to begin the save that a closing window waits for. */
const SAVE_BEGINS_WITHIN_MS = 30_000;

/** The main process's end of an editor window: opens and saves its document, and answers its page. */
export class FileManager extends Destroyable implements EditedDocument {
  readonly #options: EditedDocumentOptions;
  readonly #settings: SettingsManager;
  readonly #state: State;
  readonly #document: ConvertedDocument;
  readonly #api: EditorWindowChannels;
  readonly #dialog: ZorvyDialog;
  readonly #metrics: OpenMetrics;
  readonly #recovery: FileRecoveryController;
  readonly #opening = withResolvers<OpenOutcome>();
  #logger = new MainLogger(uniqId());
  #saving: Promise<SaveOutcome> | undefined;
  #printJobs: PrintJobs | undefined;
  #isClosing = false;
  #isResolvingRecovery = false;
  /** The time origin of the page that has the document. */
  #servedPage: number | undefined;

  constructor(options: EditedDocumentOptions, settings: SettingsManager) {
    super();
    const { window, kind, stages, reopenedAfterKindMismatch } = options;
    this.#options = options;
    this.#settings = settings;
    this.#state = new State(options);
    this.#document = new ConvertedDocument(options, (timeOrigin) => this.#admitPage(timeOrigin));
    this.#api = editorWindowAPI(window);
    this.#dialog = new ZorvyDialog(window);
    this.#recovery = new FileRecoveryController({
      state: this.#state,
      document: this.#document,
      api: this.#api,
      focus: () => bringForward(window),
      // After a crash it is the file's row in the start window that leads to the copy.
      onCopied: () => this.path && settings.files.rememberFile(this.path, this.#state.documentId, Date.now()),
    });
    this.#metrics = new OpenMetrics(stages, {
      kind: DocumentKind[kind],
      blank: this.#state.isBlank,
      ...(reopenedAfterKindMismatch && { reopenedAfterKindMismatch }),
    });
  }

  get kind(): DocumentKind {
    return this.#options.kind;
  }

  get path(): string {
    return this.#state.path;
  }

  get isDirty(): boolean {
    return this.#state.isDirty;
  }

  get needsCloseResolution(): boolean {
    return this.isDirty || this.#state.hasUnsentComment || this.#saving !== undefined || this.#isClosing;
  }

  get restored(): RecoveryCopy | undefined {
    return this.#state.restored;
  }

  get isResolvingRecovery(): boolean {
    return this.#isResolvingRecovery;
  }

  get opened(): Promise<OpenOutcome> {
    return this.#opening.promise;
  }

  /** Where the time of the opening went, for the developer tools. */
  get openMetrics(): OpenMetricsSnapshot {
    return this.#metrics.snapshot();
  }

  init(handleAction: (action: UIActionMessage) => Promise<void>): void {
    this.#metrics.mark("initStart");
    this.onDestroy(this.#document);
    this.onDestroy(this.#recovery);
    this.#recovery.runInit();
    this.onDestroy(() => releaseChannelTable(this.#api));
    this.runInDestroyScope(() => this.#followState());
    this.#answerPage(handleAction);
    void this.#open().then(this.#opening.resolve);
  }

  async isSameFile(other: BigIntStats): Promise<boolean> {
    if (this.#state.isBlank) return false;
    const status = await FileSystem.getStat(this.path, { bigint: true });
    return status.ok && FileSystem.isSameFile(status.payload, other);
  }

  followRename(path: string): void {
    this.#state.path = path;
  }

  async save(): Promise<void> {
    if (this.#requestRecoveryChoice() || this.#saving) return;
    if (this.#state.isBlank || this.isDirty) await this.#triggerSave(SaveType.OVERRIDE);
    else if (!(await FileSystem.fileExists(this.path))) await this.#triggerSave(SaveType.NEW_FILE);
  }

  async saveAs(): Promise<void> {
    if (!this.#requestRecoveryChoice() && !this.#saving) await this.#triggerSave(SaveType.NEW_FILE);
  }

  /** The page renders the file, and tells the user itself when that fails. */
  async exportPdf(): Promise<void> {
    if (!this.#requestRecoveryChoice()) await this.#api.TriggerExportPDF.ask();
  }

  async prepareClose({ discardsUnchangedCopy }: CloseOptions): Promise<boolean> {
    const state = this.#state;
    this.#isClosing = true;
    this.#recovery.pause();
    try {
      if (this.#saving && (await this.#saving).type !== "saved") return false;
      if (state.hasUnsentComment && !(await this.#resolveUnsentComment())) return false;
      const { isUnchangedRecovery } = state;
      if (this.isDirty && !isUnchangedRecovery && !(await this.#resolveChanges())) return false;
      // A copy that was only looked at stays on offer.
      if (!isUnchangedRecovery || discardsUnchangedCopy) await this.#recovery.discardOnClose();
      return true;
    } finally {
      this.#recovery.resume();
      this.#isClosing = false;
    }
  }

  async close(): Promise<void> {
    this.#metrics.finish("closed");
    await this.#printJobs?.close();
    // The page has handed the document over, so its window isn't needed any longer.
    await this.#saving?.catch(() => {});
    this.destroy();
    this.#logger.info("File manager closed", "desktop");
  }

  async #open(): Promise<OpenOutcome> {
    const { path, restored, pendingRecovery } = this.#options;
    const start = performance.now();
    const conversion = await (restored ? this.#openCopy(restored) : this.#openFile());
    this.#metrics.mark("fileReady");
    if (!conversion.ok || conversion.payload.type !== "opened") {
      this.#metrics.finish("failed");
      return conversion.ok ? conversion.payload : { type: "failed", error: conversion.error };
    }
    const { documentId, contents, dimensions } = conversion.payload;
    this.#metrics.addPreparation(performance.now() - start, dimensions);
    this.#state.contents = contents;
    this.#state.documentId = documentId;
    this.#logger = new MainLogger(uniqId(documentId));
    if (path) {
      this.#rememberFile();
      void this.#settings.files.markResourceOpened(documentId);
      usageStatistics.recordOpen(this.kind);
    }
    if (pendingRecovery) await this.#checkPending(pendingRecovery);
    return { type: "opened" };
  }

  async #openFile(): Promise<FileResult<Conversion>> {
    const { path, data } = this.#options;
    const { files } = this.#settings;
    if (path) await files.loadKnownFiles();
    return this.#document.open({ path, data, fallbackId: path ? files.getKnownFile(path)?.id : undefined });
  }

  async #openCopy({ key, path, metadata: { source } }: RecoveryCopy): Promise<FileResult<Conversion>> {
    const whole = await this.#recovery.readCopy(key);
    if (!whole.ok) return whole;
    // The copy of a file may be saved elsewhere, and must not share that file's settings then.
    return this.#document.open({ path, replaceId: source.kind === "draft" ? source.resourceId : randomUUID() });
  }

  /** A damaged copy is not worth a choice. */
  async #checkPending({ key }: RecoveryCopy): Promise<void> {
    const whole = await this.#recovery.readCopy(key);
    if (whole.ok || !whole.error.isDamage()) return;
    void app.whenReady().then(() => this.#dialog.show(recoveryUnavailableNotice()));
  }

  /** Lets a page have the document: the first one, the same one again, or the one that takes its place. */
  async #admitPage(timeOrigin: number): Promise<boolean> {
    this.#metrics.beginRenderer(timeOrigin);
    this.#metrics.mark("askFile");
    if ((await this.opened).type !== "opened") return false;
    const isReloaded = this.#servedPage !== undefined && this.#servedPage !== timeOrigin;
    // What the lost page has handed over belongs to the file that it had, and is what the new one must begin with.
    if (isReloaded) await Promise.allSettled([this.#saving, this.#recovery.rendererReloaded()]);
    if (!(await this.#document.prepareForPage({ isReloaded }))) return false;
    // What the lost page hadn't saved is in the recovery copy, or lost with it.
    if (isReloaded) {
      this.#state.reportChanges(false);
      this.#state.hasUnsentComment = false;
    }
    if (this.#servedPage !== timeOrigin) {
      const told = await this.#metrics.span("idAsk", () => this.#api.Id.ask(uniqId(this.#state.documentId)));
      if (!told.ok) return false;
    }
    this.#servedPage = timeOrigin;
    this.#metrics.mark("responseReady");
    return true;
  }

  #answerPage(handleAction: (action: UIActionMessage) => Promise<void>): void {
    const state = this.#state;
    const { user, files } = this.#settings;
    const handlers: EndpointHandlers<EditorWindowChannels> = {
      FileInitInfo: (_, ok) =>
        ok({
          filename: state.filename,
          userName: appSession.userName ?? null,
          hasFile: !state.isBlank,
          isDirty: state.isDirty,
        }),
      WriteAccess: async (_, ok, fail) => ((await this.#checkWriteAccess()) ? ok() : fail()),
      Asset: async (reference, ok, fail) => {
        const bytes = await this.#document.readAsset(reference);
        return bytes ? ok(bytes) : fail(`No such asset with index ${reference.index}`);
      },
      FetchImage: fetchImage,
      AskFormulaServer: (request) => askFormulaServer(state.documentId, request),
      OpenFile: (_, __, fail) => fail("Use the conversion channel for this editor"),
      Beginning: async (_, ok) => ok((await this.#document.readBeginning()) ?? null),
      FileStateChanged: (dirtyState, ok) => ok(state.reportChanges(dirtyState === DirtyState.DIRTY)),
      UnsentCommentChanged: (exists, ok) => {
        state.hasUnsentComment = exists;
        return ok();
      },
      SaveFile: (request) => this.#handleSave(request),
      // Every change is in the next save anyway.
      UpdateFile: (_, ok) => ok(),
      UI: async (action, ok) => {
        await handleAction(action);
        return ok();
      },
      Metric: (report, ok, fail) => {
        if (!this.#metrics.acceptRenderer(report)) return fail("Invalid opening measurements");
        if (report.timeOriginMs === this.#servedPage && report.marks.editorReady !== undefined) this.#recovery.start();
        return ok();
      },
      GetRecoveryStatus: (_, ok) => ok(this.#recovery.status),
      GetRecoveryDocument: (_, ok) => this.opened.then(() => ok(state.recoveryDocument)),
      ResolveRecovery: (choice) => this.#resolveRecovery(choice),
      GetUserSettings: async (_, ok) => ok(await user.get()),
      SetUserSettings: async (changes, ok, fail) => {
        const written = await user.write(changes);
        return written.ok ? ok() : fail("Failed to set user settings from renderer request");
      },
      GetResourceSettings: async (_, ok, fail) => {
        if ((await this.opened).type !== "opened") return fail("File was not opened");
        return ok(await files.getResourceSettings(this.#state.documentId));
      },
      SetResourceSettings: async (changes, ok, fail) => {
        if ((await this.opened).type !== "opened") return fail("File was not opened");
        const written = await files.writeResourceSettings(this.#state.documentId, changes);
        return written.ok ? ok() : fail(`Unable write resource settings with id ${this.#state.documentId}`);
      },
    };
    const { window, kind } = this.#options;
    const api = this.#api;
    const readAsset = (reference: AssetReference) => this.#document.readAsset(reference);
    this.runInDestroyScope(() => {
      registerHandlers(api, handlers);
      supportReports.serve(api);
      updateFeedback.serve(api, () => state.isDirty);
      authRuntime.serve(api);
      this.#printJobs = servePrinting(
        { window, api, kind, handlers, readAsset, title: () => state.filename },
        () => !this.#requestRecoveryChoice(),
      );
    });
  }

  async #checkWriteAccess(): Promise<boolean> {
    if (this.#state.isBlank) return true;
    const { writable, locked } = await checkPermissions(this.path, { checkWrite: true, checkLock: true });
    return writable === true && !locked;
  }

  async #handleSave({ saveType, snapshotVersion: version, ...captured }: SaveRequest): Promise<Answer<undefined>> {
    const state = this.#state;
    if (this.#requestRecoveryChoice()) return err("Choose a version before saving");
    if (this.#saving) return err("Save already in progress");
    if (!Number.isSafeInteger(version) || version < 0 || version > state.changeVersion) {
      return err("Invalid snapshot version");
    }
    const start = performance.now();
    this.#saving = this.#recovery.save(() =>
      saveDocument({
        state,
        document: this.#document,
        dialog: this.#dialog,
        guardSaveTarget: this.#options.guardSaveTarget,
        captured,
        version,
        asNewFile: saveType === SaveType.NEW_FILE,
      }),
    );
    const outcome = await this.#saving.finally(() => {
      this.#saving = undefined;
    });
    if (outcome.type === "cancelled") return err("Save cancelled");
    if (outcome.type === "failed") {
      void this.#explainFailedSave(outcome.error, saveType);
      return err("Unable to save the file");
    }
    const additional = { time: performance.now() - start, bytesWritten: outcome.bytesWritten };
    this.#logger.info("Document saved successfully", "desktop", { additional });
    this.#rememberFile();
    return ok();
  }

  /** Makes the page ask the user about the recovery copy, if that is still to be done. Answers whether it is. */
  #requestRecoveryChoice(): boolean {
    if (!this.#state.pendingRecovery) return false;
    this.#api.ShowRecoveryPrompt.ask().catch(() => {});
    return true;
  }

  async #resolveRecovery(choice: RecoveryChoice): Promise<Answer<undefined>> {
    const { window, openRecoveryCopy, closeRecoveryCopy } = this.#options;
    const key = this.#state.pendingRecovery?.key;
    if (!key || this.#isResolvingRecovery || this.#isClosing) return err("Recovery choice is not available");
    this.#isResolvingRecovery = true;
    try {
      if (choice === "restore") return (await openRecoveryCopy(key)) ? ok() : err("Unable to open recovery copy");
      if (!(await closeRecoveryCopy(key))) return err("cancelled");
      bringForward(window);
      return (await this.#recovery.discardPending()) ? ok() : err("Unable to remove recovery copy");
    } finally {
      this.#isResolvingRecovery = false;
    }
  }

  /** Puts the file among the recent ones, those of the application and those of the desktop, and tidies its folder. */
  #rememberFile(): void {
    void removeLeftovers(this.path);
    void this.#settings.files.rememberFile(this.path, this.#state.documentId, Date.now());
    app.addRecentDocument(this.path).catch((error) => {
      this.#logger.warn("Failed to add a recent document", "desktop", { error });
    });
  }

  async #explainFailedSave(error: FileOperationError, saveType: SaveType): Promise<void> {
    this.#logger.error("Failed to save document", "desktop", { error });
    const answer = await this.#dialog.show(error.getErrorEntry());
    if (answer === "SAVE_AS") await this.saveAs();
    else if (answer === "PLAIN") await this.#triggerSave(saveType);
  }

  /** Answers whether the user gives up the comment. If not, the page shows it. */
  async #resolveUnsentComment(): Promise<boolean> {
    this.#options.window.show();
    if ((await this.#dialog.show(unsentCommentQuestion())) === "DESTRUCTIVE") return true;
    this.#api.ShowUnsentComment.ask().catch(() => {});
    return false;
  }

  /** Asks what becomes of the changes in a closing window. Answers whether it may go. */
  async #resolveChanges(): Promise<boolean> {
    // When the application quits, the question is about a window that may lie under others.
    this.#options.window.show();
    const answer = await this.#dialog.askFileSave();
    if (answer !== UnsavedChangesAnswer.SAVE) return answer === UnsavedChangesAnswer.NOT_SAVE;
    // The answer comes after the save, which may wait for the user to choose a folder. But a page that doesn't even begin
    // must not keep its window for ever.
    const late = withResolvers<Answer<undefined>>();
    const stopTimer = startTimer(
      () => this.#saving || late.resolve(err("The page doesn't answer")),
      SAVE_BEGINS_WITHIN_MS,
    );
    const saved = await Promise.race([this.#triggerSave(SaveType.OVERRIDE), late.promise]).finally(stopTimer);
    if (saved.ok) return !this.isDirty;
    const additional = { reason: saved.error };
    this.#logger.warn("File was not saved on close, keeping window open", "desktop", { additional });
    return false;
  }

  /** Makes the page save its document. Answers when that has ended. */
  async #triggerSave(type: SaveType): Promise<Answer<undefined>> {
    try {
      return await this.#api.TriggerSave.ask(type);
    } catch (error) {
      return err(toError(error).message);
    }
  }

  /** Keeps the window's title, the page and the file's path up to date. */
  #followState(): void {
    const state = this.#state;
    const { FileInfo, UserName, RecoveryDocumentChanged } = this.#api;
    const watcher = new FileWatcher(state, (path) => {
      void this.#recovery.followRename(state.path, path);
      void this.#settings.files.renameKnownFile(state.path, path);
      this.followRename(path);
    });
    this.onDestroy(watcher);
    watcher.runInit();
    reaction(
      () => windowTitle(state.filename, state.isDirty),
      (title) => this.#options.window.setTitle(title),
      { fireImmediately: true },
    );
    // A page that has gone misses nothing: the next one asks for all this.
    const notify = (notice: Promise<unknown>) => void notice.catch(() => {});
    reaction(
      () => state.isDirty,
      (isDirty) => notify(FileInfo.ask({ infoType: FileInfoKind.DIRTY, isDirty })),
    );
    reaction(
      () => state.filename,
      (filename) => notify(FileInfo.ask({ infoType: FileInfoKind.NAME, filename })),
    );
    reaction(
      () => state.recoveryDocument,
      (document) => notify(RecoveryDocumentChanged.ask(document)),
    );
    reaction(
      () => appSession.userName,
      (name) => name && notify(UserName.ask(name)),
    );
  }
}
