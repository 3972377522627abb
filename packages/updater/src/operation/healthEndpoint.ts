import { lstat } from "node:fs/promises";
import { basename, dirname } from "node:path";
import type { Platform } from "../values.ts";

const PIPE_PREFIX = "\\\\.\\pipe\\zorvy-updater-health-";
const PIPE_ID_LENGTH = 32;
const MAX_SOCKET_PATH = 100;
const TEMPORARY_FOLDERS = ["/tmp", "/private/tmp"];
const GROUP_AND_OTHERS = 0o077;

/** The first part of the folder name of a health socket. Random letters and digits follow. */
export const HEALTH_FOLDER = "/tmp/zorvy-health-";
export const HEALTH_SOCKET = "health.sock";

/**
 * Returns the socket on which the coordinator waits for the confirmation of a new version: the one from the command
 * line, if only this user can listen there. On Windows, it can also be derived from the request. Returns `undefined` if
 * there is no safe socket.
 */
export async function chooseHealthEndpoint(
  platform: Platform,
  named: string | null,
  requestDigest: string,
): Promise<string | undefined> {
  if (platform === "windows") {
    const endpoint = named ?? PIPE_PREFIX + requestDigest.slice(0, PIPE_ID_LENGTH);
    const id = endpoint.slice(PIPE_PREFIX.length);
    return endpoint.startsWith(PIPE_PREFIX) && /^[\da-f]{32}$/.test(id) ? endpoint : undefined;
  }
  return named !== null && isSocketPath(named) && (await isOwnFolder(dirname(named))) ? named : undefined;
}

function isSocketPath(path: string): boolean {
  const folder = dirname(path);
  return (
    Buffer.byteLength(path) <= MAX_SOCKET_PATH &&
    path === `${folder}/${HEALTH_SOCKET}` &&
    /^zorvy-health-[A-Za-z\d]+$/.test(basename(folder)) &&
    TEMPORARY_FOLDERS.includes(dirname(folder))
  );
}

/** Any user can create folders with any name there. */
async function isOwnFolder(path: string): Promise<boolean> {
  const status = await lstat(path).catch(() => undefined);
  return !!status?.isDirectory() && status.uid === process.getuid?.() && !(status.mode & GROUP_AND_OTHERS);
}
