import { Destroyable } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";
import type { DisconnectReason } from "../peer/PortPeer.ts";
import type { Port } from "../ports/Port.ts";
import type { ChannelEvent, FrameHost, PageHost } from "./PageHost.ts";

export interface PortReceiver {
  /** Asked before a port is taken, with the time origin of the page's document. */
  isReady?(timeOrigin: number): boolean | Promise<boolean>;
  /** Takes over a port, which hasn't been started. Call `release` of the intake when it has closed. */
  receive(port: Port): void;
  /** The document that sent the last port is gone, or its process is. */
  invalidate(reason: DisconnectReason): void;
}

/**
 * Takes the ports that a window's page offers on one channel, one at a time, and closes all others.
 *
 * A port must come from the page's main frame, which must show the trusted address, and from the document that is
 * loaded right now: documents are told apart by their time origins.
 */
export class PortIntake extends Destroyable {
  /** The page address that the window is meant to show. Nobody is trusted without it. */
  trustedAddress: string | undefined;

  readonly #page: PageHost;
  readonly #receiver: PortReceiver;
  #generation = 0;
  /** The time origin of the document that has a port. */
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

  /** Counts the documents that the page has shown. */
  get generation(): number {
    return this.#generation;
  }

  /** Lets the page offer another port, after the one it had has closed. */
  release(): void {
    this.#holder = undefined;
  }

  /** One port after another, so that two of the same document can't both pass. */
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
      // A document that was on its way out may have connected once more before this one took its place.
      if (this.#holder !== undefined) this.#invalidate("navigation");
      this.#receiver.receive(ports[0]!);
      this.#holder = timeOrigin;
      return true;
    } catch {
      // The document or the port has gone meanwhile.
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
 * Whether a page shows the address that its window is meant to show; only its query and fragment may differ. Given a
 * frame, also whether that is the page's main frame: what a page embeds is never trusted.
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
