import { type Answer, bindPageTable, landingWindowChannels } from "@zorvy/desktop-ipc";
import { logger } from "@zorvy/signals";
import { err } from "@zorvy/utils";

/** The start page's end of its endpoints. */
export const landingApi = bindPageTable(landingWindowChannels());

/** Lets a lost connection be one more failure of a request. */
export function answerOf<Payload>(asked: Promise<Answer<Payload>>): Promise<Answer<Payload>> {
  return asked.catch((error) => {
    logger.warn("The application did not answer", "desktop", { error });
    return err("unavailable");
  });
}
