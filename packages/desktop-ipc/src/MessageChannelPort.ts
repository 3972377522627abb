import type { Port } from "./Port.ts";

/** The port of a `MessageChannel`, in a page or in Node.js. */
export interface ChannelEnd {
  postMessage(message: unknown): void;
  start(): void;
  close(): void;
  addEventListener(type: string, listener: (event: any) => void): void;
}

/** Makes one end of a `MessageChannel` a `Port`. */
export class MessageChannelPort implements Port {
  readonly #end: ChannelEnd;
  readonly #messageListeners = new Set<(message: unknown) => void>();
  readonly #closeListeners = new Set<() => void>();
  #started = false;
  #closed = false;

  constructor(end: ChannelEnd) {
    this.#end = end;
    end.addEventListener("close", () => this.#lose());
  }

  postMessage(message: unknown): void {
    // A closed channel would swallow the message.
    if (this.#closed) throw new Error("The port is closed");
    this.#end.postMessage(message);
  }

  start(): void {
    if (this.#started) return;
    this.#started = true;
    // Not earlier: in Node.js the first listener starts the port.
    this.#end.addEventListener("message", (event: MessageEvent) => this.#deliver(event.data));
    this.#end.addEventListener("messageerror", () => {
      this.#lose();
      this.#end.close();
    });
    this.#end.start();
  }

  close(): void {
    this.#closed = true;
    this.#end.close();
  }

  on(event: "message" | "close", listener: (message?: any) => void): () => void {
    const listeners: Set<(message?: any) => void> = event === "message" ? this.#messageListeners : this.#closeListeners;
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  #deliver(message: unknown): void {
    if (this.#closed) return;
    for (const listener of this.#messageListeners) listener(message);
  }

  #lose(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const listener of this.#closeListeners) listener();
  }
}
