import { DeadlockReason } from "@zorvy/editor-shared";
import {
  NetworkError,
  PersistentNetworkError,
  queuedRequest,
  type SessionStatus,
  StatusPoll,
  StatusPrefetch,
} from "@zorvy/session-client";
import { Initable, logger, reaction, service } from "@zorvy/signals";
import { editingSession } from "./EditingSession.ts";
import { lockedService } from "./LockedService.ts";
import { requestQueue } from "./requestQueue.ts";
import { sessionAppStore } from "./SessionAppStore.ts";
import { slowOpeningNotice } from "./SlowOpeningNotice.ts";

/** Polls the state of the session whenever the web page has joined it. */
export class SessionStatusPoll extends Initable {
  override init(): void {
    super.init();
    const { store } = editingSession;
    const poll = new StatusPoll(
      {
        get lifecyclePhase() {
          return sessionAppStore.lifecyclePhase;
        },
        get canApplyBundles() {
          return sessionAppStore.canApplyBundles;
        },
        get isPushConnected() {
          // The channel only announces new edits. Edits that couldn't be loaded before would be missing until the next
          // one.
          return editingSession.push.isConnected && !editingSession.sync?.lastFailure;
        },
        pollStatusSync: (signal) => this.#ask(signal),
        pollPermissionsSync: () => this.#askPermissions(),
        actualizeBundles: async () => editingSession.sync?.catchUp(),
        setTimeline: (timeline) => {
          store.timeline = timeline;
        },
        setPermissions: (permissions) => editingSession.setPermissions(permissions),
        receiveInfo: (info) => {
          if (info.resourceName) store.resourceName = info.resourceName;
          // Store the session's id with its state: the web page may have joined another session by the time it uses
          // this.
          sessionAppStore.status = { currentSnapshotSessionId: store.sessionId, ...info };
          sessionAppStore.finishSync();
        },
        receiveUsers: (users) => {
          editingSession.users = users;
        },
      },
      new StatusPrefetch(store, slowOpeningNotice),
    );
    this.onDestroy(poll);
    poll.runInit();
    reaction(
      () => sessionAppStore.lifecyclePhase === "sync" && !sessionAppStore.restrictions,
      (isJoined) => {
        if (isJoined) poll.start();
      },
      { fireImmediately: true },
    );
    // The user's permissions may have changed while the push channel was disconnected.
    reaction(
      () => editingSession.push.isConnected,
      (isConnected) => {
        if (isConnected) poll.restartDocumentPolling();
      },
    );
  }

  /** Call this when the server refuses an action that the user is permitted to do. */
  async refreshPermissions(): Promise<void> {
    // A failure is ignored, because the next poll loads the permissions again.
    editingSession.setPermissions(await this.#askPermissions().catch(() => undefined));
  }

  #askPermissions(): Promise<unknown> {
    return editingSession.client.session.pollPermissionsSync(editingSession.requestPath);
  }

  /** Queued, so that a failed request is retried immediately instead of delaying the opening until the next poll. */
  @queuedRequest(requestQueue, { access: { minLifecyclePhase: "sync" }, signalBy: (signal) => signal })
  async #ask(signal: AbortSignal): Promise<SessionStatus | undefined> {
    const { client, requestPath, store } = editingSession;
    const { sessionId } = store;
    const { opening } = slowOpeningNotice;
    try {
      const status = await client.session.pollStatusSync(requestPath, { includeUsers: true }, { signal });
      if (status?.info) return status;
      // An empty status means that the document is still being prepared.
      if (!signal.aborted && store.sessionId === sessionId) slowOpeningNotice.reportPending(opening);
      throw new NetworkError("empty status");
    } catch (error) {
      logger.info(`Poll status sync failed, status code ${(error as NetworkError).status}`, "network");
      const isFinal = error instanceof PersistentNetworkError && !signal.aborted;
      if (isFinal && !sessionAppStore.status) lockedService.deadlockApp(DeadlockReason.CAN_NOT_LOAD);
      throw error;
    }
  }
}

export const sessionStatusPoll = service(SessionStatusPoll);
