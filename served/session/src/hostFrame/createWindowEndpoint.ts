import { devTraceStyled } from "@zorvy/signals";
import type { Endpoint } from "comlink";

/** Distinguishes the messages between a web page and its host from all other messages. */
const CHANNEL = "zorvy-host-frame";

interface Payload {
  readonly id?: string;
  readonly type: string;
  readonly path?: readonly string[];
}

const ANSWERS: readonly string[] = ["RAW", "HANDLER"];

/**
 * One end of the connection between a web page and its host. It accepts messages only from the window `other`, and only
 * while that shows a page of `origin`. The other end can call the methods of `api`, but can't access anything else
 * through them.
 */
export function createWindowEndpoint(
  other: Window,
  origin: string,
  api: object,
  { own = window, signal }: { own?: EventTarget; signal?: AbortSignal } = {},
): Endpoint {
  const heard = new Map<unknown, EventListener>();
  /** The ids of requests without a response yet. */
  const pending = new Set<string | undefined>();
  signal?.addEventListener("abort", () => pending.clear());
  return {
    postMessage(payload, transfer) {
      const { type, id }: Payload = payload;
      if (!ANSWERS.includes(type)) {
        pending.add(id);
        devTraceStyled("hostFrame", "request sent", { type, id });
      }
      other.postMessage({ channel: CHANNEL, payload }, origin, transfer);
    },
    addEventListener(type, listener) {
      const hear = (event: Event) => {
        const { source, data, origin: sender } = event as MessageEvent;
        if (source !== other || sender !== origin || data?.channel !== CHANNEL) return;
        const { type, id }: Payload = data.payload;
        if (ANSWERS.includes(type) && pending.delete(id))
          devTraceStyled("hostFrame", "response received", { type, id });
        if (isAllowed(data.payload, api)) hand(listener, new MessageEvent("message", { data: data.payload }));
      };
      heard.set(listener, hear);
      own.addEventListener(type, hear, { signal });
    },
    removeEventListener(type, listener) {
      own.removeEventListener(type, heard.get(listener) ?? null);
      heard.delete(listener);
    },
  };
}

function hand(listener: EventListenerOrEventListenerObject, event: Event): void {
  if (typeof listener === "function") listener(event);
  else listener.handleEvent(event);
}

/**
 * Allows only the object's own methods. Access to inherited members would give access to everything through
 * `constructor`.
 */
function isAllowed({ type, path }: Payload, api: object): boolean {
  return ANSWERS.includes(type) || (type === "APPLY" && path?.length === 1 && Object.hasOwn(api, path[0]!));
}
