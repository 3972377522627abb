import { ChannelClosedError } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";

/** For what a page is told: one that has just gone needs it no more, and any other failure is worth a line. */
export function logDeliveryFailure(message: string): (error: unknown) => void {
  return (error) => {
    if (!(error instanceof ChannelClosedError)) logger.warn(message, "desktop", { error });
  };
}
