import { bound, devTraceStyled, Initable, logger, reaction } from "@zorvy/signals";
import { sleep, startTimer } from "@zorvy/utils";
import { AbortError } from "../errors/NetworkError.ts";
import type { LifecyclePhase } from "../pacing/PageState.ts";
import { pollingIntervals } from "../pacing/pollingIntervals.ts";
import type { SessionInfo, SessionStatus, SessionUser } from "../routes/responses.ts";

/** The state of the web page that the poll depends on, and the methods that receive the results. */
export interface StatusPollPageApi {
  readonly lifecyclePhase: LifecyclePhase;
  /** Whether the web page applies edits of other users. */
  readonly canApplyBundles: boolean;
  readonly isPushConnected: boolean;
  pollStatusSync(signal: AbortSignal): Promise<SessionStatus | undefined>;
  pollPermissionsSync(): Promise<unknown>;
  /** Loads and applies missed bundles. */
  actualizeBundles(): Promise<unknown>;
  setTimeline(timeline: number): void;
  setPermissions(permissions: unknown): void;
  receiveInfo(info: SessionInfo): void;
  receiveUsers(users: readonly SessionUser[]): void;
}

interface Prefetch {
  consume(signal: AbortSignal): Promise<SessionStatus | undefined>;
}

/** The maximum number of times that the delay before a retry doubles. */
const MAX_DOUBLINGS = 4;

/**
 * Loads the state of the session when the web page joins it. While the push channel is disconnected, polls for missed
 * edits and changed permissions every minute.
 */
export class StatusPoll extends Initable {
  readonly #page: StatusPollPageApi;
  readonly #prefetch: Prefetch | undefined;
  /** Incremented with each start and stop, so that results of earlier requests are ignored. */
  #epoch = 0;
  #isActive = false;
  #request = new AbortController();
  #stopTimer: (() => void) | undefined;

  constructor(page: StatusPollPageApi, prefetch?: Prefetch) {
    super();
    this.#page = page;
    this.#prefetch = prefetch;
  }

  override init(): void {
    super.init();
    reaction(
      () => this.#page.lifecyclePhase === "actualize" && this.#page.canApplyBundles,
      (isReady) => {
        if (isReady) void this.#check(true, this.#epoch);
      },
    );
    this.onDestroy(() => this.stop());
  }

  @bound start(): void {
    devTraceStyled("httpService", "start");
    this.#isActive = true;
    void this.#poll(0, ++this.#epoch);
  }

  @bound stop(): void {
    devTraceStyled("httpService", "stop");
    this.#isActive = false;
    this.#epoch++;
    this.#stopTimer?.();
    this.#request.abort();
  }

  /** Polls for missed edits immediately, even if the push channel is connected. */
  @bound restartDocumentPolling(): void {
    if (this.#page.lifecyclePhase === "online" && this.#page.canApplyBundles) void this.#check(true, this.#epoch);
  }

  #isCurrent(epoch: number): boolean {
    return this.#isActive && epoch === this.#epoch;
  }

  async #poll(attempt: number, epoch: number): Promise<void> {
    if (!this.#isCurrent(epoch)) return;
    this.#request.abort();
    this.#request = new AbortController();
    const { signal } = this.#request;
    try {
      const prefetched = await this.#prefetch?.consume(signal).catch(() => undefined);
      if (!this.#isCurrent(epoch)) return;
      const status = prefetched ?? (await this.#page.pollStatusSync(signal));
      if (status && this.#isCurrent(epoch)) this.#receive(status);
    } catch (error) {
      if (this.#isCurrent(epoch) && !(error instanceof AbortError))
        await this.#pollAgain(attempt, epoch, signal, error);
    }
  }

  async #pollAgain(attempt: number, epoch: number, signal: AbortSignal, error: unknown): Promise<void> {
    const additional = { attempt: attempt + 1 };
    logger.warn("Poll status sync failed, scheduling restart", "network", { error, additional });
    try {
      await sleep(pollingIntervals.statusPollRestart * 2 ** Math.min(attempt, MAX_DOUBLINGS), signal);
    } catch {
      return;
    }
    await this.#poll(attempt + 1, epoch);
  }

  #receive({ info, users }: SessionStatus): void {
    if (info) {
      this.#page.setTimeline(info.timeline);
      this.#page.receiveInfo(info);
    }
    if (users) this.#page.receiveUsers(users);
  }

  async #check(isForced: boolean, epoch: number): Promise<void> {
    if (!this.#isCurrent(epoch)) return;
    this.#stopTimer?.();
    if (!this.#page.canApplyBundles) return;
    devTraceStyled("httpService", "httpDdos");
    if (isForced || !this.#page.isPushConnected) {
      await Promise.allSettled([this.#refreshPermissions(epoch), this.#page.actualizeBundles()]);
    }
    if (!this.#isCurrent(epoch)) return;
    this.#stopTimer?.();
    if (!this.#page.canApplyBundles) return;
    this.#stopTimer = startTimer(() => void this.#check(false, epoch), pollingIntervals.commonPolling);
  }

  async #refreshPermissions(epoch: number): Promise<void> {
    const permissions = await this.#page.pollPermissionsSync();
    if (this.#isCurrent(epoch)) this.#page.setPermissions(permissions);
  }
}
