/*
 * Keeps copies of programs in the user's data and detects changes to them by their SHA-256
 * digests. `pinExecutable` stores a copy at "updater/bin/<digest>/<name>", and
 * `findPinnedExecutable` builds the same path from a digest noted earlier. Both hash the content
 * of an existing copy before they return it, so the folder name alone is never taken as proof.
 */
import { createHash } from "node:crypto";
import { chmod } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { platformFlags, VError } from "@zorvy/utils";
import { FileReadError } from "../files/openOwnFile.ts";
import { checkOwnFolder, ensureOwnFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateEvent, logUpdateWarning, measureDuration } from "../log/logUpdateEvent.ts";

/** A program with its digest, so that changes can be detected before it is run. */
export interface Executable {
  executablePath: string;
  sha256: string;
}

/**
 * 256 MiB. Programs are read into memory as a whole, so their size needs a limit.
 */
const MAX_BYTES = 256 * 1024 ** 2;
/**
 * Only the owner may read, write and run the copy.
 */
const EXECUTABLE_FILE = 0o700;

/**
 * Copies a program of the application to the user's data, where it remains while the application is replaced. The
 * folder is named after the program's digest.
 */
export async function pinExecutable(userDataPath: string, packagedPath: string): Promise<Executable> {
  const measured = measureDuration();
  logUpdateEvent("coordinator.binary.preparation.started");
  const event = "coordinator.binary.preparation.completed";
  try {
    const pinned = await pin(userDataPath, packagedPath);
    logUpdateEvent(event, { outcome: "success", sha256: pinned.sha256, ...measured() });
    return pinned;
  } catch (error) {
    logUpdateWarning("coordinator.executable.preparation.failed", error, { executable: labelOf(packagedPath) });
    logUpdateEvent(event, { outcome: "failed", ...measured() }, "warn");
    throw error;
  }
}

async function pin(userDataPath: string, packagedPath: string): Promise<Executable> {
  // The digest and the copy come from the same bytes, so a change of the packaged file after this
  // can't make them differ.
  const { bytes, sha256 } = await read(packagedPath);
  let folder = userDataPath;
  for (const name of ["updater", "bin", sha256]) {
    folder = join(folder, name);
    await ensureOwnFolder(folder);
  }
  const executablePath = join(folder, basename(packagedPath));
  // An intact copy is reused and a missing one is written. Any other failure, including a wrong
  // digest, is thrown, so a changed copy isn't silently replaced.
  const pinned = await verifyExecutable({ executablePath, sha256 }).catch((error) => {
    if (error instanceof FileReadError && error.problem === "missing") return undefined;
    throw error;
  });
  if (pinned) return pinned;
  await replaceOwnFile(executablePath, bytes, { cleanupFailure: "coordinator.executable.cleanup.failed" });
  // Windows has no such permission bits for running a file.
  if (!platformFlags.isWindows) await chmod(executablePath, EXECUTABLE_FILE);
  return { executablePath, sha256 };
}

/** Returns the copy that was made for an earlier operation. Throws if it has changed since then. */
export async function findPinnedExecutable(userDataPath: string, name: string, sha256: string): Promise<Executable> {
  const executablePath = join(userDataPath, "updater", "bin", sha256, name);
  const folder = dirname(executablePath);
  try {
    // From the outside in: "updater", "bin", then the digest's folder. They are only checked here,
    // not created, as the copy must already exist.
    for (const each of [dirname(dirname(folder)), dirname(folder), folder]) await checkOwnFolder(each);
    return await verifyExecutable({ executablePath, sha256 });
  } catch (error) {
    logUpdateWarning("coordinator.pinnedBinary.loading.failed", error);
    throw error;
  }
}

/** Throws if the program has changed. */
export async function verifyExecutable(executable: Executable): Promise<Executable> {
  // Hashes the current content each time, since an earlier check says nothing about later changes.
  const { sha256 } = await read(executable.executablePath);
  if (sha256 === executable.sha256) return executable;
  const additional = { label: labelOf(executable.executablePath), ...executable, actual: sha256 };
  throw new VError("{label} digest mismatch", { additional });
}

export async function digestExecutable(executablePath: string): Promise<Executable> {
  const { sha256 } = await read(executablePath);
  return { executablePath, sha256 };
}

async function read(path: string): Promise<{ bytes: Buffer; sha256: string }> {
  const found = await readOwnFile(path, MAX_BYTES);
  if (!found.ok) throw found.error;
  return { bytes: found.payload, sha256: createHash("sha256").update(found.payload).digest("hex") };
}

/** Returns the name of a program in error messages. */
function labelOf(path: string): string {
  return basename(path).startsWith("install-helper") ? "Windows updater helper" : "Updater Coordinator";
}
