/*
 * Adds up messages in memory by channel, kind and outcome, and logs the totals as one entry. The
 * first message of a window starts the timer and `flush` stops it, so no timer runs while nothing
 * is sent. A flush also happens when a message arrives after the window has ended, and on
 * destruction, so that the last counts are logged too.
 */
import { Destroyable, logger } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import type { RelayKind } from "./relayBody.ts";

type Counts = Record<string, number>;

interface Sample {
  count: number;
  bytes: number;
  maxBytes: number;
  totalAgeMs: number;
  maxAgeMs: number;
  /** The number of messages in each second. */
  readonly seconds: Counts;
  readonly sizes: Counts;
  readonly ages: Counts;
}

const WINDOW_MS = 60_000;
/**
 * The bounds are inclusive and must ascend, because `bucketOf` takes the first that fits: 256
 * bytes count as "256", 300 as "1024" and 100,000 as "more".
 */
const SIZE_BOUNDS = [256, 1024, 4096, 16_384, 65_536];
const AGE_BOUNDS = [50, 100, 250, 500, 1000, 5000, 30_000];
/** Other outcomes have no meaningful age. */
const AGED_OUTCOMES = ["sent", "error", "admitted"];

/** Counts messages to other users, and logs a summary every minute. */
export class RelayStatistics extends Destroyable {
  #windowStartedAt = Date.now();
  #samples = new Map<string, Sample>();
  #stopTimer: (() => void) | undefined;

  constructor() {
    super();
    this.onDestroy(() => this.flush());
  }

  record(kind: RelayKind, outcome: string, bytes = 0, ageMs = 0, channel = "relay"): void {
    // Without this, a late message would start the timer again after destruction.
    if (this.destroyed) return;
    const now = Date.now();
    if (now - this.#windowStartedAt >= WINDOW_MS) this.flush();
    const key = `${channel}:${kind}:${outcome}`;
    const sample = this.#samples.get(key) ?? emptySample();
    this.#samples.set(key, sample);
    sample.count++;
    sample.bytes += bytes;
    sample.maxBytes = Math.max(sample.maxBytes, bytes);
    sample.totalAgeMs += ageMs;
    sample.maxAgeMs = Math.max(sample.maxAgeMs, ageMs);
    count(sample.seconds, Math.floor(now / 1000));
    if (bytes > 0) count(sample.sizes, bucketOf(bytes, SIZE_BOUNDS));
    if (AGED_OUTCOMES.includes(outcome)) count(sample.ages, bucketOf(ageMs, AGE_BOUNDS));
    this.#stopTimer ??= startTimer(() => this.flush(), WINDOW_MS);
  }

  /** Logs the current counts and resets them. */
  flush(): void {
    this.#stopTimer?.();
    this.#stopTimer = undefined;
    // This also moves when there is nothing to log, so that the first message after a long pause
    // starts a full window.
    this.#windowStartedAt = Date.now();
    if (!this.#samples.size) return;
    // This new object still holds the samples after the map is cleared.
    const statistics = Object.fromEntries(this.#samples);
    logger.info("Relay send statistics", "network", { additional: { statistics } });
    this.#samples.clear();
  }
}

function emptySample(): Sample {
  return { count: 0, bytes: 0, maxBytes: 0, totalAgeMs: 0, maxAgeMs: 0, seconds: {}, sizes: {}, ages: {} };
}

function count(counts: Counts, key: string | number): void {
  counts[key] = (counts[key] ?? 0) + 1;
}

function bucketOf(value: number, bounds: readonly number[]): string {
  return String(bounds.find((bound) => value <= bound) ?? "more");
}
