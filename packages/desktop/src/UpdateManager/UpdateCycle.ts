import type { UpdateError } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";

/** The result of an update cycle. "deferred" cycles are repeated soon. */
export type CycleOutcome = Result<"deferred" | "checked", UpdateError>;

/** When the next cycle starts. `delayMs` is `null` if there is no next one. */
export interface CycleSchedule {
  reason: "regular" | "retry" | "policyStopped";
  delayMs: number | null;
  consecutiveRetries: number;
}

const DAY_MS = 24 * 60 * 60_000;
const DAY_SPREAD = 0.05;
const FIRST_RETRY_MS = 60_000;
const MAX_RETRY_MS = 60 * 60_000;
const RETRY_SPREAD = 0.5;
const STOPPING_CODES = ["NOT_CONFIGURED", "CHANNEL_NOT_ALLOWED"];

/**
 * Schedules a cycle once a day, or sooner after a failure. The delay is random, so that copies started together don't
 * stay synchronised.
 */
export function scheduleNextCycle(outcome: CycleOutcome, retries: number, random = Math.random): CycleSchedule {
  const regular: CycleSchedule = {
    reason: "regular",
    delayMs: spread(DAY_MS, DAY_SPREAD, random),
    consecutiveRetries: 0,
  };
  if (outcome.ok && outcome.payload === "checked") return regular;
  if (!outcome.ok) {
    const { code, retryability } = outcome.error;
    const isHopeless = code === "SYSTEM_TARGET_UNAVAILABLE" && retryability === "terminal";
    if (isHopeless || STOPPING_CODES.includes(code)) {
      return { reason: "policyStopped", delayMs: null, consecutiveRetries: 0 };
    }
    if (code === "UPDATE_VERSION_REJECTED") return regular;
  }
  const base = Math.min(FIRST_RETRY_MS * 2 ** Math.min(retries, 16), MAX_RETRY_MS);
  return { reason: "retry", delayMs: spread(base, RETRY_SPREAD, random), consecutiveRetries: retries + 1 };
}

function spread(delay: number, share: number, random: () => number): number {
  const value = random();
  const position = value >= 0 && value < 1 ? value : 0.5;
  return Math.round(delay * (1 + share * (2 * position - 1)));
}

/** Runs a cycle immediately, and then again whenever it is due. */
export class UpdateCycle {
  /** Why the last cycle failed. */
  failure: UpdateError | undefined;
  /** Whether no further cycle runs until the next start. */
  hasGivenUp = false;
  #isRunning = false;
  #retries = 0;
  #timer: NodeJS.Timeout | undefined;

  /** `onScheduled` is called after each cycle, with its outcome and the schedule of the next one. */
  constructor(
    private readonly run: () => Promise<CycleOutcome>,
    private readonly onScheduled: (outcome: CycleOutcome, schedule: CycleSchedule) => void,
  ) {}

  start(): void {
    if (this.#isRunning) return;
    this.#isRunning = true;
    void this.#turn();
  }

  /** Cancels the next cycle. A running one continues. */
  stop(): void {
    this.#isRunning = false;
    clearTimeout(this.#timer);
  }

  async #turn(): Promise<void> {
    const outcome = await this.run();
    const schedule = scheduleNextCycle(outcome, this.#retries);
    this.#retries = schedule.consecutiveRetries;
    this.failure = outcome.ok ? undefined : outcome.error;
    this.hasGivenUp = schedule.delayMs === null;
    this.onScheduled(outcome, schedule);
    if (this.#isRunning && schedule.delayMs !== null) {
      this.#timer = setTimeout(() => void this.#turn(), schedule.delayMs).unref();
    }
  }
}
