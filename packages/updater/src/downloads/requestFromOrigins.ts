/*
 * Follows redirects by hand, so that each address is checked before it is requested.
 * `requestFromOrigins` keeps the count of redirects and the last status, which become part of the
 * error when it refuses an address. `checkAddress` only judges and leaves throwing to it.
 * Responses that aren't returned have their bodies discarded; the returned one still has its body,
 * which the caller must read or discard.
 */
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import { type RedirectReason, TransferError } from "./TransferError.ts";

export type UpdateFetch = (url: string, init: RequestInit) => Promise<Response>;

/** The network access of the updater. */
export interface UpdateNetwork {
  fetch: UpdateFetch;
  /** See `UpdaterConfig`. If empty, all requests are rejected. */
  allowedUpdateOrigins: readonly string[];
}

export interface UpdateResponse {
  response: Response;
  finalUrl: string;
  redirectCount: number;
}

const REDIRECTS = [301, 302, 303, 307, 308];
const MAX_REDIRECTS = 5;
const MAX_URL_LENGTH = 2048;
const WILDCARD = "https://*";

/**
 * Requests an address of the first allowed origin, and follows redirects only to allowed origins. Throws a
 * `TransferError`, or the error of `fetch`.
 */
export async function requestFromOrigins(
  url: string,
  { fetch, allowedUpdateOrigins }: UpdateNetwork,
  init: RequestInit,
): Promise<UpdateResponse> {
  let redirectCount = 0;
  let httpStatus: number | null = null;
  // Reads the count and status at the time of the refusal; the status is `null` if no response has
  // arrived yet.
  const refuse = (redirectReason: RedirectReason): never => {
    throw new TransferError({ failureKind: "redirectPolicy", redirectReason, redirectCount, httpStatus });
  };
  const check = (address: string, base: string | undefined, origins: readonly string[]): string => {
    const checked = checkAddress(address, base, origins);
    return "refused" in checked ? refuse(checked.refused) : checked.url;
  };

  let current = check(url, undefined, allowedUpdateOrigins.slice(0, 1));
  for (;;) {
    // `redirect` comes after `init`, so callers can't turn automatic redirects on.
    const response = await fetch(current, { ...init, redirect: "manual" });
    try {
      httpStatus = response.status;
      // A `fetch` that ignores `manual` has already visited addresses that weren't checked.
      if (response.redirected) refuse("automaticRedirect");
      current = check(response.url || current, undefined, allowedUpdateOrigins);
      if (!REDIRECTS.includes(response.status)) return { response, finalUrl: current, redirectCount };
      // Compared before counting: the fifth redirect is followed, the sixth refused.
      if (redirectCount === MAX_REDIRECTS) refuse("redirectLimit");
      current = check(response.headers.get("location") ?? refuse("missingLocation"), current, allowedUpdateOrigins);
    } catch (error) {
      await discardBody(response);
      throw error;
    }
    await discardBody(response);
    redirectCount++;
  }
}

/**
 * Frees the connection of a response that isn't read to its end. `reason` is the error that has ended the reading: it
 * isn't logged again.
 */
export async function discardBody(
  response: Response,
  failure = "http.responseBody.cancel.failed",
  reason?: unknown,
): Promise<void> {
  // A failed cancellation is only logged, so it can't replace the error that is about to be
  // rethrown.
  await response.body?.cancel().catch((error) => {
    if (error !== reason) logUpdateWarning(failure, error);
  });
}

function checkAddress(
  address: string,
  base: string | undefined,
  origins: readonly string[],
): { url: string } | { refused: RedirectReason } {
  // The length is that of the address as given, before `base` is added. Backslashes are refused
  // because URL parsing treats them as slashes, so `\\host\a` would lead to another host.
  if (!address || address.length > MAX_URL_LENGTH || address.includes("\\") || !URL.canParse(address, base)) {
    return { refused: "invalidUrl" };
  }
  const url = new URL(address, base);
  if (url.protocol !== "https:") return { refused: "insecureProtocol" };
  if (url.username || url.password) return { refused: "credentials" };
  return origins.some((rule) => isOfOrigin(url, rule)) ? { url: url.href } : { refused: "origin" };
}

function isOfOrigin(url: URL, rule: string): boolean {
  if (!rule.startsWith(WILDCARD)) return url.origin === rule;
  const domain = rule.slice(WILDCARD.length);
  return !url.port && url.hostname.length > domain.length && url.hostname.endsWith(domain);
}
