/*
 * Stores a new operation on disk and returns the reference that identifies it. The request is
 * serialized, validated and hashed before any folder is touched; then the parent folders are
 * ensured, old operations are cleaned up, and the new folder is created and filled. A failure
 * while filling removes the folder again, so that a half-written operation isn't left to be picked
 * up.
 */
import { createHash } from "node:crypto";
import { chmod, mkdir, rm } from "node:fs/promises";
import { dirname } from "node:path";
import { hasErrorCode, platformFlags, toVError, unwrap, VError } from "@zorvy/utils";
import canonicalize from "canonicalize";
import { FileReadError } from "../files/openOwnFile.ts";
import { checkOwnFolder, ensureOwnFolder, syncFolder } from "../files/ownFolder.ts";
import { createOwnFile, replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateWarning } from "../log/logUpdateEvent.ts";
import type { OperationReference } from "./OperationReference.ts";
import { type OperationRequest, readOperationRequest } from "./OperationRequest.ts";
import { initialOperationState } from "./OperationState.ts";
import { type OperationPaths, operationPaths } from "./operationPaths.ts";
import { removeOldOperations } from "./removeOldOperations.ts";

const PRIVATE_FOLDER = 0o700;
const NOTHING = new Uint8Array();

/**
 * Creates the folder of an operation, with the request for the coordinator. Throws a `VError` and removes the folder if
 * that fails.
 */
export async function createOperationStorage({
  userDataPath,
  request,
}: {
  userDataPath: string;
  request: OperationRequest;
}): Promise<OperationReference> {
  const bytes = requestBytes(request);
  // The digest covers exactly the bytes that `fill` writes. Serializing the request a second time
  // in another way could give a file that doesn't match its reference.
  const reference = {
    operationId: request.operationId,
    requestDigest: createHash("sha256").update(bytes).digest("hex"),
  };
  const paths = operationPaths(userDataPath, request.operationId);
  try {
    for (const folder of [paths.root, paths.operations]) await ensureOwnFolder(folder);
    // Runs before the new folder exists, so it can't remove it. A failure here is only logged,
    // because old leftovers needn't prevent an update.
    await removeOldOperations(paths.operations).catch((error) => {
      logUpdateWarning("operation.storage.retention.failed", error);
    });
    // Stays outside the cleanup below: if the folder already exists, it belongs to an earlier
    // operation and must not be removed.
    await makeFolder(paths.operation);
    await fill(paths, bytes, reference, request.createdAt).catch(async (error) => {
      // `removeFolder` logs its own failures instead of throwing, so the original error reaches
      // the caller.
      await removeFolder(paths);
      throw error;
    });
    return reference;
  } catch (error) {
    logUpdateWarning("operation.storage.creation.failed", error);
    throw error instanceof VError ? error : toVError(error, "Updater operation creation failed");
  }
}

function requestBytes(request: OperationRequest): Uint8Array {
  let text: string | undefined;
  try {
    // The canonical form orders the member names, so equal requests give equal bytes and digests.
    text = canonicalize(request);
  } catch (cause) {
    throw new VError("Updater operation request is not canonicalizable", { cause });
  }
  if (text === undefined) throw new VError("Updater operation request is not canonicalizable");
  const bytes = Buffer.from(text);
  // Validated here, because the coordinator would reject an invalid request.
  unwrap(readOperationRequest(bytes), (error) => error);
  return bytes;
}

async function makeFolder(path: string): Promise<void> {
  // Without `recursive`, an existing folder causes an error, which makes the creation a claim on
  // the operation ID.
  await mkdir(path, { mode: PRIVATE_FOLDER }).catch((cause) => {
    if (hasErrorCode(cause, "EEXIST")) throw new VError("Updater operation already exists", { cause });
    throw cause;
  });
}

async function fill(paths: OperationPaths, request: Uint8Array, reference: OperationReference, createdAt: number) {
  // The mode given to `mkdir` is reduced by the process's umask; this sets exactly 0o700.
  if (!platformFlags.isWindows) await chmod(paths.operation, PRIVATE_FOLDER);
  await createOwnFile(paths.request, request);
  await replaceOwnFile(paths.state, Buffer.from(JSON.stringify(initialOperationState(reference, createdAt))), {
    cleanupFailure: "operation.storage.temporaryCleanup.failed",
    closeFailure: "operation.storage.temporaryClose.failed",
  });
  await createOwnFile(paths.journal, NOTHING);
  await createOwnFile(paths.lock, NOTHING);
  // From the inside out, so that the new entries in each folder reach the disk. The parent of the
  // root is included because the root itself may be new.
  for (const folder of [paths.operation, paths.operations, paths.root, dirname(paths.root)]) await syncFolder(folder);
}

async function removeFolder({ operation, operations }: OperationPaths): Promise<void> {
  try {
    // Checked before the recursive removal, which must not run on something that has replaced the
    // folder.
    await checkOwnFolder(operation);
    await rm(operation, { recursive: true });
    await syncFolder(operations);
  } catch (error) {
    // A missing folder is no problem, since there is nothing left to remove.
    if (error instanceof FileReadError) {
      const changed = new VError("Operation path changed type", { cause: error });
      logUpdateWarning("operation.storage.creationCleanup.rejected", changed);
    } else if (!hasErrorCode(error, "ENOENT")) logUpdateWarning("operation.storage.creationCleanup.failed", error);
  }
}
