import { constants, type Stats } from "node:fs";
import { type FileHandle, lstat, open } from "node:fs/promises";
import { hasErrorCode, VError } from "@zorvy/utils";

/**
 * The reason why a file was rejected: it is missing; it is a link or folder, or writable by another user; it is empty
 * or too large; it ended early or changed while it was read; or the system refused to open or read it.
 */
export type FileProblem = "missing" | "notOwned" | "size" | "incomplete" | "changed" | "unopened" | "unread";

export class FileReadError extends VError {
  override name = "FileReadError";

  constructor(
    readonly problem: FileProblem,
    readonly path: string,
    cause?: unknown,
  ) {
    super("Updater file can't be read: {problem}", { cause, additional: { problem, path } });
  }

  /** Whether the system refused access, so that the state of the file is unknown. */
  get isUnavailable(): boolean {
    return this.problem === "unopened" || this.problem === "unread";
  }
}

// Windows lacks both flags, so links are checked before opening the file.
const { O_NOFOLLOW = 0, O_NONBLOCK = 0 } = constants;

/** Opens a regular file. Never follows links or waits for pipes. Throws a `FileReadError`. */
export async function openOwnFile(
  path: string,
  access: "read" | "readWrite" = "read",
  isTrusted: (status: Stats) => boolean = () => true,
): Promise<{ file: FileHandle; status: Stats }> {
  const flags = access === "read" ? constants.O_RDONLY : constants.O_RDWR;
  let file: FileHandle | undefined;
  try {
    if (!O_NOFOLLOW && (await lstat(path)).isSymbolicLink()) throw new FileReadError("notOwned", path);
    file = await open(path, flags | O_NOFOLLOW | O_NONBLOCK);
    const status = await file.stat();
    if (!status.isFile() || !isTrusted(status)) throw new FileReadError("notOwned", path);
    return { file, status };
  } catch (error) {
    await file?.close().catch(() => {});
    throw toFileReadError(error, path, "unopened");
  }
}

export function toFileReadError(error: unknown, path: string, refusal: "unopened" | "unread"): FileReadError {
  if (error instanceof FileReadError) return error;
  const isNoFile = ["ELOOP", "EISDIR", "ENXIO"].some((code) => hasErrorCode(error, code));
  return new FileReadError(hasErrorCode(error, "ENOENT") ? "missing" : isNoFile ? "notOwned" : refusal, path, error);
}
