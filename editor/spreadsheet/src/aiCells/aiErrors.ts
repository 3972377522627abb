/** Error names by the status codes of the AI service. */
const ERRORS: Readonly<Record<number, string>> = {
  1: "db-input-violation",
  2: "id-not-found",
  3: "invalid-data",
  4: "invalid-attributes",
  5: "token-limit-exceeded",
  6: "na",
  8: "timeout",
  9: "range-too-large",
  401: "no-login",
  402: "no-free-requests",
  404: "ai-disabled",
};

/** Errors that the same request would cause again. */
const LASTING = new Set(["token-limit-exceeded", "range-too-large", "ai-disabled"]);
/** Errors for which the service refuses all requests. */
const BLOCKING = new Set(["ai-disabled", "no-free-requests", "no-login"]);

export function aiErrorOf(code: number): string {
  return ERRORS[code] ?? "na";
}

export function canRetryAiError(error: string): boolean {
  return !LASTING.has(error);
}

export function isBlockingAiError(error: string): boolean {
  return BLOCKING.has(error);
}
