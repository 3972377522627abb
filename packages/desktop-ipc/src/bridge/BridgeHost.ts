import type { MessageChannelPort } from "../ports/MessageChannelPort.ts";

/**
 * What a bridge script gets from the shell. The script runs in every frame before the page's own scripts, in an
 * isolated world that the page can't access. It is a module whose default export takes this object.
 */
export interface BridgeHost {
  /** The window's `pageArguments`. */
  arguments: string[];
  /** Defines a global of this name in the page, with a copy of a plain value. */
  expose(name: string, value: unknown): void;
  /** Sends a port that hasn't been started to the main process, which receives it on the named channel. */
  sendPort(channel: string, message: unknown, port: MessageChannelPort): void;
}
