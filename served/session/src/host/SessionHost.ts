import { type ClientSettings, pickClientSettings, pickUserSettings, type UserSettings } from "@zorvy/desktop-ipc";
import {
  AppLoadingState,
  busyUser,
  DeadlockReason,
  HeldInput,
  type SaveState,
  showSaveChangesWarning,
} from "@zorvy/editor-shared";
import {
  type NetworkError,
  type OfflineDocument,
  queuedRequest,
  RequestErrorCode,
  runtimeSessionInitialization,
  type SessionInfo,
  type SyncCursor,
  sessionAddress,
} from "@zorvy/session-client";
import { event, logger, service, when } from "@zorvy/signals";
import { sleep, VError } from "@zorvy/utils";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import { downloadDocument, exportPdf, printDocument } from "../export/exportDocument.ts";
import { uploadRecoveryCopy } from "../export/uploadRecoveryCopy.ts";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { offlineEditing } from "../offline/OfflineEditing.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { staticServiceWorker } from "../serviceWorker/StaticServiceWorker.ts";
import { askBeforeLeaving } from "../session/askBeforeLeaving.ts";
import { editingSession } from "../session/EditingSession.ts";
import { hasUnsentChanges } from "../session/hasUnsentChanges.ts";
import { lockedService } from "../session/LockedService.ts";
import { requestQueue } from "../session/requestQueue.ts";
import { requestViewerRedirect } from "../session/requestViewerRedirect.ts";
import { saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { sessionMode } from "../session/SessionMode.ts";
import { sessionStatusPoll } from "../session/SessionStatusPoll.ts";
import { slowOpeningNotice } from "../session/SlowOpeningNotice.ts";
import { chunkDownloader } from "./ChunkDownloader.ts";
import { ServedHost } from "./ServedHost.ts";

/** How long opening waits for the latest edits before it shows the document without them. */
const MAX_CATCH_UP_MS = 10_000;

/**
 * Loads a document from the server of its editing session, and keeps it in sync with the other users. The subclass of
 * each editor loads and shows its kind of document.
 */
export abstract class SessionHost extends ServedHost {
  /** Fired for each file of the snapshot. `content` is `null` if the download failed. */
  readonly onDownload = event<{ fileName: string; snapshotIndex: number | undefined; content: unknown }>();

  /** Builds the document from the session's snapshot. The result exchanges its edits with the server. */
  protected abstract load(info: SessionInfo): Promise<OfflineDocument>;

  /** Resolves when the document is visible. */
  protected abstract show(): Promise<void>;

  /**
   * Whether the user is in the middle of an action that edits of other users would disturb. Their edits wait until it
   * ends.
   */
  protected get isUserBusy(): boolean {
    return busyUser.isBusy;
  }

  /**
   * Whether the user has typed something that isn't part of the document yet and would be lost if the web page was
   * closed.
   */
  protected get isWriting(): boolean {
    return false;
  }

  override init(): void {
    super.init();
    this.onDestroy(askBeforeLeaving(() => this.isWriting));
    slowOpeningNotice.enable();
    service.instantiate(lockedService, sessionStatusPoll, sessionMode, offlineEditing, staticServiceWorker);
    void this.#open();
  }

  override get resourceName(): string {
    return editingSession.store.resourceName ?? "";
  }

  override set resourceName(name: string) {
    editingSession.store.resourceName = name;
  }

  override get hasWriteAccess(): boolean {
    return sessionMode.canEdit;
  }

  override get saveState(): SaveState {
    if (!hasUnsentChanges()) return "saved";
    return editingSession.sync?.isRefused || sessionAppStore.isDeadlocked ? "failed" : "saving";
  }

  /** The files with the contents of the document, in order. */
  protected async *downloadChunks(info: SessionInfo): AsyncGenerator<unknown> {
    const names = info.files?.["chunks.json"];
    if (!Array.isArray(names) || !names.length) throw new VError("The session's snapshot has no files");
    try {
      yield* chunkDownloader.download(names.map(String), (name, signal) => this.download(info, name, signal));
    } catch (error) {
      const { status } = error as NetworkError;
      logger.error(`Can not load document main file, status code ${status}`, "network", { error });
      throw error;
    }
  }

  protected async download(info: SessionInfo, fileName: string, signal?: AbortSignal): Promise<unknown> {
    const tell = (content: unknown) => {
      if (this.active) this.onDownload.fire({ fileName, snapshotIndex: info.currentSnapshotIndex, content });
    };
    try {
      const content = await this.requestFile(info, fileName, signal);
      tell(content);
      return content;
    } catch (error) {
      tell(null);
      throw error;
    }
  }

  @queuedRequest(requestQueue, { signalBy: (_info, _name, signal) => signal })
  protected async requestFile(info: SessionInfo, fileName: string, signal?: AbortSignal): Promise<unknown> {
    const { client, requestPath } = editingSession;
    const { sessionId } = snapshotCursorOf(info);
    const request = { sessionId, snapshotIndex: info.currentSnapshotIndex, fileName };
    const content = await client.session.downloadSnapshotFilePost(requestPath, request, { signal });
    if (content === undefined) throw new VError("A file of the document is missing", { additional: { fileName } });
    return content;
  }

  @queuedRequest(requestQueue)
  override async getUserSettings(): Promise<UserSettings> {
    const { client, requestPath } = editingSession;
    const stored = Object(await client.session.getAllUserSettings(requestPath));
    // Keep settings that only web pages use, and drop invalid values of the ones that all editors share.
    return { ...stored, lastFrame: undefined, autoFmt: undefined, ...pickUserSettings(stored) };
  }

  @queuedRequest(requestQueue)
  override async setUserSettings(changes: Record<string, unknown>): Promise<void> {
    const { client, requestPath } = editingSession;
    for (const [key, value] of Object.entries(changes)) await client.session.putUserSettings(requestPath, key, value);
  }

  @queuedRequest(requestQueue)
  override async getResourceSettings(): Promise<ClientSettings> {
    const { client, requestPath } = editingSession;
    return pickClientSettings(Object(await client.session.getAllResourceSettings(requestPath)));
  }

  @queuedRequest(requestQueue)
  override async setResourceSettings(changes: Record<string, unknown>): Promise<void> {
    const { client, requestPath } = editingSession;
    for (const [key, value] of Object.entries(changes)) {
      await client.session.putResourceSettings(requestPath, key, value);
    }
  }

  /** Options that the server needs to lay out pages as the user sees them. */
  protected get pageOptions(): object {
    return {};
  }

  override exportPDF(): Promise<boolean> {
    return exportPdf(this.pageOptions);
  }

  /** Lets the user download the document in its own file format. */
  downloadFile(): Promise<boolean> {
    return downloadDocument(() => this.copy());
  }

  override get isCopyAllowed(): boolean {
    return editingSession.hasRight("download");
  }

  override async uploadCopy(): Promise<string> {
    if (!this.isCopyAllowed) throw new BridgeError("ACCESS_DENIED");
    const { client, requestPath, store } = editingSession;
    const uploadToken = await uploadRecoveryCopy(client, requestPath, await this.copy(), store.resourceType);
    return sessionAddress("downloadSnapshotRecovery", requestPath, { uploadToken });
  }

  override print(): Promise<void> {
    return printDocument(this.pageOptions);
  }

  async #open(): Promise<void> {
    sessionAppStore.appLoadingState = AppLoadingState.Start;
    const heldInput = new HeldInput();
    heldInput.runInit();
    try {
      await when(() => sessionAppStore.status !== undefined || sessionAppStore.isDeadlocked);
      slowOpeningNotice.complete(slowOpeningNotice.opening);
      const { status } = sessionAppStore;
      if (!status || !editingSession.hasRight("view")) throw new VError("The session shows nothing of the document");
      const snapshot = await offlineEditing.chooseSnapshot(status);
      const shared = await this.load(snapshot);
      sessionAppStore.appLoadingState = AppLoadingState.Chunks;
      const joined = offlineEditing.join(shared, snapshotCursorOf(snapshot));
      const current = joined.then((start) => editingSession.exchange(shared, this.#syncPage, start));
      await this.#waitFor(current);
      await this.show();
      sessionAppStore.appLoadingState = AppLoadingState.Complete;
      runtimeSessionInitialization.markReady(editingSession.store.reinitializationId);
      await joined;
      // Until the switch to the saved copy is complete, the copy doesn't accept edits.
      await when(() => saveCopySwitch.phase !== "switching");
      await heldInput.release();
      await current;
      performance.mark("zorvy:editorReady");
    } catch (error) {
      logger.error("Can not load the document", "network", { error });
      heldInput.destroy();
      // Another failure may have been reported already, and a document that has loaded stays visible.
      const { isDeadlocked, isDocumentLoaded } = sessionAppStore;
      if (!isDocumentLoaded) sessionAppStore.appLoadingState = AppLoadingState.None;
      const isShown = isDeadlocked || isDocumentLoaded;
      if (!isShown && (await requestViewerRedirect("load-failed", { initError: "CAN_NOT_LOAD" }))) return;
      lockedService.deadlockApp(DeadlockReason.CAN_NOT_LOAD);
    }
  }

  /**
   * Waits until the document has the latest edits of other users, but at most `MAX_CATCH_UP_MS`, and not while it is
   * offline.
   */
  async #waitFor(current: Promise<void>): Promise<void> {
    const cutOff = when(() => sessionAppStore.restrictions !== 0);
    await Promise.race([current, cutOff, sleep(MAX_CATCH_UP_MS)]);
    cutOff.cancel();
  }

  get #syncPage() {
    return {
      get canApplyBundles() {
        return sessionAppStore.canApplyBundles;
      },
      get canSendBundles() {
        return sessionAppStore.canSendBundles && editingSession.hasRight("edit");
      },
      whenIdle: () => when(() => !sessionAppStore.isDocumentLoaded || !this.isUserBusy),
      takeMessage: () => selectionSharing.takeMessage(),
      getUnsentAssetIndexes: () => sessionAssets.getUnsentAssetIndexes(),
      markIndexesAsSent: (indexes: readonly number[]) => sessionAssets.markIndexesAsSent(indexes),
      finishActualize: () => void sessionAppStore.finishActualize(),
      deadlock: (reason: keyof typeof DeadlockReason) => lockedService.deadlockApp(DeadlockReason[reason]),
      tryToUnlockApp: () => void lockedService.tryToUnlockApp(),
      refuse: (error: NetworkError) => this.#refuse(error),
      keepUnsent: () => offlineEditing.keepUnsent(),
    };
  }

  /** Edits that the server rejects stay in the web page, where the user can still copy them. */
  #refuse(error: NetworkError): void {
    const { e401, e403, e404, e409, e423 } = RequestErrorCode;
    logger.error("The server refuses an edit", "network", { error });
    // After a reconnect, the server accepts the same edit.
    if ([e401, e404, e409].some((status) => status === error.status)) return void lockedService.attemptToReconnectApp();
    showSaveChangesWarning();
    if (error.status === e403) void sessionStatusPoll.refreshPermissions();
    if (error.status === e423) sessionMode.fallBack("File locked: will change mode to View");
  }
}

/** Returns the cursor of the last bundle that the session's snapshot includes. */
export function snapshotCursorOf({
  currentSnapshotSessionId,
  currentSnapshotBundleId = 0,
  timeline,
}: SessionInfo): SyncCursor {
  const ownId = editingSession.store.sessionId!;
  const sessionId = currentSnapshotSessionId ?? ownId;
  return { sessionId, timeline: sessionId === ownId ? timeline : 1, lastBundleId: currentSnapshotBundleId };
}
