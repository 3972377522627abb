import type { Stats } from "node:fs";
import { access, constants, realpath, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { platformFlags } from "@zorvy/utils";

const STICKY = 0o1000;
const WRITABLE_BY_GROUP = 0o020;
const WRITABLE_BY_ALL = 0o002;

/**
 * Whether this process may write a file but not replace it: its folder belongs to another user of the computer, or the
 * new file would be kept from those who share this one.
 */
export async function mayOnlyOverwrite(path: string): Promise<boolean> {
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
 * Whether nothing but an access list lets this user write another one's file. Only its owner and group could restore
 * it.
 */
function isSharedByList({ mode, gid }: Stats): boolean {
  const isMember = [process.getgid!(), ...process.getgroups!()].includes(gid);
  return !(mode & WRITABLE_BY_ALL) && !(isMember && mode & WRITABLE_BY_GROUP);
}
