import { ChannelClosedError } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";

/**
 * Returns a handler for messages to a renderer that fail. A closed renderer doesn't need them; any other failure is
 * logged.
 */
export function logDeliveryFailure(message: string): (error: unknown) => void {
  return (error) => {
    if (!(error instanceof ChannelClosedError)) logger.warn(message, "desktop", { error });
  };
}
