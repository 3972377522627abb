import { setTimeout as sleep } from "node:timers/promises";
import { system } from "@zorvy/desktop-shell";
import { combineAbortSignals, VError } from "@zorvy/utils";
import type { FetchRestrictions } from "./systemFetch.ts";

type Fetch = (input: string | URL | Request, init?: RequestInit & FetchRestrictions) => Promise<Response>;

/** How long after the start of the process the first window is visible. */
const START_MS = 3000;

/** Aborted while the developer tools emulate a lost network. Never in released builds. */
const outage = new AbortController();

/** Network access of the main process. */
export const NetworkSystem = {
  /** Whether the machine has a network connection. The internet may be unreachable nevertheless. */
  isOnline(): boolean {
    return !outage.signal.aborted && system.isOnline();
  },

  isOfflineEmulated(): boolean {
    return outage.signal.aborted;
  },

  /** Makes the requests of any client fail during an emulated outage, as well as by their caller's signal. */
  withCancellation(request: Fetch): Fetch {
    return (input, init) => {
      outage.signal.throwIfAborted();
      const own = init?.signal ?? (input instanceof Request ? input.signal : undefined);
      return request(input, { ...init, signal: combineAbortSignals(own, outage.signal) });
    };
  },

  /** Requests an address without cookies, cache or redirects. */
  fetch(input: string | URL | Request, init?: RequestInit & FetchRestrictions): Promise<Response> {
    const options: RequestInit = { credentials: "omit", cache: "no-store", redirect: "manual", ...init };
    return NetworkSystem.withCancellation(fetchAfterStart)(input, options);
  },

  /** Calls `listener` when an outage is emulated. Returns the function that unsubscribes it. */
  subscribe(listener: () => void): () => void {
    outage.signal.addEventListener("abort", listener);
    return () => outage.signal.removeEventListener("abort", listener);
  },

  enableNetworkEmulation(_: { offline: boolean }): never {
    throw new VError("Network emulation is unavailable in public builds");
  },
};

/**
 * The first request loads the HTTP client, which blocks the process. It waits so that the first window isn't delayed.
 */
async function fetchAfterStart(
  input: string | URL | Request,
  init?: RequestInit & FetchRestrictions,
): Promise<Response> {
  const left = START_MS - performance.now();
  if (left > 0) await sleep(left, undefined, { signal: init?.signal ?? undefined });
  const { systemFetch } = await import("./systemFetch.ts");
  return systemFetch(input, init);
}
