import { isPlainObject } from "@zorvy/utils";

/** Names the hand-over of a page's port to the main process, on every leg of its way. */
export const WINDOW_PORT_CHANNEL = "zorvy:window-port";

/** The first message on a port, by which the page knows that the main process has taken it. */
export const portConfirmation = { connected: WINDOW_PORT_CHANNEL };

export function isPortConfirmation(message: unknown): boolean {
  return isPlainObject(message) && message.connected === WINDOW_PORT_CHANNEL;
}
