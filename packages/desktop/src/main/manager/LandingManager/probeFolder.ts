import { FileSystem } from "../../components/fileSystem/FileSystem.ts";

const running = new Map<string, Promise<boolean>>();

/** Whether there is a folder at the path, or may be. A volume that hangs is asked once, however many wait for it. */
export function isDirectory(path: string): Promise<boolean> {
  const answer = running.get(path) ?? probe(path).finally(() => running.delete(path));
  running.set(path, answer);
  return answer;
}

async function probe(path: string): Promise<boolean> {
  const status = await FileSystem.getStat(path, { retry: { maxRetries: 0 } });
  if (status.ok) return status.payload.isDirectory();
  return !["FILE_NOT_FOUND", "INVALID_PATH", "PATH_TOO_LONG"].includes(status.error.code);
}
