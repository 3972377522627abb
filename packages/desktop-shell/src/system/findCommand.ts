import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

/** Returns the path of a command as a shell would find it, or `undefined`. */
export function findCommand(name: string): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.map((folder) => join(folder, name)).find(isExecutable);
}

export function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
