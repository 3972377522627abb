import { isPlainObject } from "@zorvy/utils";

/** The channel on which a renderer's port is passed to the main process, in every step. */
export const WINDOW_PORT_CHANNEL = "zorvy:window-port";

/** The first message on a port. Tells the renderer that the main process has accepted it. */
export const portConfirmation = { connected: WINDOW_PORT_CHANNEL };

export function isPortConfirmation(message: unknown): boolean {
  return isPlainObject(message) && message.connected === WINDOW_PORT_CHANNEL;
}
