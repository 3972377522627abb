/*
 * Connects a local file to a `SyncClient`, with the desktop application in the server's role.
 * Loading ends in two steps: `finishLoading` starts the client, and the base class's own
 * `finishLoading` runs when the client calls `finishActualize`.
 */
import { appStore, DeadlockReason, LocalSession } from "@zorvy/editor-shared";
import { SyncClient, type SyncDeadlock } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { createExchange } from "../document/createExchange.ts";
import { DESKTOP_SESSION, RequesterDesktop } from "./RequesterDesktop.ts";

/** The session of a local file whose edits are exchanged in the same way as in a shared document. */
export class SyncedLocalSession extends LocalSession {
  override finishLoading(): void {
    const page = {
      // Getters, so the client sees the store's current state at each check, not the state at the
      // start.
      get canApplyBundles() {
        return !appStore.isDeadlocked && !appStore.cannotBeSaved;
      },
      get canSendBundles() {
        return !appStore.isDeadlocked && !appStore.isInitializing;
      },
      finishActualize: () => super.finishLoading(),
      deadlock: (reason: SyncDeadlock) => void appStore.enterDeadlocked(DeadlockReason[reason]),
      refuse: (error: Error) => logger.error("The application refuses an edit", "desktop", { error }),
    };
    // The callback may only run after this assignment, because it uses `sync` itself.
    const sync = new SyncClient(
      createExchange(() => sync.scheduleSending()),
      page,
      new RequesterDesktop(),
    );
    sync.runInit();
    void sync.start(DESKTOP_SESSION);
  }
}
