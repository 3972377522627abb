import { startTimer } from "@zorvy/utils";
import type { Port } from "../ports/Port.ts";
import { BinaryTransfer } from "../transfer/BinaryTransfer.ts";
import type { BinaryMessage } from "../transfer/binaryMessage.ts";

const SEND_TIMEOUT_MS = 120_000;

/** An encoded message that is waiting to be sent. */
export interface OutgoingMessage {
  content: BinaryMessage;
  /** Checked just before sending: cancelled requests aren't sent. */
  isWanted(): boolean;
}

/**
 * The connection of a peer with one port: sends messages one after another, and receives complete ones. Every port gets
 * a new link, so nothing from an old port can reach the new one.
 */
export class PortLink {
  readonly #port: Port;
  readonly #transfer: BinaryTransfer;
  readonly #onLost: () => void;
  readonly #unlisten: (() => void)[];
  #sending = Promise.resolve();
  #closed = false;

  /** `onLost` is called if the port closes or fails, but not after `close`. */
  constructor(port: Port, onMessage: (message: unknown) => void, onLost: () => void) {
    this.#port = port;
    this.#onLost = onLost;
    this.#transfer = new BinaryTransfer((...posted) => port.postMessage(...posted), undefined, "rpc");
    this.#unlisten = [
      port.on("close", onLost),
      port.on("message", (frame) => {
        const message = this.#transfer.accept(frame);
        if (message?.ok) onMessage(message.payload);
        else if (message) onLost();
      }),
    ];
    port.start();
  }

  send(message: OutgoingMessage): void {
    this.#sending = this.#sending.then(() => this.#sendNow(message));
  }

  close(): void {
    this.#closed = true;
    for (const unlisten of this.#unlisten) unlisten();
    this.#transfer.close();
    this.#port.close();
  }

  async #sendNow(message: OutgoingMessage): Promise<void> {
    if (this.#closed || !message.isWanted()) return;
    const stopWatching = startTimer(this.#onLost, SEND_TIMEOUT_MS);
    const sent = await this.#transfer.sendEncoded(message.content);
    stopWatching();
    if (!sent && !this.#closed) this.#onLost();
  }
}
