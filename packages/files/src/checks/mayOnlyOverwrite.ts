import { access, constants, realpath, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { platformFlags } from "@zorvy/utils";

const STICKY = 0o1000;

/** Whether this process may write a file but not replace it, since its folder belongs to others. */
export async function mayOnlyOverwrite(path: string): Promise<boolean> {
  const user = process.getuid?.();
  if (platformFlags.isWindows || !user) return false;
  try {
    const target = await realpath(path);
    await access(target, constants.W_OK);
    const folder = dirname(target);
    const isOpen = await access(folder, constants.W_OK).then(
      () => true,
      () => false,
    );
    if (!isOpen) return true;
    // There everybody may make files, and replace their own.
    const { mode, uid } = await stat(folder);
    return (mode & STICKY) !== 0 && uid !== user && (await stat(target)).uid !== user;
  } catch {
    return false;
  }
}
