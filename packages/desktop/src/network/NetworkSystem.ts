import { setTimeout as sleep } from "node:timers/promises";
import { system } from "@zorvy/desktop-shell";
import { joinSignals, VError } from "@zorvy/utils";
import type { Reach } from "./systemFetch.ts";

type Fetch = (input: string | URL | Request, init?: RequestInit & Reach) => Promise<Response>;

/** When the process has been up for so long, the first window stands. */
const START_MS = 3000;

/** Aborted while the network is emulated to be away, which no public build does. */
const outage = new AbortController();

/** The main process's way to the network. */
export const NetworkSystem = {
  /** Whether the machine has a network. The internet may be out of reach all the same. */
  isOnline(): boolean {
    return !outage.signal.aborted && system.isOnline();
  },

  isOfflineEmulated(): boolean {
    return outage.signal.aborted;
  },

  /** Makes the requests of any client end with an emulated outage, as well as by their caller's signal. */
  withCancellation(request: Fetch): Fetch {
    return (input, init) => {
      outage.signal.throwIfAborted();
      const own = init?.signal ?? (input instanceof Request ? input.signal : undefined);
      return request(input, { ...init, signal: joinSignals(own, outage.signal) });
    };
  },

  /** Asks a server without handing on what earlier answers left behind, and without following it elsewhere. */
  fetch(input: string | URL | Request, init?: RequestInit & Reach): Promise<Response> {
    const options: RequestInit = { credentials: "omit", cache: "no-store", redirect: "manual", ...init };
    return NetworkSystem.withCancellation(fetchAfterStart)(input, options);
  },

  /** Hears when an outage is emulated. Returns the function that ends the subscription. */
  subscribe(listener: () => void): () => void {
    outage.signal.addEventListener("abort", listener);
    return () => outage.signal.removeEventListener("abort", listener);
  },

  enableNetworkEmulation(_: { offline: boolean }): never {
    throw new VError("Network emulation is unavailable in public builds");
  },
};

/** The first request loads its client, which holds the process up for longer than the first window should wait. */
async function fetchAfterStart(input: string | URL | Request, init?: RequestInit & Reach): Promise<Response> {
  const left = START_MS - performance.now();
  if (left > 0) await sleep(left, undefined, { signal: init?.signal ?? undefined });
  const { systemFetch } = await import("./systemFetch.ts");
  return systemFetch(input, init);
}
