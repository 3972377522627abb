/*
 * Simulates a window's page for tests, with one map of listeners per channel and another per page
 * event. Code under test subscribes through `page`, and the test then drives it with `emit`,
 * `navigate` and `sendPorts`, which call the listeners synchronously. `makeGlobal` covers the
 * renderer's side, where a posted message arrives as an event on the same object.
 */
import type { Port } from "../ports/Port.ts";
import type { ChannelListener, FrameHost, PageHost } from "../window/PageHost.ts";

const ADDRESS = "http://editor.localhost/document/index.html";

/**
 * A window without a browser. Ports that the page posts to itself reach the main process over real message channels.
 */
export class TestWindow {
  readonly address = ADDRESS;
  readonly channels = new Map<string, Set<ChannelListener>>();
  readonly page: PageHost & { mainFrame: { url: string } };
  readonly #listeners = new Map<string, Set<(event: any) => void>>();

  constructor() {
    let isDestroyed = false;
    const subscribe = <T>(map: Map<string, Set<T>>, name: string, listener: T) => {
      if (!map.has(name)) map.set(name, new Set());
      map.get(name)!.add(listener);
      return () => map.get(name)!.delete(listener);
    };
    this.page = {
      id: 3,
      mainFrame: makeFrame(`${ADDRESS}?ui=ru#top`),
      isDestroyed: () => isDestroyed,
      onChannel: (name, listener) => subscribe(this.channels, name, listener),
      on: (event: string, listener: (event: any) => void) => subscribe(this.#listeners, event, listener),
    };
    // Registered before any outside listener, and a set iterates in insertion order, so
    // `isDestroyed()` already returns true when later "destroyed" listeners run.
    this.page.on("destroyed", () => (isDestroyed = true));
  }

  emit(event: "navigation-started" | "process-lost" | "destroyed", details?: object): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(details);
  }

  navigate(): void {
    this.emit("navigation-started", { isMainFrame: true, sameDocument: false });
  }

  /** Sends ports to the main process, like a bridge script. */
  sendPorts(channel: string, message: unknown, ports: Port[], frame: FrameHost | null = this.page.mainFrame): void {
    // Passing `null` simulates a frame that no longer exists, while omitting `frame` gives the
    // object identical to `page.mainFrame`.
    for (const listener of this.channels.get(channel) ?? []) listener({ page: this.page, frame, ports }, message);
  }

  /** Returns the global object of a document in this window. */
  makeGlobal() {
    const target = new EventTarget();
    return Object.assign(target, {
      origin: new URL(ADDRESS).origin,
      location: new URL(ADDRESS),
      top: target as unknown,
      postMessage(data: unknown, _target: string, ports: MessagePort[] = []) {
        // Delivery waits for the current synchronous code, so a listener added right after
        // `postMessage` still gets the message.
        queueMicrotask(() =>
          target.dispatchEvent(Object.assign(new Event("message"), { data, ports, source: target })),
        );
      },
    });
  }
}

export function makeFrame(url: string): FrameHost & { url: string } {
  // The script is ignored: each frame reports the time origin of the test's own process.
  return { url, isDetached: () => false, evaluate: async () => performance.timeOrigin };
}
