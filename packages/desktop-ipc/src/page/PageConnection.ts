import { Destroyable, event } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { PortPeer } from "../peer/PortPeer.ts";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import type { Port } from "../ports/Port.ts";
import { isPortConfirmation, WINDOW_PORT_CHANNEL } from "../window/windowPortChannel.ts";

/**
 * For lost ports only, as refused ones are closed. On a busy machine with 30 windows, ten seconds were too short for
 * most of them.
 */
const HANDSHAKE_TIMEOUT_MS = 120_000;
const RETRY_DELAY_MS = 1_000;

/**
 * The connection of a renderer with the main process. All endpoint tables of the renderer share its peer.
 *
 * If the port is lost or refused, the renderer offers another one.
 */
export class PageConnection extends Destroyable {
  readonly peer = new PortPeer(0, () => this.#reconnect());
  /**
   * Fired after a new connection has replaced a lost one, or if the first one was late. Requests have failed and state
   * changes were missed in the meantime. No further changes arrive until the renderer requests the states again.
   */
  readonly onReconnected = event();
  #hasFailed = false;
  #isConfirmed = false;
  #stopTimer = () => {};

  constructor() {
    super();
    this.onDestroy(() => {
      this.#stopTimer();
      this.peer.destroy();
    });
    window.addEventListener("pagehide", () => this.destroy(), { once: true });
    this.#connect();
  }

  #connect(): void {
    const { port1, port2 } = new MessageChannel();
    this.#isConfirmed = false;
    this.#stopTimer = startTimer(() => this.peer.disconnect(), HANDSHAKE_TIMEOUT_MS);
    // Attached immediately: requests wait in the port until the main process starts it.
    this.peer.attach(this.#withoutConfirmation(new MessageChannelPort(port1)));
    // For local files, the origin is "null", which isn't a valid target.
    const target = window.origin === "null" ? "*" : window.origin;
    window.postMessage({ channel: WINDOW_PORT_CHANNEL }, target, [port2]);
  }

  #reconnect(): void {
    this.#hasFailed = true;
    this.#stopTimer();
    if (this.destroyed) return;
    // Queues requests for the next port, unless the main process has never accepted one.
    if (this.#isConfirmed) this.peer.disconnect("navigation");
    // Delayed, because the port also closes just before the page is replaced.
    this.#stopTimer = startTimer(() => this.#connect(), RETRY_DELAY_MS);
  }

  #confirm(): void {
    this.#stopTimer();
    this.#isConfirmed = true;
    if (this.#hasFailed) this.onReconnected.fire();
  }

  /** Wraps the port so that the peer doesn't receive the confirmation, which is meant for this connection. */
  #withoutConfirmation(port: Port): Port {
    return {
      postMessage: (...posted) => port.postMessage(...posted),
      start: () => port.start(),
      close: () => port.close(),
      on: (event: "message" | "close", listener: (message?: unknown) => void) => {
        if (event === "close") return port.on("close", listener);
        return port.on("message", (message) => {
          if (!isPortConfirmation(message)) return listener(message);
          this.#confirm();
        });
      },
    };
  }
}
