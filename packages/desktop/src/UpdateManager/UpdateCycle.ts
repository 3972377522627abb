import type { UpdateError } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";

/** What a cycle has come to. One that had to wait for something is tried again soon. */
export type CycleOutcome = Result<"deferred" | "checked", UpdateError>;

/** When the next cycle comes. Without a delay there is none. */
export interface CycleSchedule {
  reason: "regular" | "retry" | "policyStopped";
  delayMs: number | null;
  consecutiveRetries: number;
}

const DAY_MS = 24 * 60 * 60_000;
const DAY_SPREAD = 0.05;
const FIRST_RETRY_MS = 60_000;
const LONGEST_RETRY_MS = 60 * 60_000;
const RETRY_SPREAD = 0.5;
const STOPPING_CODES = ["NOT_CONFIGURED", "CHANNEL_NOT_ALLOWED"];

/** Looks for updates once a day, and sooner after a failure. Copies that began together don't stay together. */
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
  const base = Math.min(FIRST_RETRY_MS * 2 ** Math.min(retries, 16), LONGEST_RETRY_MS);
  return { reason: "retry", delayMs: spread(base, RETRY_SPREAD, random), consecutiveRetries: retries + 1 };
}

function spread(delay: number, share: number, random: () => number): number {
  const value = random();
  const position = value >= 0 && value < 1 ? value : 0.5;
  return Math.round(delay * (1 + share * (2 * position - 1)));
}

/** Runs a cycle at once, and then one whenever its time has come. */
export class UpdateCycle {
  /** Why the last one has come to nothing. */
  failure: UpdateError | undefined;
  /** There will be no other one before the next start. */
  hasGivenUp = false;
  #isRunning = false;
  #retries = 0;
  #timer: NodeJS.Timeout | undefined;

  /** `onScheduled` hears how each cycle has ended. */
  constructor(
    private readonly run: () => Promise<CycleOutcome>,
    private readonly onScheduled: (outcome: CycleOutcome, schedule: CycleSchedule) => void,
  ) {}

  start(): void {
    if (this.#isRunning) return;
    this.#isRunning = true;
    void this.#turn();
  }

  /** A cycle that is under way goes to its end. */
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
