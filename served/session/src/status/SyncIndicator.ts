import { computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { chooseSyncStatus, currentSyncFlags, SyncStatus } from "./SyncStatus.ts";

/** Keeps the status at "saving" between keystrokes, so that it doesn't flicker while the user types. */
const MIN_SAVING_PAUSE_MS = 700;
/** How long the header shows that the edits made offline have been saved. */
const AFTER_OFFLINE_MS = 5000;

/** The saving status in the header. It never shows "saved" too early, and only slightly too late. */
export class SyncIndicator extends Initable {
  @observable.ref accessor #isSettling = false;
  @observable.ref accessor #isBack = false;

  /** `undefined` in a draft, which isn't sent to the server. */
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
        else stopSettling = startTimer(() => (this.#isSettling = false), MIN_SAVING_PAUSE_MS);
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
