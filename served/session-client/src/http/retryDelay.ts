import { clamp } from "@zorvy/utils";

/** How to retry a request when the server asks the client to wait. */
export interface RetryOptions {
  afterStatusCodes: readonly number[];
  /** The maximum number of retries of a request. */
  limit: number;
  maxRetryAfter: number;
  /** The delay if the server's value can't be read. */
  fallbackDelay: number;
}

export const defaultRetryOptions: RetryOptions = {
  afterStatusCodes: [429, 503],
  limit: 2,
  maxRetryAfter: 60_000,
  fallbackDelay: 1000,
};

const RETRY_HEADERS = [
  "Retry-After",
  "RateLimit-Reset",
  "X-RateLimit-Retry-After",
  "X-RateLimit-Reset",
  "X-Rate-Limit-Reset",
];

/** Larger "reset" values are times, smaller ones are durations. */
const FIRST_EPOCH_RESET = Date.UTC(2024, 0, 1);

/** Returns the delay before a refused request is retried, or `undefined` if it isn't. */
export function retryDelayFor(response: Response, options: RetryOptions): number | undefined {
  if (!options.afterStatusCodes.includes(response.status)) return undefined;
  const name = RETRY_HEADERS.find((header) => response.headers.has(header));
  if (!name) return undefined;
  const delay = parseRetryHeader(response.headers.get(name)!, name.endsWith("Reset"));
  return Math.min(delay ?? options.fallbackDelay, options.maxRetryAfter);
}

/** Parses seconds, a date or, if `mayBeEpoch`, a timestamp in seconds. Returns milliseconds from now. */
export function parseRetryHeader(value: string, mayBeEpoch: boolean): number | undefined {
  if (!value.trim()) return undefined;
  const milliseconds = Number(value) * 1000;
  const isEpoch = mayBeEpoch && milliseconds >= FIRST_EPOCH_RESET;
  const delay = Number.isNaN(milliseconds) ? Date.parse(value) - Date.now() : milliseconds - (isEpoch ? Date.now() : 0);
  return Number.isNaN(delay) ? undefined : clamp(delay, 0, Number.POSITIVE_INFINITY);
}
