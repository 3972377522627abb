/*
 * Takes a page from the first status of its session to a document that exchanges edits. `init`
 * starts the opening, which stores the timeline, lets the subclass build the document from the
 * snapshot, and then hands the result to the editing session together with the point it starts
 * from. An error at any step ends in a deadlocked page. Settings, PDF export and printing are
 * stubs here that keep or produce nothing.
 */
import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { AppLoadingState, DeadlockReason, DocumentHost, type SaveState } from "@zorvy/editor-shared";
import type { SessionInfo, SharedDocument } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";

/** Loads a document from the server of its session, and keeps it equal with those of the others. Each editor adds how. */
export abstract class SessionHost extends DocumentHost {
  /** Builds the document from the session's snapshot, shows it, and answers what exchanges its edits. */
  protected abstract load(info: SessionInfo): Promise<SharedDocument>;

  override init(): void {
    super.init();
    // Not awaited, so `init` returns before the document is there. `#open` catches its own errors,
    // so nothing is left to handle here.
    void this.#open();
  }

  get saveState(): SaveState | undefined {
    // Before the exchange has begun there is no `sync`, which counts as saved.
    return editingSession.sync?.isSending ? "saving" : "saved";
  }

  /** One file of the session's snapshot. */
  protected async download(info: SessionInfo, fileName: string): Promise<unknown> {
    const { client, requestPath, store } = editingSession;
    const request = { sessionId: store.sessionId, snapshotIndex: info.currentSnapshotIndex, fileName };
    const content = await client.session.downloadSnapshotFilePost(requestPath, request);
    // Thrown within `load`, this makes the opening fail instead of building a document with a part
    // missing.
    if (content === undefined) throw new VError("A file of the document is missing", { additional: { fileName } });
    return content;
  }

  override async getUserSettings(): Promise<UserSettings> {
    return {};
  }

  override async setUserSettings(): Promise<void> {}

  override async getResourceSettings(): Promise<ClientSettings> {
    return {};
  }

  override async setResourceSettings(): Promise<void> {}

  override async exportPDF(): Promise<boolean> {
    return false;
  }

  override async print(): Promise<void> {}

  async #open(): Promise<void> {
    sessionAppStore.appLoadingState = AppLoadingState.Start;
    try {
      const { client, requestPath, store } = editingSession;
      this.resourceName = store.resourceName ?? "";
      const status = await client.session.pollStatusSync(requestPath, { includeUsers: true });
      if (!status?.info) throw new VError("The session has no state");
      // Has to precede the exchange, which is given the timeline from the store.
      store.timeline = status.info.timeline;
      sessionAppStore.finishLocked();
      sessionAppStore.onStatus.fire(status.info);
      sessionAppStore.finishSync();
      const shared = await this.load(status.info);
      sessionAppStore.appLoadingState = AppLoadingState.Complete;
      // The exchange needs the loaded document, and goes on from the bundle that the status names
      // for the snapshot, or from 0 when it names none.
      await editingSession.exchange(shared, this.#syncPage, {
        sessionId: store.sessionId!,
        timeline: store.timeline,
        lastBundleId: status.info.currentSnapshotBundleId ?? 0,
      });
      performance.mark("zorvy:editorReady");
    } catch (error) {
      logger.error("Unable to open the document", "network", { error });
      // Also reached when the exchange fails to start, after the loading state was already set to
      // complete.
      sessionAppStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
    }
  }

  get #syncPage() {
    return {
      // Getters, so that the exchange reads the page's state each time it asks; plain values would
      // stay as they were at the start.
      get canApplyBundles() {
        return sessionAppStore.canApplyBundles;
      },
      get canSendBundles() {
        return sessionAppStore.canSendBundles;
      },
      finishActualize: () => void sessionAppStore.finishActualize(),
      deadlock: (reason: keyof typeof DeadlockReason) => void sessionAppStore.enterDeadlocked(DeadlockReason[reason]),
      // A refused edit is only logged here, while `deadlock` stops the page for the reason given
      // by name.
      refuse: (error: Error) => logger.error("The server refuses an edit", "network", { error }),
    };
  }
}
