/*
 * Reads the request and the result of an operation from its folder and turns each failure into an
 * `UpdateError` with a reason. Both go through `readFile`, which checks the folders before it
 * opens a file, and are then parsed and compared with a reference made of the operation's id and
 * the digest of its request. `readProvenResult` starts without a digest: it takes the one in the
 * result and lets the request confirm it. `REQUEST` and `RESULT` hold the codes and reasons, so
 * the steps are the same for both files.
 */
import { createHash } from "node:crypto";
import { err, hasErrorCode, ok, type Result } from "@zorvy/utils";
import { createUpdateError, type UpdateError, type UpdateErrorCode } from "../errors/UpdateError.ts";
import { type FileProblem, FileReadError } from "../files/openOwnFile.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { type OperationReference, operationBindingMatches } from "./OperationReference.ts";
import { MAX_REQUEST_BYTES, type OperationRequest, readOperationRequest } from "./OperationRequest.ts";
import { MAX_RESULT_BYTES, type OperationResult, readOperationResult } from "./OperationResult.ts";
import { checkOperationFolders, type OperationPaths, operationPaths } from "./operationPaths.ts";
import type { DocumentResult } from "./readDocument.ts";

export interface ReadRequest {
  request: OperationRequest;
  /**
   * The SHA-256 of the file's bytes in hexadecimal, not of the parsed request.
   */
  requestDigest: string;
}

interface Location {
  userDataPath: string;
  operation: OperationReference;
}

/** The error codes, reasons and log events for one of an operation's files. */
interface FileNames {
  /**
   * Used when the file or its content isn't acceptable, while `unavailable` means that it couldn't
   * be read.
   */
  rejected: UpdateErrorCode;
  unavailable: UpdateErrorCode;
  /**
   * A new `FileProblem` doesn't compile until both tables below have a reason for it.
   */
  reasons: Record<FileProblem, string>;
  closeFailure: string;
}

/**
 * `notOwned` and `size` share a reason. They can be told apart only by the `FileReadError` that
 * `readFile` passes on.
 */
const REQUEST: FileNames = {
  rejected: "OPERATION_REQUEST_REJECTED",
  unavailable: "OPERATION_REQUEST_UNAVAILABLE",
  reasons: {
    missing: "missingRequestFile",
    notOwned: "invalidRequestFile",
    size: "invalidRequestFile",
    incomplete: "incompleteRequestRead",
    changed: "requestChangedDuringRead",
    unopened: "requestOpenFailed",
    unread: "requestReadFailed",
  },
  closeFailure: "operation.request.close.failed",
};

const RESULT: FileNames = {
  rejected: "OPERATION_RESULT_REJECTED",
  unavailable: "OPERATION_RESULT_UNAVAILABLE",
  reasons: {
    missing: "missingResultFile",
    notOwned: "invalidResultFile",
    size: "invalidResultFile",
    incomplete: "incompleteResultRead",
    changed: "resultChangedDuringRead",
    unopened: "resultOpenFailed",
    unread: "resultReadFailed",
  },
  closeFailure: "operation.result.close.failed",
};

/** Reads the request of an operation. Fails if its digest differs from the one in the reference. */
export async function readOperationRequestFile({
  userDataPath,
  operation,
}: Location): Promise<Result<ReadRequest, UpdateError>> {
  const bytes = await readFile(userDataPath, operation, "request", MAX_REQUEST_BYTES, REQUEST);
  if (!bytes.ok) return bytes;
  const read = readDocument(bytes.payload, readOperationRequest, REQUEST, "invalidRequestPayload");
  if (!read.ok) return read;
  const request = read.payload;
  // Parsing and writing the request again could change spaces or the order of keys, and so the
  // digest. That is why the original bytes are hashed.
  const requestDigest = createHash("sha256").update(bytes.payload).digest("hex");
  return operationBindingMatches(operation, { operationId: request.operationId, requestDigest })
    ? ok({ request, requestDigest })
    : err(createUpdateError(REQUEST.rejected, { reason: "requestBindingMismatch" }));
}

