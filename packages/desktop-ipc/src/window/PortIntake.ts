import { Destroyable } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";
import type { DisconnectReason } from "../peer/PortPeer.ts";
import type { Port } from "../ports/Port.ts";
import type { ChannelEvent, FrameHost, PageHost } from "./PageHost.ts";

export interface PortReceiver {
  /** Returns whether to accept a port. Called with the time origin of the page's document. */
  isReady?(timeOrigin: number): boolean | Promise<boolean>;
  /**
   * Receives an accepted port, which hasn't been started. `release` of the intake must be called when the port has
   * closed.
   */
  receive(port: Port): void;
  /** Called when the document that sent the last port was replaced, or its process has ended. */
  invalidate(reason: DisconnectReason): void;
}

/**
 * Accepts the ports that a window's page offers on one channel, one at a time, and closes all others.
 *
 * A port must come from the main frame of a page with the trusted address, and from its current document, which is
 * identified by its time origin.
 */
export class PortIntake extends Destroyable {
  /** The address of the page that the window should show. Without it, no port is accepted. */
  trustedAddress: string | undefined;

  readonly #page: PageHost;
  readonly #receiver: PortReceiver;
  #generation = 0;
  /** The time origin of the document that has an accepted port. */
  #holder: number | undefined;
  #judging = Promise.resolve();

  constructor(page: PageHost, channel: string, receiver: PortReceiver) {
    super();
    this.#page = page;
    this.#receiver = receiver;
    this.onDestroy(page.onChannel(channel, (event, message) => this.#judge(event, message)));
    this.onDestroy(page.on("process-lost", () => this.#invalidate("closed")));
    this.onDestroy(
      page.on("navigation-started", ({ isMainFrame, sameDocument }) => {
        if (isMainFrame && !sameDocument) this.#invalidate("navigation");
      }),
    );
  }

  /** The number of documents that the page has loaded. */
  get generation(): number {
    return this.#generation;
  }

  /** Allows the page to offer another port after the previous one has closed. */
  release(): void {
    this.#holder = undefined;
  }

  /** Checks ports one after another, so that two of the same document can't both be accepted. */
  #judge(event: ChannelEvent, message: unknown): void {
    const generation = this.#generation;
    this.#judging = this.#judging.then(async () => {
      if (await this.#take(event, message, generation)) return;
      for (const port of event.ports) port.close();
    });
  }

  async #take({ frame, ports }: ChannelEvent, message: unknown, generation: number): Promise<boolean> {
    const timeOrigin = (isPlainObject(message) ? message.timeOrigin : message) as number;
    const isCurrent = () => generation === this.#generation && this.#isTrusted(frame);
    if (ports.length !== 1 || !Number.isFinite(timeOrigin) || timeOrigin === this.#holder || !isCurrent()) return false;
    try {
      if ((await frame!.evaluate("performance.timeOrigin")) !== timeOrigin) return false;
      if (!(await (this.#receiver.isReady?.(timeOrigin) ?? true)) || !isCurrent()) return false;
      // The previous document may have connected again just before it was replaced.
      if (this.#holder !== undefined) this.#invalidate("navigation");
      this.#receiver.receive(ports[0]!);
      this.#holder = timeOrigin;
      return true;
    } catch {
      // The document or the port no longer exists.
      return false;
    }
  }

  #isTrusted(frame: ChannelEvent["frame"]): boolean {
    return this.active && isTrustedPage(this.#page, this.trustedAddress, frame);
  }

  #invalidate(reason: DisconnectReason): void {
    this.#generation++;
    this.#judging = Promise.resolve();
    this.release();
    this.#receiver.invalidate(reason);
  }
}

/**
 * Whether a page shows the address that its window should show; query and fragment may differ. If `frame` is given, it
 * must also be the page's main frame, as embedded content is never trusted.
 */
function isTrustedPage(page: PageHost, address: string | undefined, frame?: FrameHost | null): boolean {
  if (address === undefined || page.isDestroyed()) return false;
  const { mainFrame } = page;
  if (frame !== undefined && frame !== mainFrame) return false;
  if (mainFrame.isDetached() || !URL.canParse(mainFrame.url) || !URL.canParse(address)) return false;
  const shown = new URL(mainFrame.url);
  const expected = new URL(address);
  return shown.protocol === expected.protocol && shown.host === expected.host && shown.pathname === expected.pathname;
}
