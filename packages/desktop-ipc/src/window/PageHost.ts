import type { Port } from "../ports/Port.ts";

/** A frame of a page. `url` is its current address. */
export interface FrameHost {
  readonly url: string;
  isDetached(): boolean;
  /** Runs a script in the frame's document and returns its value. Rejects if the document is replaced. */
  evaluate(script: string): Promise<unknown>;
}

/** Ports sent by a bridge script, with the page and frame that they actually come from. */
export interface ChannelEvent {
  page: PageHost;
  /** `null` if the frame no longer exists. The main frame is identical to `page.mainFrame`. */
  frame: FrameHost | null;
  ports: Port[];
}

export type ChannelListener = (event: ChannelEvent, message: unknown) => void;

/**
 * The part of a window's page that the message channel uses. `on` returns the function that unsubscribes the listener.
 */
export interface PageHost {
  readonly id: number;
  readonly mainFrame: FrameHost;
  isDestroyed(): boolean;
  /** Calls `listener` for the ports of this page on a channel. The application has the same method for all pages. */
  onChannel(name: string, listener: ChannelListener): () => void;
  /** Fired before anything from the next document arrives. */
  on(event: "navigation-started", listener: (navigation: NavigationStart) => void): () => void;
  on(event: "process-lost" | "destroyed", listener: () => void): () => void;
}

export interface NavigationStart {
  isMainFrame: boolean;
  sameDocument: boolean;
}
