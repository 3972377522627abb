/*
 * Tests which handoffs are rejected, and how an unfinished operation is found again through the
 * copy of the install state in its folder. `begin` validates a handoff, stores its request and
 * returns the matching state, which the second test saves, damages, restores and discards. That
 * test is one long sequence on the same folder, so each step relies on the files that the earlier
 * ones left. Failures are compared by code and reason only.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { ok, unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import { type HandoffFacts, validateHandoffState } from "../coordinator/validateHandoffState.ts";
import type { InstallState } from "../state/InstallState.ts";
import { sampleRequest } from "../testing/sampleRequest.ts";
import { sampleUpdate } from "../testing/sampleUpdate.ts";
import { createOperationStorage } from "./createOperationStorage.ts";
import { operationPaths } from "./operationPaths.ts";
import {
  discardRecoveryAnchor,
  discoverRecoveryAnchor,
  type LaunchBinding,
  persistRecoveryAnchor,
} from "./recoveryAnchor.ts";

const update = sampleUpdate();
/**
 * The id is separated from the other facts because each prepared operation brings its own, which
 * lets `begin` create several operations from the same facts.
 */
const { operationId, ...facts } = sampleRequest();
const updater = {
  identity: { product: "editor", edition: "public", version: "1.0.0" },
  allowedChannels: ["stable"],
  updateOrigin: "https://updates.example.org",
  allowedUpdateOrigins: [],
  root: { keys: {}, roles: { channel: { keyIds: [], threshold: 1 }, release: { keyIds: [], threshold: 1 } } },
};

// Each row spoils one thing in a handoff that is otherwise accepted. The optional third value
// replaces the running version, so the last row runs 1.0.1 instead of 1.0.0.
test.each<[string, Partial<HandoffFacts>, string?]>([
  ["systemTargetMismatch", { targetSystem: { platform: "rpm", arch: "x64" } }],
  ["windowsHelperBindingMismatch", { windowsHelperSha256: "e".repeat(64) }],
  ["installedVersionMismatch", {}, "1.0.1"],
])("a handoff is rejected for %s", (reason, changes, version = "1.0.0") => {
  // Copies the identity, because `updater` is shared with `begin`, which needs version 1.0.0.
  const running = { ...updater, identity: { ...updater.identity, version } };
  const prepared = { update, operation: { operationId, targetVersion: "1.1.0", startedAt: 7 } };
  const request = validateHandoffState(running, prepared, { ...facts, ...changes });
  expect(request).toMatchObject({ error: { code: "HANDOFF_STATE_FAILED", context: { reason } } });
});

