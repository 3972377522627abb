/*
 * Settles which update channel an installation follows. The testing edition gets a fixed answer;
 * the others get the word stored in a small file, which is created on first use. Failures to read
 * arrive as results and failures to write as exceptions, and both leave here as an
 * `UpdateSettingsError` inside the returned result.
 */
import { dirname } from "node:path";
import { err, ok, type Result } from "@zorvy/utils";
import { toUpdateCause } from "../errors/UpdateError.ts";
import { ensureOwnFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { CHANNELS, type UpdateChannel } from "../values.ts";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

const MAX_BYTES = 256;

/**
 * Reads the channel of this installation. If the file is missing, creates it with the default channel of the edition.
 */
export async function loadUpdateChannel(
  path: string,
  edition: string,
): Promise<Result<UpdateChannel, UpdateSettingsError>> {
  // Decided before any file access, so this edition neither reads nor creates the file.
  if (edition === "testing") return ok("nightly");
  const stored = await readOwnFile(path, MAX_BYTES);
  if (stored.ok) return toChannel(stored.payload.toString().trim());
  const { problem } = stored.error;
  if (problem === "size") return toChannel("");
  if (problem !== "missing") return err(failure("STORAGE_READ_FAILED", problem, stored.error));
  try {
    await ensureOwnFolder(dirname(path));
    // The folder must exist before the file is put into it.
    await replaceOwnFile(path, Buffer.from("stable\n"));
    return ok("stable");
  } catch (error) {
    const cause = toUpdateCause(error);
    return err(failure("STORAGE_WRITE_FAILED", "code" in cause ? String(cause.code) : cause.name, cause));
  }
}

function toChannel(text: string): Result<UpdateChannel, UpdateSettingsError> {
  // The match is exact: "beta\n" passes because the caller trims it, but "Beta" is refused.
  const channel = CHANNELS.find((each) => each === text);
  return channel ? ok(channel) : err(new UpdateSettingsError("INVALID_UPDATE_CHANNEL"));
}

function failure(code: UpdateSettingsError["code"], fileErrorCode: string, error: Error): UpdateSettingsError {
  return new UpdateSettingsError(code, { document: "channel", fileErrorCode }, error);
}
