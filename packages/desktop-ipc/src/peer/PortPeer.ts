import { err, isPlainObject, startTimer, toError, VError } from "@zorvy/utils";
import type { Port } from "../ports/Port.ts";
import { encodeBinaryMessage } from "../transfer/binaryMessage.ts";
import { type AdapterOptions, type Answer, ChannelAdapter, type ChannelHandler } from "./ChannelAdapter.ts";
import { ChannelTimeoutError } from "./ChannelTimeoutError.ts";
import { type OutgoingMessage, PortLink } from "./PortLink.ts";

/** Rejects a request if the channel is closed, or closes before there is a response. */
export class ChannelClosedError extends VError {
  override name = "ChannelClosedError";

  constructor(eventName: string, winID: number) {
    super("IPC channel {eventName} closed before window {winID} answered", { additional: { eventName, winID } });
  }
}

/** Why a peer lost its port: it was closed, or the window is loading another page. */
export type DisconnectReason = "closed" | "navigation";

interface PendingRequest {
  owner: ChannelAdapter;
  endpoint: string;
  resolve: (answer: Answer) => void;
  reject: (error: VError) => void;
  stopTimer: (() => void) | undefined;
}

interface Registration {
  owner: ChannelAdapter;
  /** `undefined` while the handler is only announced. */
  handler: ChannelHandler | undefined;
  /** Requests that arrived before the handler was registered. */
  waiting: (() => void)[];
}

/**
 * One end of the request channel between the main process and a window. Both ends can send requests.
 *
 * A peer is attached to one port at a time, and can be attached to another one later. When a port is lost, its pending
 * requests fail, and late messages from it are ignored. Each endpoint table uses the peer through its own adapter.
 */
export class PortPeer {
  readonly #windowId: number;
  readonly #onDisconnect: ((reason: DisconnectReason) => void) | undefined;
  readonly #adapters = new Set<ChannelAdapter>();
  readonly #handlers = new Map<string, Registration>();
  readonly #pending = new Map<number, PendingRequest>();
  #outbox: OutgoingMessage[] = [];
  #link: PortLink | undefined;
  #lastId = 0;
  #lastIncomingId = 0;
  #closed = false;
  #destroyed = false;

  /** `windowId` is used in error messages. `onDisconnect` is called when the peer has lost its port. */
  constructor(windowId = 0, onDisconnect?: (reason: DisconnectReason) => void) {
    this.#windowId = windowId;
    this.#onDisconnect = onDisconnect;
  }

