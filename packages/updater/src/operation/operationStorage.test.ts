/*
 * Tests how an operation's folder is written, read back, cleaned up, locked and abandoned, using
 * real files in a temporary folder for each test. Operations are created through
 * `createOperationStorage`, then files are changed directly on disk, and the readers must name the
 * exact reason for a refusal. `request` and `failure` are shared, so tests copy them instead of
 * changing them.
 */
import { createHash } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { ok } from "@zorvy/utils";
import { expect, test } from "vitest";
import { sampleRequest } from "../testing/sampleRequest.ts";
import { createOperationStorage } from "./createOperationStorage.ts";
import { lockFile } from "./lockFile.ts";
import { abandonOperation, isCoordinatorAlive } from "./operationOwner.ts";
import { type OperationPaths, operationPaths } from "./operationPaths.ts";
import { readCoordinatorResult, readOperationRequestFile, readProvenResult } from "./readOperationFiles.ts";

const request = sampleRequest();
const failure = { code: "HELPER_FAILURE", phase: "INSTALL", diskSpace: null };

test("an operation is stored as it was requested", async () => {
  const userDataPath = temporaryFolder();
  const operation = await createOperationStorage({ userDataPath, request });
  const paths = operationPaths(userDataPath, request.operationId);
  expect(await readOperationRequestFile({ userDataPath, operation })).toEqual(
    ok({ request, requestDigest: operation.requestDigest }),
  );
  // Neither `result.json` nor `recovery.json` exists yet. A missing result is what tells readers
  // that the operation hasn't ended.
  expect(readdirSync(paths.operation).sort()).toEqual([
    "journal.jsonl",
    "operation.lock",
    "request.json",
    "state.json",
  ]);
  // The mask removes the file type bits from `mode`, so that only the permissions are compared:
  // the folder and the request are open to their owner alone.
  expect([paths.operation, paths.request].map((path) => statSync(path).mode & 0o777)).toEqual([0o700, 0o600]);

  // A second call with the same id must fail and leave the first request in place.
  await expect(createOperationStorage({ userDataPath, request })).rejects.toThrow("Updater operation already exists");
  expect(existsSync(paths.request)).toBe(true);
  const relative = createOperationStorage({ userDataPath: "here", request });
  await expect(relative).rejects.toThrow("Updater user data path must be absolute");
});

test("files that were changed by others are rejected", async () => {
  const userDataPath = temporaryFolder();
  const operation = await createOperationStorage({ userDataPath, request });
  const paths = operationPaths(userDataPath, request.operationId);
  // Returns one entry for the request and one for the result, in this order: the payload if the
  // read succeeded, otherwise the reason of the error.
  const reasons = async () => {
    const read = await Promise.all([
      readOperationRequestFile({ userDataPath, operation }),
      readCoordinatorResult({ userDataPath, operation }),
    ]);
    return read.map((result) => (result.ok ? result.payload : result.error.context.reason));
  };
  expect(await reasons()).toEqual([expect.anything(), null]);

  // An empty result is already refused as a file. If it reached the parser, the reason would be
  // `invalidResultDocument`.
  writeFileSync(paths.result, "");
  // The content is the same request, but the digest covers the exact bytes of the file, and these
  // now differ from the stored ones.
  writeFileSync(paths.request, JSON.stringify(request));
  expect(await reasons()).toEqual(["requestBindingMismatch", "invalidResultFile"]);
  // This result is well-formed and has the right id, so only the comparison of the digests can
  // refuse it.
  const other = { ...resultOf(request.operationId, 1), requestDigest: "0".repeat(64) };
  writeFileSync(paths.result, JSON.stringify(other));
  renameSync(paths.request, `${paths.request}.old`);
  // The link leads to a file that would fail with `requestBindingMismatch`. The expected
  // `invalidRequestFile` shows that the link is refused before any content is compared.
  symlinkSync(`${paths.request}.old`, paths.request);
  expect(await reasons()).toEqual(["invalidRequestFile", "resultBindingMismatch"]);
  // The result alone can be parsed and names the right id, but without a readable request nothing
  // proves it.
  expect(await readProvenResult(userDataPath, request.operationId)).toBeNull();

  renameSync(paths.operations, `${paths.operations}.old`);
  // The files below are still reachable through the link. Both reads fail at the folder check,
  // before a file is opened.
  symlinkSync(`${paths.operations}.old`, paths.operations);
  expect(await reasons()).toEqual(["invalidOperationDirectory", "invalidOperationDirectory"]);
});

