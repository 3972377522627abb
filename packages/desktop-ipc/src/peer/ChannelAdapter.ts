import { ok, type Result } from "@zorvy/utils";
import type { PortPeer } from "./PortPeer.ts";

const PUSH_TIMEOUT_MS = 10_000;

/** What an endpoint answers. Failures carry a short text, or none where there is nothing to add. */
export type Answer<T = unknown> = Result<T, string | undefined>;

/** Answers requests. Whatever it throws reaches the asking side as a failure with the error's message. */
export type ChannelHandler = (payload: unknown) => Answer | Promise<Answer>;

export interface AdapterOptions {
  /** Endpoints whose handlers come later; requests wait for them. */
  deferredHandlers?: readonly string[];
  /**
   * Endpoints that push a change of state, each with the endpoint that answers the whole state. A push is dropped until
   * the other side has asked for the state, because it could do nothing with the change.
   */
  stateSnapshotRequests?: Readonly<Record<string, string>>;
  /** How long the other side may take to answer, by endpoint, in milliseconds. */
  requestTimeouts?: Readonly<Record<string, number>>;
  /** The limit of the endpoints that `requestTimeouts` doesn't name. Without it they wait until the channel closes. */
  askTimeoutMs?: number;
}

/** One endpoint table's share of a `PortPeer`: its handlers and requests end together. */
export class ChannelAdapter {
  readonly #peer: PortPeer;
  readonly #options: AdapterOptions;
  /** The state endpoints that the other side has asked since the port was attached. */
  readonly #requestedStates = new Set<string>();
  #active = true;

  constructor(peer: PortPeer, options: AdapterOptions) {
    this.#peer = peer;
    this.#options = options;
  }

  /** False once the adapter has been destroyed. */
  get active(): boolean {
    return this.#active;
  }

  /** Resolves to the other side's answer. Rejects only when the channel closes or the time runs out. */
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

  /** Removes the handlers and rejects the requests that still wait. */
  destroy(): void {
    if (!this.#active) return;
    this.#active = false;
    this.#peer.withdraw(this);
  }

  /** The peer calls this when its port has gone: the next page knows no state yet. */
  forgetRequestedStates(): void {
    this.#requestedStates.clear();
  }
}
