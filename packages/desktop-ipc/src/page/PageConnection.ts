import { Destroyable, event } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { PortPeer } from "../peer/PortPeer.ts";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import type { Port } from "../ports/Port.ts";
import { isPortConfirmation, WINDOW_PORT_CHANNEL } from "../window/windowPortChannel.ts";

/**
 * A port that is refused closes, so this is for one that was lost. On a busy machine with 30 windows, ten seconds were
 * too short for most of them.
 */
const HANDSHAKE_TIMEOUT_MS = 120_000;
const RETRY_DELAY_MS = 1_000;

/**
 * A page's connection with the main process. All endpoint tables of the page share its peer.
 *
 * It lasts until the page is left: when a port is lost or refused, the page offers another one.
 */
export class PageConnection extends Destroyable {
  readonly peer = new PortPeer(0, () => this.#reconnect());
  /**
   * The page has lost its connection and has another one, or has got its first one too late. Requests have failed and
   * changes of state were missed meanwhile, and none will come until the page has asked for the states again.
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
    // Attached at once: requests wait in the port until the main process starts it.
    this.peer.attach(this.#withoutConfirmation(new MessageChannelPort(port1)));
    // Pages of local files have no origin that could be named.
    const target = window.origin === "null" ? "*" : window.origin;
    window.postMessage({ channel: WINDOW_PORT_CHANNEL }, target, [port2]);
  }

  #reconnect(): void {
    this.#hasFailed = true;
    this.#stopTimer();
    if (this.destroyed) return;
    // Requests wait for the next port, unless the main process has never taken one.
    if (this.#isConfirmed) this.peer.disconnect("navigation");
    // Not at once: the port also closes when this page is about to make way for another one.
    this.#stopTimer = startTimer(() => this.#connect(), RETRY_DELAY_MS);
  }

  #confirm(): void {
    this.#stopTimer();
    this.#isConfirmed = true;
    if (this.#hasFailed) this.onReconnected.fire();
  }

  /** The port as the peer sees it, without the message that is meant for this connection. */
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
