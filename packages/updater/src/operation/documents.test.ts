/*
 * Checks the document readers at the borders of what they accept. One table holds documents that
 * must come back unchanged, the other holds near misses that must fail validation, and the last
 * test covers the checks that come before the schema. The rows are built by spreading the valid
 * samples below and overriding single members, so the samples themselves stay unmodified.
 */
import { expect, test } from "vitest";
import { samplePair, sampleRequest } from "../testing/sampleRequest.ts";
import { readCoordinatorInspection } from "./CoordinatorInspection.ts";
import { readOperationRequest } from "./OperationRequest.ts";
import { readOperationResult } from "./OperationResult.ts";
import { initialOperationState, readOperationState } from "./OperationState.ts";
import type { DocumentResult } from "./readDocument.ts";

const request = sampleRequest();
const { operationId, sourceApplication, target, rollback } = request;
/**
 * A digest has 64 hexadecimal characters, so a repeated letter is enough where no file is hashed.
 */
const reference = { operationId, requestDigest: "d".repeat(64) };
/**
 * Taken from the real function, so the row "a state" also proves that the first state of an
 * operation can be read back.
 */
const state = initialOperationState(reference, 5);
const common = { schemaVersion: 1, ...reference, completedAt: 6 };
const { mainProcess } = sourceApplication;
/**
 * Replaces the related processes and keeps the main one. The 128 IDs in the first table run from
 * 200 to 327, and 129 are one too many; the main process doesn't count towards the limit.
 */
const related = (pids: number[]) => ({
  sourceApplication: {
    ...sourceApplication,
    relatedProcesses: pids.map((pid) => ({ pid, startIdentity: "boot:3" })),
  },
});
const failure = { code: "HELPER_FAILURE", phase: "INSTALL", diskSpace: null };
/**
 * With 10 bytes available, 11 is the smallest requirement that counts as a full disk, and 10 is
 * the largest that doesn't.
 */
const fullDisk = (requiredBytes: number) => ({
  code: "INSUFFICIENT_DISK_SPACE",
  phase: "INSTALL",
  diskSpace: { volume: "staging", requiredBytes, availableBytes: 10 },
});
/**
 * Replaces the whole installation, so the package name has to be repeated for the object to stay
 * complete.
 */
const named = (executableName: string) => ({
  installation: { kind: "linux", packageName: "lumoko-scrivo", executableName },
});

// The name limit counts bytes, not characters: "ы" takes two bytes in UTF-8, so 128 of them make
// exactly 256. The second table adds an "a" to reach 257.
test.each<[string, (bytes: Uint8Array) => DocumentResult<unknown>, unknown]>([
  ["a request", readOperationRequest, request],
  [
    "128 related processes",
    readOperationRequest,
    { ...request, ...related(Array.from(Array(128).keys(), (n) => n + 200)) },
  ],
  ["a Russian name of 256 bytes", readOperationRequest, { ...request, ...named("ы".repeat(128)) }],
  ["a state", readOperationState, state],
  ["a full disk", readOperationState, { ...state, failure: fullDisk(11) }],
  [
    "a commit",
    readOperationResult,
    { ...common, status: "COMMITTED", installedVersion: "1.1.0", targetProcess: mainProcess },
  ],
  [
    "a need for repair",
    readOperationResult,
    { ...common, status: "REPAIR_REQUIRED", failure, recoveryArtifact: rollback },
  ],
  ["an inspection", readCoordinatorInspection, { status: "LIVE", coordinatorSha256: "c".repeat(64), state }],
  ["the inspection of what is done", readCoordinatorInspection, { status: "COMPLETED" }],
])("reads %s", (_, read, document) => {
  // Comparing the whole payload also shows that reading doesn't drop, add or convert members.
  expect(read(bytesOf(document))).toEqual({ ok: true, payload: document });
});