/** Reads the result of an operation. Returns `null` if it hasn't ended. */
export async function readCoordinatorResult({
  userDataPath,
  operation,
}: Location): Promise<Result<OperationResult | null, UpdateError>> {
  const bytes = await readFile(userDataPath, operation, "result", MAX_RESULT_BYTES, RESULT);
  // Only a missing file means that the operation hasn't ended. A missing folder has the reason
  // `missingOperationDirectory` and remains an error.
  if (!bytes.ok) return bytes.error.context.reason === RESULT.reasons.missing ? ok(null) : bytes;
  const read = readDocument(bytes.payload, readOperationResult, RESULT, "invalidResultDocument");
  // Returns a parsing error as well as a matching result. Only a valid result of another operation
  // or request goes on to the next line.
  if (!read.ok || operationBindingMatches(operation, read.payload)) return read;
  return err(createUpdateError(RESULT.rejected, { reason: "resultBindingMismatch" }));
}

/**
 * Reads the result of an operation of which only the id is known. Returns `null` if the result doesn't match the
 * request.
 */
export async function readProvenResult(userDataPath: string, operationId: string): Promise<OperationResult | null> {
  // Only the log event differs from `RESULT`, so a failed close can be traced to this function.
  const names = { ...RESULT, closeFailure: "operation.result.terminalProof.close.failed" };
  const bytes = await readFile(userDataPath, { operationId }, "result", MAX_RESULT_BYTES, names);
  if (!bytes.ok) return null;
  const read = readOperationResult(bytes.payload);
  // The id in the result decides which folder the request is read from next. Without this
  // comparison, a result that names another operation could be confirmed by that operation's
  // request.
  if (!read.ok || read.payload.operationId !== operationId) return null;
  // The result serves as the reference here. If it contains the digest "dd…" but the request file
  // hashes to "3a…", the binding fails and the answer is `null`.
  const request = await readOperationRequestFile({ userDataPath, operation: read.payload });
  return request.ok ? read.payload : null;
}

/**
 * Returns the bytes of one file without parsing them. The steps run from the outside in: id and
 * paths, then the folders, then the file, so each reason names the first level that failed.
 */
async function readFile(
  userDataPath: string,
  { operationId }: { operationId: string },
  name: "request" | "result",
  maxBytes: number,
  { rejected, unavailable, reasons, closeFailure }: FileNames,
): Promise<Result<Buffer, UpdateError>> {
  let paths: OperationPaths;
  try {
    // Throws for a relative user data path as well as for an invalid id. Both are reported as an
    // invalid reference.
    paths = operationPaths(userDataPath, operationId);
  } catch (error) {
    return err(createUpdateError(rejected, { reason: "invalidOperationReference" }, error));
  }
  try {
    // The folders have to be checked as well as the file, because a link in place of a parent
    // folder would lead to files elsewhere.
    await checkOperationFolders(paths);
  } catch (error) {
    if (error instanceof FileReadError)
      return err(createUpdateError(rejected, { reason: "invalidOperationDirectory" }));
    // Any of the three folders can be the missing one, for example the operation's own after
    // `abandonOperation` has renamed it.
    if (hasErrorCode(error, "ENOENT")) return err(createUpdateError(rejected, { reason: "missingOperationDirectory" }));
    return err(createUpdateError(unavailable, { reason: "operationDirectoryReadFailed" }, error));
  }
  const read = await readOwnFile(paths[name], maxBytes, { closeFailure });
  if (read.ok) return read;
  const { problem } = read.error;
  // The problem selects the reason, and `isUnavailable` selects the code. Callers can thus
  // distinguish a refused file from one that couldn't be read.
  const code = read.error.isUnavailable ? unavailable : rejected;
  return err(createUpdateError(code, { reason: reasons[problem] }, read.error));
}

/**
 * Wraps the protocol error of a reader. `reason` says which document was refused, and
 * `protocolCode` at which step, such as `INVALID_JSON`.
 */
function readDocument<T>(
  bytes: Buffer,
  read: (bytes: Uint8Array) => DocumentResult<T>,
  { rejected }: FileNames,
  reason: string,
): Result<T, UpdateError> {
  const document = read(bytes);
  if (document.ok) return document;
  return err(createUpdateError(rejected, { reason, protocolCode: document.error.code }, document.error));
}
