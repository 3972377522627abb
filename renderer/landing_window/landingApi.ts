import { type Answer, bindPageTable, landingWindowChannels } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import { err } from "@zorvy/utils";

/** The endpoints between the start window and the main process. */
export const landingApi = bindPageTable(landingWindowChannels());

/** Converts a lost connection to a failed response. */
export function responseOf<Payload>(asked: Promise<Answer<Payload>>): Promise<Answer<Payload>> {
  return asked.catch((error) => {
    logger.warn("The application did not answer", "desktop", { error });
    return err("unavailable");
  });
}