test("an unfinished operation is found by its stored copy of the state", async () => {
  const userDataPath = temporaryFolder();
  // By default, the caller knows of no operation and runs 1.0.0, the version before the update.
  const discover = (binding: LaunchBinding = null, runningVersion = "1.0.0") =>
    discoverRecoveryAnchor({ userDataPath, binding, runningVersion });
  // A user data folder without any operations is a normal start, not an error.
  expect(await discover()).toEqual(ok(null));

  const state = await begin(userDataPath, operationId);
  const operation = state.activeOperation!;
  const paths = operationPaths(userDataPath, operationId);
  // The request is stored, but the copy of the state isn't. Without a binding there is nothing to
  // find, whereas a caller that names the operation gets an error.
  expect(await discover()).toEqual(ok(null));
  expect(await discover(operation)).toMatchObject(reason("missingRecoveryAnchor"));
  // Saving the same state twice must succeed, so the step can be repeated. The number of the
  // attempt appears in the message if one fails.
  for (const attempt of [1, 2])
    expect(await persistRecoveryAnchor({ userDataPath, state }), `${attempt}`).toEqual(ok());
  const failed = { version: "0.9.0", releaseManifestSha256: "f".repeat(64), code: "ROLLED_BACK", quarantinedAt: 3 };
  // The operation is the same but the state differs. The save is refused, and the searches below
  // still return the first state.
  const changed = { ...state, quarantine: [failed] };
  expect(await persistRecoveryAnchor({ userDataPath, state: changed })).toMatchObject(reason("recoveryAnchorConflict"));
  for (const binding of [null, "legacy", operation] as const) expect(await discover(binding)).toEqual(ok(state));
  // The id matches and the digest doesn't, so knowing the id isn't enough.
  const other = { ...operation, requestDigest: "0".repeat(64) };
  expect(await discover(other)).toMatchObject(reason("recoveryAnchorBindingMismatch"));

  // After its end, only the version that it has installed still finds it.
  const { requestDigest } = operation;
  const result = { schemaVersion: 1, operationId, requestDigest, completedAt: 9, status: "COMMITTED" };
  const targetProcess = { pid: 7, startIdentity: "boot:7" };
  // The result carries the digest of the stored request, so it belongs to this operation. Version
  // 1.0.0 now finds nothing, while 1.1.0, the `installedVersion`, does.
  writeFileSync(paths.result, JSON.stringify({ ...result, installedVersion: "1.1.0", targetProcess }));
  expect(await discover()).toEqual(ok(null));
  expect(await discover("legacy", "1.1.0")).toEqual(ok(state));
  // Without its result, the operation is unfinished again, as the following steps need it.
  rmSync(paths.result);

  const text = readFileSync(paths.recovery, "utf8");
  // The text is still valid JSON and consistent in itself, but it names an operation that ends in
  // "99" while it lies in the folder of another.
  writeFileSync(paths.recovery, text.replaceAll(operationId, operationId.replace(/..$/, "99")));
  expect(await discover()).toMatchObject(reason("recoveryAnchorOperationMismatch"));
  // Without its first character, the text can't be parsed.
  writeFileSync(paths.recovery, text.slice(1));
  expect(await discover()).toMatchObject(reason("invalidRecoveryAnchorJson"));
  // Restores the valid copy, so that the next failure can come only from the second operation.
  writeFileSync(paths.recovery, text);

  const second = await begin(userDataPath, operationId.replace(/..$/, "02"));
  expect(await persistRecoveryAnchor({ userDataPath, state: second })).toEqual(ok());
  // With two unfinished operations and no binding, the search fails instead of choosing one.
  // Discarding the second makes the first one unique again.
  expect(await discover()).toMatchObject(reason("ambiguousRecoveryAnchors"));
  expect(await discardRecoveryAnchor({ userDataPath, operation: second.activeOperation! })).toEqual(ok());
  expect(await discover()).toEqual(ok(state));

  // This name lacks the number that `abandonedName` adds, so it is neither an operation nor a
  // properly abandoned one. It is passed over.
  mkdirSync(join(paths.operations, `${operationId}.abandoned`));
  expect(await discover()).toEqual(ok(state));
  // Here the name is a valid id, but it belongs to a file. This is an error, unlike the unknown
  // folder name above.
  writeFileSync(join(paths.operations, operationId.replace(/..$/, "03")), "");
  expect(await discover()).toMatchObject(reason("invalidRecoveryOperationDirectory"));
});

/** Writes the request of an operation. Returns a state in which this operation is active. */
async function begin(userDataPath: string, id: string): Promise<InstallState> {
  const operation = { operationId: id, targetVersion: "1.1.0", startedAt: 7 };
  const request = unwrap(validateHandoffState(updater, { update, operation }, facts), (error) => error);
  // The digest is known only once the request has been stored, so the state can't be built before
  // this.
  const { requestDigest } = await createOperationStorage({ userDataPath, request });
  const { release, channel, channelCache, releaseCache } = update.candidate;
  const { product, edition, platform, arch, version } = release;
  const { releaseManifest, artifact } = update.rollback;
  // Describes the moment after the handoff: 1.0.0 is still installed and is the version to return
  // to, while 1.1.0 is pending. The digest in `activeOperation` ties the state to the stored
  // request.
  return {
    schemaVersion: 2,
    installedVersion: "1.0.0",
    lastKnownGood: { version: "1.0.0", releaseManifest, artifact },
    pendingCandidate: {
      ...{ product, edition, platform, arch, version },
      channel: channel.channel,
      metadataVersion: channel.metadataVersion,
      channelManifest: channelCache,
      releaseManifest: releaseCache,
      targetArtifact: update.targetArtifact,
    } as InstallState["pendingCandidate"],
    activeOperation: { ...operation, requestDigest },
    quarantine: [],
    lastOutcome: null,
  };
}

/**
 * Used with `toMatchObject`, which ignores other properties, such as the message of the error.
 */
function reason(text: string) {
  return { ok: false, error: { code: "STATE_UNAVAILABLE", context: { reason: text } } };
}
