import type { Port } from "../ports/Port.ts";

/** A frame of a page. `url` is its address now. */
export interface FrameHost {
  readonly url: string;
  isDetached(): boolean;
  /** Runs a script in the frame's document and returns its value; rejects once that document has gone. */
  evaluate(script: string): Promise<unknown>;
}

/** Ports that a bridge script sent, with the page and frame they truly come from. */
export interface ChannelEvent {
  page: PageHost;
  /** Null when the frame has gone meanwhile. The main frame is the very object `page.mainFrame`. */
  frame: FrameHost | null;
  ports: Port[];
}

export type ChannelListener = (event: ChannelEvent, message: unknown) => void;

/** What the message channel needs of the object that loads and runs a window's page. Each `on` returns its end. */
export interface PageHost {
  readonly id: number;
  readonly mainFrame: FrameHost;
  isDestroyed(): boolean;
  /** Hears this page's ports on one channel. The application offers the same for the ports of all pages. */
  onChannel(name: string, listener: ChannelListener): () => void;
  /** Comes before anything that the next document sends. */
  on(event: "navigation-started", listener: (navigation: NavigationStart) => void): () => void;
  on(event: "process-lost" | "destroyed", listener: () => void): () => void;
}

export interface NavigationStart {
  isMainFrame: boolean;
  sameDocument: boolean;
}
