import { ok, type Result } from "@zorvy/utils";
import type { PortPeer } from "./PortPeer.ts";

const PUSH_TIMEOUT_MS = 10_000;

/** The response to a request. Failures have a short reason, or `undefined`. */
export type Answer<T = unknown> = Result<T, string | undefined>;

/** Handles requests. Exceptions are returned to the caller as failures with the error's message. */
export type ChannelHandler = (payload: unknown) => Answer | Promise<Answer>;

export interface AdapterOptions {
  /** Endpoints whose handlers are registered later. Requests wait for them. */
  deferredHandlers?: readonly string[];
  /**
   * Endpoints that send state changes, each with the endpoint that returns the whole state. Changes are dropped until
   * the other side has requested the state, because it couldn't apply them.
   */
  stateSnapshotRequests?: Readonly<Record<string, string>>;
  /** Time limits for responses by endpoint, in milliseconds. */
  requestTimeouts?: Readonly<Record<string, number>>;
  /**
   * The time limit for endpoints that aren't in `requestTimeouts`. Without it, requests wait until the channel closes.
   */
  askTimeoutMs?: number;
}

/** The part of a `PortPeer` that belongs to one endpoint table. Its handlers and requests end together. */
export class ChannelAdapter {
  readonly #peer: PortPeer;
  readonly #options: AdapterOptions;
  /** The state endpoints that the other side has called since the port was attached. */
  readonly #requestedStates = new Set<string>();
  #active = true;

  constructor(peer: PortPeer, options: AdapterOptions) {
    this.#peer = peer;
    this.#options = options;
  }

  /** `false` after `destroy`. */
  get active(): boolean {
    return this.#active;
  }

  /** Resolves to the response. Rejects only if the channel closes or the time limit expires. */
  ask(endpoint: string, payload: unknown): Promise<Answer> {
    const { stateSnapshotRequests, requestTimeouts, askTimeoutMs } = this.#options;
    const state = stateSnapshotRequests?.[endpoint];
    if (state !== undefined && this.#active && !this.#requestedStates.has(state)) return Promise.resolve(ok());
    const pushTimeout = state === undefined ? undefined : PUSH_TIMEOUT_MS;
    return this.#peer.request(this, endpoint, payload, requestTimeouts?.[endpoint] ?? askTimeoutMs ?? pushTimeout);
  }

  /** Returns the function that removes the handler. */
  handle(endpoint: string, handler: ChannelHandler): () => void {
    const states = this.#options.stateSnapshotRequests;
    const isState = states !== undefined && Object.values(states).includes(endpoint);
    return this.#peer.register(this, endpoint, (payload) => {
      if (isState) this.#requestedStates.add(endpoint);
      return handler(payload);
    });
  }

  /** Removes the handlers and rejects pending requests. */
  destroy(): void {
    if (!this.#active) return;
    this.#active = false;
    this.#peer.withdraw(this);
  }

  /** Called when the port is lost: the next renderer must request the states again. */
  forgetRequestedStates(): void {
    this.#requestedStates.clear();
  }
}