test("only the oldest finished operations are removed for new ones", async () => {
  const userDataPath = temporaryFolder();
  // Replaces the last two characters of the sample id, so that 7 gives an id that ends in "07".
  const idOf = (number: number) => request.operationId.replace(/..$/, String(number).padStart(2, "0"));
  const { operations } = operationPaths(userDataPath, request.operationId);
  mkdirSync(operations, { recursive: true });
  const addFinished = (number: number, completedAt: number) => {
    mkdirSync(join(operations, idOf(number)));
    writeFileSync(join(operations, idOf(number), "result.json"), JSON.stringify(resultOf(idOf(number), completedAt)));
  };
  // Operations 0 and 1 ended at 5, and those from 2 to 19 at 6.
  for (let number = 0; number < 20; number++) addFinished(number, number < 2 ? 5 : 6);
  // Abandoned at 4, operation 0 is the oldest by its folder name as well as by its result.
  renameSync(join(operations, idOf(0)), join(operations, `${idOf(0)}.abandoned-4`));
  // This folder has no result, so it counts as unfinished and must survive both cleanups.
  mkdirSync(join(operations, idOf(30)));

  await createOperationStorage({ userDataPath, request });
  const left = readdirSync(operations);
  // 20 finished operations, the unfinished one and the new one make 22. One has to go, and it is
  // operation 0.
  expect(left).toHaveLength(21);
  expect(left.filter((name) => name.startsWith(idOf(0)))).toEqual([]);

  // Too many files to count: this operation and all older ones are removed.
  const crowded = join(operations, idOf(18));
  // With its result, the folder now has 4097 entries. Operations 18 and 19 both ended at 6, and
  // the expected list below treats the lower number as the older one.
  for (let file = 0; file < 4096; file++) writeFileSync(join(crowded, String(file)), "");
  await createOperationStorage({ userDataPath, request: { ...request, operationId: idOf(40) } });
  expect(readdirSync(operations).sort()).toEqual([idOf(19), idOf(30), idOf(40), request.operationId].sort());
});

test("a coordinator owns an operation while its process runs", async () => {
  const userDataPath = temporaryFolder();
  const { operationId } = await createOperationStorage({ userDataPath, request });
  const paths: OperationPaths = operationPaths(userDataPath, operationId);
  expect(await isCoordinatorAlive(userDataPath, operationId)).toBe(false);
  const lock = await lockFile(paths.lock);
  // The check opens the file anew, and `flock` treats each opening as a separate holder. Therefore
  // it finds the lock taken although the same process holds it.
  expect(await isCoordinatorAlive(userDataPath, operationId)).toBe(true);
  await lock!.close();
  expect(await isCoordinatorAlive(userDataPath, operationId)).toBe(false);

  // The bytes must be read before the folder is renamed, because this path is gone afterwards.
  // Their digest gives a correct reference, so the read below can fail only because of the missing
  // folder.
  const bytes = readFileSync(paths.request);
  await abandonOperation(userDataPath, operationId);
  expect(await isCoordinatorAlive(userDataPath, operationId)).toBe(false);
  const operation = { operationId, requestDigest: createHash("sha256").update(bytes).digest("hex") };
  const read = await readOperationRequestFile({ userDataPath, operation });
  expect(read).toMatchObject({ error: { context: { reason: "missingOperationDirectory" } } });
});

/**
 * Builds a failed result. Its digest belongs to no stored request, which is enough where only the
 * time of completion matters.
 */
function resultOf(operationId: string, completedAt: number) {
  return {
    schemaVersion: 1,
    operationId,
    requestDigest: "d".repeat(64),
    completedAt,
    status: "TERMINAL_FAILURE",
    failure,
  };
}
