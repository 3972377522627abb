import { logger } from "@zorvy/signals";

/** The page may not be allowed to; the log then has the complaint. */
export async function copyText(text: string, complaint: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch (error) {
    logger.warn(complaint, "ui", { error });
  }
}
