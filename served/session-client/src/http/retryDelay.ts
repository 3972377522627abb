import { clamp } from "@zorvy/utils";

/** How a request waits and repeats itself when the server asks for patience. */
export interface RetryOptions {
  afterStatusCodes: readonly number[];
  /** How often one request is repeated. */
  limit: number;
  maxRetryAfter: number;
  /** The wait when the server's own can't be read. */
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

/** A "reset" from here on is a moment, not a duration. */
const FIRST_EPOCH_RESET = Date.UTC(2024, 0, 1);

/** How long to wait before a refused request is repeated; `undefined` when it isn't to be. */
export function retryDelayFor(response: Response, options: RetryOptions): number | undefined {
  if (!options.afterStatusCodes.includes(response.status)) return undefined;
  const name = RETRY_HEADERS.find((header) => response.headers.has(header));
  if (!name) return undefined;
  const delay = parseRetryHeader(response.headers.get(name)!, name.endsWith("Reset"));
  return Math.min(delay ?? options.fallbackDelay, options.maxRetryAfter);
}

/** Reads seconds, a date or, where `mayBeEpoch` allows it, a time stamp in seconds as milliseconds from now. */
export function parseRetryHeader(value: string, mayBeEpoch: boolean): number | undefined {
  if (!value.trim()) return undefined;
  const milliseconds = Number(value) * 1000;
  const isEpoch = mayBeEpoch && milliseconds >= FIRST_EPOCH_RESET;
  const delay = Number.isNaN(milliseconds) ? Date.parse(value) - Date.now() : milliseconds - (isEpoch ? Date.now() : 0);
  return Number.isNaN(delay) ? undefined : clamp(delay, 0, Number.POSITIVE_INFINITY);
}