// A later member overrides the spread one of the same name, so the rest of each document keeps its
// valid values. The lone surrogate is written by `JSON.stringify` as an escape, so the bytes are
// valid UTF-8 and the name's schema has to reject it.
test.each<[string, (bytes: Uint8Array) => DocumentResult<unknown>, unknown]>([
  ["a macOS request for x64", readOperationRequest, { ...request, targetSystem: { platform: "macos", arch: "x64" } }],
  ["a Debian request with a Windows helper", readOperationRequest, { ...request, windowsHelperSha256: "e".repeat(64) }],
  [
    "a Debian request for another installer",
    readOperationRequest,
    { ...request, target: { ...target, installerKind: "rpm" } },
  ],
  ["a request to install what there is", readOperationRequest, { ...request, target: samplePair("1.0.0") }],
  [
    "two installers under one key",
    readOperationRequest,
    { ...request, rollback: { ...rollback, installer: target.installer } },
  ],
  ["the main process as a related one", readOperationRequest, { ...request, ...related([mainProcess.pid]) }],
  [
    "129 related processes",
    readOperationRequest,
    { ...request, ...related(Array.from(Array(129).keys(), (n) => n + 200)) },
  ],
  ["a member too many", readOperationRequest, { ...request, extra: 1 }],
  ["a version of text", readOperationRequest, { ...request, schemaVersion: "1" }],
  ["an empty name", readOperationRequest, { ...request, ...named("") }],
  ["a name with a tab", readOperationRequest, { ...request, ...named("a\tb") }],
  ["a name with half a character", readOperationRequest, { ...request, ...named("\ud800") }],
  ["a name of 257 bytes", readOperationRequest, { ...request, ...named(`${"ы".repeat(128)}a`) }],
  ["a rollback without an installation", readOperationState, { ...state, rollbackAttempts: 1 }],
  ["a full disk with space enough", readOperationState, { ...state, failure: fullDisk(10) }],
  ["a full disk without numbers", readOperationState, { ...state, failure: { ...fullDisk(11), diskSpace: null } }],
  [
    "another failure with numbers",
    readOperationState,
    { ...state, failure: { ...fullDisk(11), code: "HELPER_FAILURE" } },
  ],
  [
    "a refusal at another phase",
    readOperationResult,
    { ...common, status: "AUTHORIZATION_CANCELLED", phase: "ROLLBACK" },
  ],
  ["a completed operation with a state", readCoordinatorInspection, { status: "COMPLETED", state }],
])("rejects %s", (_, read, document) => {
  // The code distinguishes these from size, encoding and syntax errors: all of these documents are
  // well-formed JSON that breaks a schema.
  expect(read(bytesOf(document))).toMatchObject({ ok: false, error: { code: "INVALID_DOCUMENT", context: {} } });
});

test("checks the size, the encoding and the syntax first", () => {
  const text = JSON.stringify(request);
  // Spaces after the document are allowed in JSON, so padding changes the size without changing
  // the content.
  const padded = (length: number) => new TextEncoder().encode(text.padEnd(length));
  // 256 * 1024 is 262,144, and the limit itself is still accepted; one byte more is not.
  expect(readOperationRequest(padded(262_144)).ok).toBe(true);
  const tooLarge = (actualBytes: number) => ({
    error: { code: "DOCUMENT_TOO_LARGE", context: { maxBytes: 262_144, actualBytes } },
  });
  expect(readOperationRequest(padded(262_145))).toMatchObject(tooLarge(262_145));
  // Empty input is reported with the same size error, with an actual size of 0, and doesn't get as
  // far as the JSON parser.
  expect(readOperationRequest(new Uint8Array())).toMatchObject(tooLarge(0));
  // In Latin-1 this character becomes the single byte 0xFF, which can't occur in UTF-8. The text
  // around it is valid JSON, so the encoding is the sole reason for the error.
  expect(readOperationRequest(Buffer.from('{"a":"\xff"}', "latin1"))).toMatchObject({
    error: { code: "INVALID_UTF8" },
  });
  // One byte of valid UTF-8 passes the first two checks and fails at the syntax.
  expect(readOperationRequest(Buffer.from("{"))).toMatchObject({ error: { code: "INVALID_JSON" } });
});

/**
 * Members that are undefined would be lost here, so a row marks an absent value with null.
 */
function bytesOf(document: unknown): Uint8Array {
  return new TextEncoder().encode(JSON.stringify(document));
}