  /** Attaches a port, and sends the queued requests. If the peer already has a port, the new one is closed. */
  attach(port: Port): void {
    if (this.#destroyed || this.#link) {
      port.close();
      return;
    }
    this.#closed = false;
    const link = new PortLink(
      port,
      (message) => this.#receive(link, message),
      () => {
        if (this.#link === link) this.disconnect();
      },
    );
    this.#link = link;
    for (const message of this.#outbox.splice(0)) link.send(message);
  }

  /**
   * Closes the port and rejects all requests. Until the next port is attached, new requests are rejected, too, or
   * queued after a navigation.
   */
  disconnect(reason: DisconnectReason = "closed"): void {
    const link = this.#link;
    this.#closed = reason === "closed";
    this.#link = undefined;
    this.#outbox = [];
    this.#lastIncomingId = 0;
    link?.close();
    for (const registration of this.#handlers.values()) registration.waiting = [];
    for (const adapter of this.#adapters) adapter.forgetRequestedStates();
    this.#rejectPending();
    if (link) this.#onDisconnect?.(reason);
  }

  /** Throws if a deferred endpoint already has a handler. */
  createAdapter(options: AdapterOptions = {}): ChannelAdapter {
    const deferred = options.deferredHandlers ?? [];
    for (const endpoint of deferred) if (this.#handlers.has(endpoint)) throw alreadyRegistered(endpoint);
    const owner = new ChannelAdapter(this, options);
    this.#adapters.add(owner);
    for (const endpoint of deferred) this.#handlers.set(endpoint, { owner, handler: undefined, waiting: [] });
    return owner;
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.disconnect();
    for (const adapter of this.#adapters) adapter.destroy();
  }

  /** Sends a request of an adapter. */
  request(owner: ChannelAdapter, endpoint: string, payload: unknown, timeoutMs: number | undefined): Promise<Answer> {
    if (!owner.active || this.#closed) return Promise.reject(new ChannelClosedError(endpoint, this.#windowId));
    const id = ++this.#lastId;
    const message = encodeBinaryMessage({ kind: "request", id, endpoint, payload }, "rpc");
    // Only this request fails: the channel serves the whole window, and other requests may be shorter.
    if (!message.ok) return Promise.resolve(message);
    return new Promise((resolve, reject) => {
      const stopTimer =
        timeoutMs === undefined
          ? undefined
          : startTimer(() => {
              this.#pending.delete(id);
              reject(new ChannelTimeoutError(endpoint, this.#windowId, timeoutMs));
            }, timeoutMs);
      this.#pending.set(id, { owner, endpoint, resolve, reject, stopTimer });
      this.#send({ content: message.payload, isWanted: () => this.#pending.has(id) });
    });
  }

  /** Registers the handler of an adapter's endpoint. Returns the function that removes it. */
  register(owner: ChannelAdapter, endpoint: string, handler: ChannelHandler): () => void {
    if (!owner.active || this.#destroyed) return () => {};
    const announced = this.#handlers.get(endpoint);
    if (announced && (announced.owner !== owner || announced.handler)) throw alreadyRegistered(endpoint);
    const registration: Registration = { owner, handler, waiting: [] };
    this.#handlers.set(endpoint, registration);
    for (const proceed of announced?.waiting ?? []) proceed();
    return () => {
      if (this.#handlers.get(endpoint) === registration) this.#handlers.delete(endpoint);
    };
  }

  /** Removes all handlers and requests of a destroyed adapter. */
  withdraw(owner: ChannelAdapter): void {
    this.#adapters.delete(owner);
    for (const [endpoint, registration] of this.#handlers) {
      if (registration.owner !== owner) continue;
      this.#handlers.delete(endpoint);
      for (const proceed of registration.waiting) proceed();
    }
    this.#rejectPending(owner);
  }

  #send(message: OutgoingMessage): void {
    if (this.#link) this.#link.send(message);
    else this.#outbox.push(message);
  }

  #receive(link: PortLink, message: unknown): void {
    if (!isPlainObject(message) || !Number.isSafeInteger(message.id) || (message.id as number) < 1) {
      this.disconnect();
      return;
    }
    const { kind, endpoint, payload } = message;
    const id = message.id as number;
    if (kind === "response" && isAnswer(payload)) {
      this.#settle(id, payload);
    } else if (kind === "request" && typeof endpoint === "string" && id > this.#lastIncomingId) {
      this.#lastIncomingId = id;
      void this.#answer(link, id, endpoint, payload);
    } else {
      this.disconnect();
    }
  }

  async #answer(link: PortLink, id: number, endpoint: string, payload: unknown): Promise<void> {
    const registration = this.#handlers.get(endpoint);
    if (registration && !registration.handler) {
      registration.waiting.push(() => void this.#answer(link, id, endpoint, payload));
      return;
    }
    let answer: Answer = err("IPC operation is unavailable");
    if (registration?.handler) {
      answer = await run(registration.handler, payload);
      if (!registration.owner.active) answer = err("IPC handler was disposed");
    }
    if (this.#link !== link) return;
    let response = encodeBinaryMessage({ kind: "response", id, payload: answer }, "rpc");
    if (!response.ok) response = encodeBinaryMessage({ kind: "response", id, payload: response }, "rpc");
    if (response.ok) link.send({ content: response.payload, isWanted: () => true });
  }

  #settle(id: number, answer: Answer): void {
    const request = this.#pending.get(id);
    if (!request) return;
    this.#pending.delete(id);
    request.stopTimer?.();
    request.resolve(answer);
  }

  /** Rejects the pending requests of one adapter or, without `owner`, of all. */
  #rejectPending(owner?: ChannelAdapter): void {
    for (const [id, request] of this.#pending) {
      if (owner && request.owner !== owner) continue;
      this.#pending.delete(id);
      request.stopTimer?.();
      request.reject(new ChannelClosedError(request.endpoint, this.#windowId));
    }
  }
}

async function run(handler: ChannelHandler, payload: unknown): Promise<Answer> {
  try {
    return await handler(payload);
  } catch (error) {
    return err(toError(error).message);
  }
}

function isAnswer(value: unknown): value is Answer {
  return isPlainObject(value) && typeof value.ok === "boolean";
}

function alreadyRegistered(endpoint: string): VError {
  return new VError("IPC handler already registered for {endpoint}", { additional: { endpoint } });
}
