import { computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { chooseSyncStatus, currentSyncFlags, SyncStatus } from "./SyncStatus.ts";

/** A user who goes on typing sees one long saving, not one for each key. */
const SETTLING_MS = 700;
/** How long the user can read that what was done without a network is safe. */
const AFTER_OFFLINE_MS = 5000;

/** What the header says of the way to the server. It is never ahead of the truth, and seldom behind it. */
export class SyncIndicator extends Initable {
  @observable.ref accessor #isSettling = false;
  @observable.ref accessor #isBack = false;

  /** Nothing in a draft, which isn't for the server. */
  @computed get status(): SyncStatus | undefined {
    if (sessionAppStore.isDraftMode) return undefined;
    const flags = currentSyncFlags();
    const isSyncing = flags.isSyncing || this.#isSettling;
    return chooseSyncStatus({ ...flags, isSyncing, isSuccessAfterOffline: this.#isBack });
  }

  override init(): void {
    super.init();
    let [stopSettling, stopTelling] = [() => {}, () => {}];
    this.onDestroy(() => stopSettling());
    this.onDestroy(() => stopTelling());
    reaction(
      () => currentSyncFlags().isSyncing,
      (isSyncing) => {
        stopSettling();
        if (isSyncing) this.#isSettling = true;
        else stopSettling = startTimer(() => (this.#isSettling = false), SETTLING_MS);
      },
    );
    reaction(
      () => this.status,
      (status) => {
        if (status === SyncStatus.OFFLINE) this.#isBack = true;
        if (status !== SyncStatus.SUCCESS_AFTER_OFFLINE) return;
        stopTelling();
        stopTelling = startTimer(() => (this.#isBack = false), AFTER_OFFLINE_MS);
      },
      { fireImmediately: true },
    );
  }
}

export const syncIndicator = service(SyncIndicator);
