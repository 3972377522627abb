import { computed, Initable, logger, reaction, service } from "@zorvy/signals";
import { assertIsDefined, startTimer } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { networkStatusService } from "../session/NetworkStatusService.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { chooseSyncStatus, currentSyncFlags, SyncStatus } from "./SyncStatus.ts";

const MINUTE = 60_000;

/** When to log that edits can't be sent, in minutes since the last success. */
export const syncStuckReportConfig = {
  reportMinutes: [1, 2, 5, 10],
  /** After the last of `reportMinutes`, the interval of further reports. */
  repeatIntervalMinutes: 10,
  /** Shorter interruptions aren't logged when they end. */
  recoveredReportMinMinutes: 1,
} as const;

/** Returns the minute of the report after the one at `minute`. */
export function nextReportMinuteAfter(minute: number): number {
  const { reportMinutes, repeatIntervalMinutes } = syncStuckReportConfig;
  return reportMinutes.find((next) => next > minute) ?? minute + repeatIntervalMinutes;
}

/** Logs when edits can't be sent to the server, at increasing intervals, and when they could be sent again. */
export class SyncStuckReporter extends Initable {
  #stuckSince: number | undefined;
  #nextReportMinute = 1;
  #stopTimer = () => {};

  /** `undefined` in a draft, which isn't sent to the server. */
  @computed get indicatorStatus(): SyncStatus | undefined {
    return sessionAppStore.isDraftMode ? undefined : chooseSyncStatus(currentSyncFlags());
  }

  get isSyncPending(): boolean {
    return this.indicatorStatus === SyncStatus.SAVING;
  }

  override init(): void {
    super.init();
    reaction(
      () => this.isSyncPending,
      (isPending) => (isPending ? this.#startTracking() : this.#finishTracking()),
      { fireImmediately: true },
    );
    this.onDestroy(() => this.#stopTimer());
  }

  /** Returns details for the log that may explain the problem. */
  collectSyncState(): Record<string, unknown> {
    const { lifecyclePhase, restrictions } = sessionAppStore;
    const { push, sync } = editingSession;
    return {
      lifecyclePhase,
      restrictions,
      unconfirmedSize: sync?.unconfirmedSize,
      isWsActive: push.isConnected,
      networkStatus: networkStatusService.isOnline ? "online" : "offline",
      lastActualizationError: sync?.lastFailure?.message,
    };
  }

  #startTracking(): void {
    if (this.#stuckSince !== undefined) return;
    this.#stuckSince = Date.now();
    this.#nextReportMinute = 1;
    this.#scheduleReport();
  }

  #scheduleReport(): void {
    assertIsDefined(this.#stuckSince, "Sync stuck report is scheduled outside of a stuck episode");
    const delay = Math.max(0, this.#stuckSince + this.#nextReportMinute * MINUTE - Date.now());
    this.#stopTimer = startTimer(() => this.#report(), delay);
  }

  #report(): void {
    const stuckMinutes = this.#nextReportMinute;
    this.#nextReportMinute = nextReportMinuteAfter(stuckMinutes);
    logger.warn("Sync is stuck", "network", { additional: { stuckMinutes, ...this.collectSyncState() } });
    this.#scheduleReport();
  }

  #finishTracking(): void {
    if (this.#stuckSince === undefined) return;
    this.#stopTimer();
    const duration = Date.now() - this.#stuckSince;
    this.#stuckSince = undefined;
    const isWorthALine = duration >= syncStuckReportConfig.recoveredReportMinMinutes * MINUTE;
    if (!isWorthALine || this.indicatorStatus !== SyncStatus.SUCCESS) return;
    const additional = { stuckSeconds: Math.round(duration / 1000), ...this.collectSyncState() };
    logger.info("Sync recovered", "network", { additional });
  }
}

export const syncStuckReporter = service(SyncStuckReporter);
