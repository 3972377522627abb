import type { Stats } from "node:fs";
import { access, constants, realpath, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { platformFlags } from "@zorvy/utils";

const STICKY = 0o1000;
const WRITABLE_BY_GROUP = 0o020;
const WRITABLE_BY_ALL = 0o002;

/**
 * Whether this process can write a file but must not replace it: another user owns its folder, or the users who share
 * the file would lose access to a new one.
 */
export async function mustOverwriteInPlace(path: string): Promise<boolean> {
  const user = process.getuid?.();
  if (platformFlags.isWindows || !user) return false;
  try {
    const target = await realpath(path);
    await access(target, constants.W_OK);
    const [file, folder] = await Promise.all([stat(target), stat(dirname(target))]);
    if (file.uid !== user && (isSharedByList(file) || (folder.mode & STICKY && folder.uid !== user))) return true;
    return await access(dirname(target), constants.W_OK).then(
      () => false,
      () => true,
    );
  } catch {
    return false;
  }
}

/**
 * Whether this user can only write another user's file because of an access list. Only its owner and group could
 * restore that list.
 */
function isSharedByList({ mode, gid }: Stats): boolean {
  const isMember = [process.getgid!(), ...process.getgroups!()].includes(gid);
  return !(mode & WRITABLE_BY_ALL) && !(isMember && mode & WRITABLE_BY_GROUP);
}
