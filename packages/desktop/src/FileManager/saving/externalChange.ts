import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import type { FileContents } from "@zorvy/desktop-ipc";
import { FileSystem, fileVersion, isSameVersion } from "@zorvy/files";
import type { DialogEntry } from "@zorvy/utils";

/** Asked before a save replaces a file that someone else has changed meanwhile. */
export const externalChangeQuestion: DialogEntry = {
  severity: "WARNING",
  title: "Файл изменён кем-то ещё",
  description:
    "Сохраните свои правки в новый файл — в текущем останутся изменения другого пользователя. " +
    "Если перезаписать, ваша версия заменит файл на диске, а чужие правки не сохранятся",
  buttons: [
    { role: "SAVE_AS", text: "Сохранить как" },
    { role: "DESTRUCTIVE", text: "Перезаписать" },
    { role: "CANCEL", text: "Отмена" },
  ],
};

/**
 * Whether a file holds something else than it did. One that was only touched, copied or synchronised doesn't, so that users
 * are asked only when there is a change that they could lose.
 */
export async function hasChangedOutside(path: string, known: FileContents | undefined): Promise<boolean> {
  const status = await FileSystem.getStat(path, { bigint: true });
  if (!status.ok || !known) return true;
  if (known.version && isSameVersion(known.version, fileVersion(status.payload))) return false;
  return (await digestOf(path)) !== known.digest;
}

async function digestOf(path: string): Promise<string | undefined> {
  const hash = createHash("sha256");
  try {
    for await (const piece of createReadStream(path)) hash.update(piece);
    return hash.digest("hex");
  } catch {
    return undefined;
  }
}
