import type { Port } from "./Port.ts";

/** A port of a `MessageChannel`, in a browser or in Node.js. */
export interface NativeMessagePort {
  postMessage(message: unknown, transfer: ArrayBuffer[]): void;
  start(): void;
  close(): void;
  addEventListener(type: string, listener: (event: any) => void): void;
}

/** Browsers don't report when the other end of a channel closes, so this is sent as the last message. */
const CLOSED = "zorvy:port-closed";

/** Wraps one end of a `MessageChannel` as a `Port`. The other end must be wrapped, too, to be notified of a close. */
export class MessageChannelPort implements Port {
  readonly #end: NativeMessagePort;
  readonly #messageListeners = new Set<(message: unknown) => void>();
  readonly #closeListeners = new Set<() => void>();
  #started = false;
  #closed = false;

  constructor(end: NativeMessagePort) {
    this.#end = end;
    end.addEventListener("close", () => this.#lose());
  }

  /** Buffers in `transfer` are moved to the other end instead of being copied, and are empty afterwards. */
  postMessage(message: unknown, transfer: ArrayBuffer[] = []): void {
    // A closed channel would silently drop the message.
    if (this.#closed) throw new Error("The port is closed");
    this.#end.postMessage(message, transfer);
  }

  start(): void {
    if (this.#started) return;
    this.#started = true;
    // Added only now, because in Node.js the first listener starts the port.
    this.#end.addEventListener("message", (event: MessageEvent) => this.#deliver(event.data));
    this.#end.addEventListener("messageerror", () => {
      this.close();
      this.#notifyClosed();
    });
    this.#end.start();
  }

  close(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.#end.postMessage(CLOSED, []);
    this.#end.close();
  }

  on(event: "message" | "close", listener: (message?: any) => void): () => void {
    const listeners: Set<(message?: any) => void> = event === "message" ? this.#messageListeners : this.#closeListeners;
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  #deliver(message: unknown): void {
    if (message === CLOSED) this.#lose();
    else if (!this.#closed) for (const listener of this.#messageListeners) listener(message);
  }

  #lose(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.#end.close();
    this.#notifyClosed();
  }

  #notifyClosed(): void {
    for (const listener of this.#closeListeners) listener();
  }
}
