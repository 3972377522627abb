import { execFile } from "node:child_process";
import { userInfo } from "node:os";
import { promisify } from "node:util";
import { logger } from "@zorvy/signals";
import { platformFlags } from "@zorvy/utils";

const run = promisify(execFile);
const TIME_LIMIT_MS = 4_000;

/**
 * Returns the full name of the system's user, which is shown with comments and revisions, or the account name if there
 * is none.
 */
export async function getUserDisplayName(): Promise<string> {
  const { username } = userInfo();
  try {
    return (await readFullName(username)) || username;
  } catch (error) {
    logger.error("Unable to get user display name. Use the system one", "desktop", { error });
    return username;
  }
}

async function readFullName(username: string): Promise<string | undefined> {
  const ask = async (command: string, ...words: string[]) =>
    (await run(command, words, { timeout: TIME_LIMIT_MS, windowsHide: true })).stdout;
  if (platformFlags.isMacOS) return (await ask("id", "-F")).trim();
  if (platformFlags.isWindows) return /^Full Name\s+(.*)$/m.exec(await ask("net", "user", username))?.[1]?.trim();
  // The fifth field of the account also contains office and telephone, separated by commas.
  return (await ask("getent", "passwd", username)).split(":")[4]?.split(",")[0]?.trim();
}
