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

/** Learns the state of the session whenever the page has taken its place there. */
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
          // The channel only tells what is new. What couldn't be fetched would be missing until then.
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
          // The page may have gone on to another session when it uses this.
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
    // The user's rights may have changed while nobody could say so.
    reaction(
      () => editingSession.push.isConnected,
      (isConnected) => {
        if (isConnected) poll.restartDocumentPolling();
      },
    );
  }

  /** To be called when the server refuses something that the user may do. */
  async refreshPermissions(): Promise<void> {
    // The next poll asks again.
    editingSession.setPermissions(await this.#askPermissions().catch(() => undefined));
  }

  #askPermissions(): Promise<unknown> {
    return editingSession.client.session.pollPermissionsSync(editingSession.requestPath);
  }

  /** A user who waits for the document shouldn't wait for the next poll because of one lost answer. */
  @queuedRequest(requestQueue, { access: { minLifecyclePhase: "sync" }, signalBy: (signal) => signal })
  async #ask(signal: AbortSignal): Promise<SessionStatus | undefined> {
    const { client, requestPath, store } = editingSession;
    const { sessionId } = store;
    const { opening } = slowOpeningNotice;
    try {
      const status = await client.session.pollStatusSync(requestPath, { includeUsers: true }, { signal });
      if (status?.info) return status;
      // The document is still being prepared.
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
