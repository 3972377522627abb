/*
 * Translates the browser's frame and script-context events into `Frame` objects that keep their
 * identity across navigations. Navigations update a frame's address and are then passed on to the
 * page. New contexts go two ways: the default one into the frame, for `evaluate`, and the bridge's
 * into a map that tells which frame a bridge message came from. `Page` creates the tree before it
 * enables the `Page` and `Runtime` events, so the first ones aren't missed.
 */
import type { NavigationStart } from "@zorvy/desktop-ipc";
import { BRIDGE_WORLD } from "../bridge/BridgeMessage.ts";
import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import { Frame } from "./Frame.ts";

/** Tracks the frames of a page and their documents. */
export class FrameTree {
  readonly #frames = new Map<string, Frame>();
  /** The frames by the id of the bridge's isolated world in their current document. */
  readonly #bridges = new Map<number, Frame>();
  readonly #mainFrame: Frame;

  constructor(
    session: DevtoolsSession,
    mainFrameId: string,
    mainFrame: Frame,
    onNavigation: (navigation: NavigationStart, failed: boolean) => void,
  ) {
    this.#mainFrame = mainFrame;
    this.#frames.set(mainFrameId, mainFrame);
    mainFrame.attach(session);

    session.on("Page.frameAttached", ({ frameId }) => {
      const frame = this.#frames.get(frameId) ?? new Frame();
      frame.attach(session);
      this.#frames.set(frameId, frame);
    });
    session.on("Page.frameDetached", ({ frameId }) => {
      this.#frames.get(frameId)?.detach();
      this.#frames.delete(frameId);
    });
    session.on("Page.frameNavigated", ({ frame: { id, url, urlFragment = "", unreachableUrl } }) => {
      const frame = this.#frames.get(id);
      if (!frame) return;
      // The browser reports the fragment separately: `index.html` and `#top` become
      // `index.html#top`. Set before the callback, which reads the main frame's address.
      frame.url = url + urlFragment;
      // `unreachableUrl` is present only when an error page is shown in place of the requested
      // document.
      onNavigation({ isMainFrame: frame === mainFrame, sameDocument: false }, unreachableUrl !== undefined);
    });
    session.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      const frame = this.#frames.get(frameId);
      if (!frame) return;
      frame.url = url;
      onNavigation({ isMainFrame: frame === mainFrame, sameDocument: true }, false);
    });

    session.on("Runtime.executionContextCreated", ({ context: { id, name, auxData } }) => {
      const frame = this.#frames.get(auxData.frameId);
      if (!frame) return;
      if (auxData.isDefault) frame.contextId = id;
      else if (name === BRIDGE_WORLD) this.#bridges.set(id, frame);
    });
    session.on("Runtime.executionContextDestroyed", ({ executionContextId: id }) => {
      this.#bridges.delete(id);
      // Comparing ids protects a newer context: if 8 has already replaced 5, the end of 5 changes
      // nothing.
      for (const frame of this.#frames.values()) if (frame.contextId === id) frame.contextId = undefined;
    });
    session.on("Runtime.executionContextsCleared", () => this.forgetDocuments());
  }

  /**
   * The frames stay attached, but `evaluate` throws until a new default context is reported.
   */
  forgetDocuments(): void {
    this.#bridges.clear();
    for (const frame of this.#frames.values()) frame.contextId = undefined;
  }

  /** Returns the frame of a bridge script, unless its document has been replaced. */
  frameOfBridge(contextId: number): Frame | undefined {
    return this.#bridges.get(contextId);
  }

  isMainFrame(id: string): boolean {
    // An unknown id gives `undefined`, hence `false`.
    return this.#frames.get(id) === this.#mainFrame;
  }

  detach(): void {
    for (const frame of this.#frames.values()) frame.detach();
  }
}
