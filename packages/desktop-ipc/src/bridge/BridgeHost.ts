import type { MessageChannelPort } from "../ports/MessageChannelPort.ts";

/**
 * What the shell gives the bridge script of a window, which runs before the page's own scripts, in every frame, in a
 * script world that the page can't reach. A bridge script is a module whose default export takes this object.
 */
export interface BridgeHost {
  /** The window's `pageArguments`. */
  arguments: string[];
  /** Gives the page a copy of a plain value as a global of this name. */
  expose(name: string, value: unknown): void;
  /** Sends a page's port, which hasn't been started, to the main process, which receives it on the named channel. */
  sendPort(channel: string, message: unknown, port: MessageChannelPort): void;
}
