/*
 * Runs the settings store against real files in a temporary folder, with a small storage that
 * counts its writes. The tests follow a release through saving, installation, commit, failure and
 * quarantine, then cover damaged state, replayed manifests and the channel file. `beforeEach`
 * gives each test a new folder, store and counter. `handOver` brings the store to an active
 * operation, and `refused` checks both the reason of a rejection and that nothing was written.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { err, exclusiveRunner, hasErrorCode, ok, type Result, unwrap } from "@zorvy/utils";
import { beforeEach, expect, test } from "vitest";
import type { ChannelManifest } from "../manifests/ChannelManifest.ts";
import { sampleUpdate } from "../testing/sampleUpdate.ts";
import { baselineInstallState, type CoordinatorOutcome, type InstallState } from "./InstallState.ts";
import { identityOf } from "./installStateChanges.ts";
import type { JsonStorage } from "./StateDocument.ts";
import { UpdateSettingsStore } from "./UpdateSettingsStore.ts";

const DAY = 86_400_000;
const identity = { product: "editor", edition: "public", version: "1.0.0" };
const update = sampleUpdate();
const { candidate } = update;
const release = identityOf(candidate);
const requestDigest = "a".repeat(64);
/**
 * The target version must equal that of the pending candidate, otherwise `beginOperation` refuses
 * the handoff.
 */
const operation = { operationId: "one", requestDigest, targetVersion: "1.1.0", startedAt: 1 };

let folder: string;
let store: UpdateSettingsStore;
/**
 * Counts the writes of both JSON documents, because `storageIn` increments it for whichever
 * document is written.
 */
let writes: number;
/**
 * `StateDocument` asks the storage for its files under "updater", so the tests look for them
 * there.
 */
const path = (name: string) => join(folder, "updater", name);
const outcome = (status: CoordinatorOutcome["status"], operationId = "one"): CoordinatorOutcome => {
  return { status, operationId, requestDigest, completedAt: 2 };
};

beforeEach(() => {
  folder = temporaryFolder();
  writes = 0;
  store = new UpdateSettingsStore(identity, storageIn(folder));
});

test("a release is saved, installed and becomes the version for rollbacks", async () => {
  expect(unwrap(await store.load())).toEqual(baselineInstallState("1.0.0"));
  await store.saveCandidate(candidate);
  expect(unwrap(await store.markReady(update)).lastKnownGood.artifact).toEqual(update.rollback.artifact);
  await store.beginOperation(update, operation);
  const before = writes;
  // The operation is passed as a copy to show that a repeated start is recognized by its contents.
  // It succeeds without another write, which the next line checks.
  expect(unwrap(await store.beginOperation(update, { ...operation })).activeOperation).toEqual(operation);
  expect(writes).toBe(before);
  // From here on the operation is active, which blocks a second operation as well as changes of
  // the candidate.
  await refused(store.beginOperation(update, { ...operation, operationId: "two" }), "handoff");
  await refused(store.saveCandidate(candidate), "candidate");
  await refused(store.quarantineCandidate(release, "X"), "quarantine");
  await refused(store.discardCandidate(), "discardCandidate");

  await store.recordCoordinatorOutcome(outcome("COMMITTED"));
  // An error must not hide what the coordinator has reported, so the call succeeds but leaves the
  // outcome as it was.
  expect(unwrap(await store.recordError("X", "terminal", {})).lastOutcome).toEqual(outcome("COMMITTED"));
  // A committed outcome can't be settled. It has to go through `commitHealthyUpdate`, which also
  // moves the installed version.
  await refused(store.settleCoordinatorOutcome(outcome("COMMITTED")), "settleCoordinatorOutcome");
  const committed = unwrap(await store.commitHealthyUpdate(operation, 5));
  expect(committed).toMatchObject({
    installedVersion: "1.1.0",
    lastKnownGood: { releaseManifest: candidate.releaseCache, artifact: update.targetArtifact },
    pendingCandidate: null,
    activeOperation: null,
    lastOutcome: { status: "COMMITTED", completedAt: 5 },
  });
  // The repeated commit returns the first result, so `completedAt` stays 5 although 6 is passed
  // now.
  expect(unwrap(await store.commitHealthyUpdate(operation, 6))).toEqual(committed);
});

test("an update is offered again after a cancelled installation, and after a failed one only after a day or if the user requests it", async () => {
  for (const status of ["AUTHORIZATION_CANCELLED", "RETRY_READY"] as const) {
    await handOver();
    // The outcome is settled without being recorded first, which is allowed as long as it fits the
    // active operation.
    const settled = unwrap(await store.settleCoordinatorOutcome(outcome(status)));
    expect(settled).toMatchObject({
      activeOperation: null,
      pendingCandidate: { targetArtifact: update.targetArtifact },
    });
  }
  for (const status of ["ROLLED_BACK", "TERMINAL_FAILURE"] as const) {
    await handOver();
    await store.recordCoordinatorOutcome(outcome(status));
    // Once a failure has been reported for the operation, a late sign of health can't turn it into
    // a success.
    await refused(store.commitHealthyUpdate(operation, 5), "commitOutcome");
    const settled = unwrap(await store.settleCoordinatorOutcome(outcome(status), DAY));
    expect(settled).toMatchObject({ pendingCandidate: null, quarantine: [{ ...release, code: status }] });
    // Settling again finds no active operation and the same last outcome, so the state stays as it
    // is and the quarantine isn't extended.
    expect(unwrap(await store.settleCoordinatorOutcome(outcome(status), DAY))).toEqual(settled);
    // The release was quarantined at one day, so at `2 * DAY - 1` its age is one millisecond less
    // than a day and it is still blocked.
    await refused(store.saveCandidate(candidate, 2 * DAY - 1), "quarantine");
    expect(unwrap(await store.inspectCandidateQuarantine(release, 2 * DAY - 1)).isSuppressed).toBe(true);
    // A request by the user ignores the quarantine and also removes the entry, so the next round
    // of the loop starts without one.
    expect(unwrap(await store.retryCandidate(candidate, DAY)).quarantine).toEqual([]);
  }
  await store.quarantineCandidate(release, "TARGET_BYTES_INVALID", DAY);
  // At `2 * DAY` the entry is exactly one day old. That is no longer less than a day, so it is
  // removed.
  expect(unwrap(await store.inspectCandidateQuarantine(release, 2 * DAY))).toMatchObject({
    isSuppressed: false,
    state: { quarantine: [], pendingCandidate: null },
  });
});

test("only a newer update replaces a ready one", async () => {
  const newer = sampleUpdate("1.2.0");
  await refused(store.markReady(update), "ready");
  await store.saveCandidate(candidate);
  // The pending candidate has no verified installer yet, so there is no ready update to replace.
  await refused(store.replaceReady(newer), "replaceReady");
  await refused(store.markReady(sampleUpdate("1.1.0", "0.9.0")), "ready");
  await store.markReady(update);
  // An update with the same version isn't newer, so it is refused as well.
  await refused(store.replaceReady(update), "replaceReady");
  expect(unwrap(await store.replaceReady(newer)).pendingCandidate).toMatchObject({ version: "1.2.0" });
});

test("the quarantine contains the last 64 releases", async () => {
  // The build number is also the time, so the entries are a few milliseconds apart and none of
  // them expires. The 65th entry pushes out 2.0.1.
  for (let build = 1; build <= 65; build++) {
    await store.quarantineCandidate({ ...release, version: `2.0.${build}` }, "X", build);
  }
  // 2.0.9 is already in the list. Its old entry is removed before the new one is appended, so the
  // length stays 64 and 2.0.2 remains the first.
  const { quarantine } = unwrap(await store.quarantineCandidate({ ...release, version: "2.0.9" }, "Y", 100));
  expect([quarantine.length, quarantine[0]?.version, quarantine.at(-1)?.code]).toEqual([64, "2.0.2", "Y"]);
});

test("a damaged state is reported, and only restored from the copy of an active operation", async () => {
  await handOver();
  const anchor = unwrap(await store.load());
  // Now the stored state is intact, but it has no active operation and isn't the baseline either,
  // so the copy must not overwrite it.
  await store.cancelOperation("one");
  await refused(store.restoreActiveOperation(anchor), "activeOperationRecovery");
  const damages: Partial<Record<keyof InstallState, unknown>>[] = [
    { installedVersion: "2.0.0" },
    { lastKnownGood: { version: "1.0.0", releaseManifest: null, artifact: null } },
    { activeOperation: { ...operation, targetVersion: "1.2.0" } },
    { quarantine: Array(65).fill({ ...release, code: "X", quarantinedAt: 1 }) },
  ];
  // Each round damages one member of an otherwise complete state, then restores the anchor over
  // the unreadable file.
  for (const damage of damages) {
    writeFileSync(path("state.json"), JSON.stringify({ ...anchor, ...damage }));
    const error = { code: "INVALID_STORED_STATE", context: { paths: expect.stringMatching(/\w/) } };
    expect(await store.load(), JSON.stringify(damage)).toMatchObject({ error });
    expect(unwrap(await store.restoreActiveOperation(anchor))).toEqual(anchor);
  }
  // Text that isn't JSON fails in the storage and not in the schema, but the store reports the
  // same code for both.
  writeFileSync(path("state.json"), "{");
  expect(await store.load()).toMatchObject({ error: { code: "INVALID_STORED_STATE" } });
  await refused(store.replaceWithBaseline("1.1.0"), "baselineVersion");
  expect(unwrap(await store.replaceWithBaseline("1.0.0"))).toEqual(baselineInstallState("1.0.0"));
  // The baseline holds no progress that could be lost, so the copy may replace it.
  expect(unwrap(await store.restoreActiveOperation(anchor))).toEqual(anchor);
});

test("a manifest is rejected if it is older than one seen before, or differs from one with the same version", async () => {
  const manifest = (metadataVersion: number, version: string, changes: Partial<ChannelManifest> = {}) => {
    const { channel } = sampleUpdate(version, "0.1.0").candidate;
    return { ...channel, metadataVersion, signedSha256: channel.signedSha256, ...changes };
  };
  // Validation alone leaves no trace, not even a file. The next call with the same manifest
  // therefore still counts as an advance.
  await store.validateChannelManifest(manifest(5, "1.5.0"));
  expect(existsSync(path("metadata.json"))).toBe(false);
  const accept = async (...args: Parameters<typeof manifest>) => {
    const accepted = await store.acceptChannelManifest(manifest(...args));
    if (!accepted.ok) return accepted.error.code;
    return `${accepted.payload.status} ${accepted.payload.watermark.maxSeenReleaseVersion}`;
  };
  expect(await accept(5, "1.5.0")).toBe("advanced 1.5.0");
  expect(await accept(5, "1.5.0")).toBe("unchanged 1.5.0");
  // Of the three calls so far, only the first acceptance had something to store.
  expect(writes).toBe(1);
  expect(await accept(4, "1.6.0")).toBe("METADATA_REPLAY");
  expect(await accept(5, "1.6.0")).toBe("METADATA_CONFLICT");
  // The manifest itself is newer, but its release is older than 1.5.0 and isn't the running 1.0.0.
  expect(await accept(6, "1.4.0")).toBe("METADATA_REPLAY");
  const { release } = manifest(6, "1.5.0");
  expect(await accept(6, "1.5.0", { release: { ...release, sha256: requestDigest } })).toBe("METADATA_CONFLICT");
  // A release was withdrawn: the channel offers the running version again.
  expect(await accept(6, "1.0.0")).toBe("recovered 1.5.0");
  // The recovery has kept 1.5.0 as the newest release seen, so 1.4.0 is still too old.
  expect(await accept(7, "1.4.0")).toBe("METADATA_REPLAY");
  // Another channel has its own watermark, so a low metadata version is no replay there.
  expect(await accept(1, "1.4.0", { channel: "beta" })).toBe("advanced 1.4.0");
  // An object without the required members fails the schema. The next manifest starts from an
  // empty list, which also drops the watermark of the beta channel.
  writeFileSync(path("metadata.json"), "{}");
  expect(await accept(1, "1.4.0")).toBe("advanced 1.4.0");
  expect(JSON.parse(readFileSync(path("metadata.json"), "utf8")).watermarks).toHaveLength(1);
});

test("the channel is chosen once and then read from its file", async () => {
  // A store remembers its channel after the first successful load, so a new one is needed to see a
  // change of the file.
  const load = async (edition = "public") =>
    new UpdateSettingsStore({ ...identity, edition }, storageIn(folder)).loadChannel();
  expect(await load("testing")).toEqual(ok("nightly"));
  // The channel of this edition is returned without creating a file, unlike that of the public
  // edition below.
  expect(existsSync(path("channel"))).toBe(false);
  expect(await load()).toEqual(ok("stable"));
  expect(readFileSync(path("channel"), "utf8")).toBe("stable\n");
  writeFileSync(path("channel"), " beta \n");
  expect(await load()).toEqual(ok("beta"));
  for (const text of ["Beta", "", "x".repeat(300)]) {
    writeFileSync(path("channel"), text);
    expect(await load()).toMatchObject({ error: { code: "INVALID_UPDATE_CHANNEL" } });
  }
});

/**
 * Leaves an active operation behind and can be repeated after a failure, because `retryCandidate`
 * ignores the quarantine. It needs a state without an active operation, otherwise saving the
 * candidate is refused.
 */
async function handOver(): Promise<void> {
  await store.retryCandidate(candidate);
  await store.markReady(update);
  await store.beginOperation(update, operation);
}

async function refused(change: Promise<Result<unknown, { context: unknown }>>, scope: string): Promise<void> {
  // The change has already been started by the caller, but `#change` awaits its read before it
  // writes, so the counter still has its old value here.
  const before = writes;
  expect(await change).toMatchObject({ ok: false, error: { context: { scope } } });
  expect(writes).toBe(before);
}

/** A simple version of the storage for the application's settings. */
function storageIn(root: string): JsonStorage {
  // One runner is shared by the documents of this storage, because `JsonStorage` promises that
  // their transactions run one after another.
  const run = exclusiveRunner();
  const failure = (code: string) => err(Object.assign(new Error(code), { code }));
  return {
    document: (...names) => {
      const path = join(root, ...names);
      const read = async () => {
        try {
          return ok<unknown>(JSON.parse(readFileSync(path, "utf8")));
        } catch (error) {
          // The distinction matters: a missing file leads to the baseline state, while a corrupted
          // one is reported as an invalid state.
          return failure(hasErrorCode(error, "ENOENT") ? "FILE_NOT_FOUND" : "FILE_CORRUPTED");
        }
      };
      const write = async (value: unknown) => {
        writes++;
        await mkdir(dirname(path), { recursive: true });
        writeFileSync(path, JSON.stringify(value));
        return ok();
      };
      return { path, transaction: (work) => run(() => work({ read, write })) };
    },
  };
}
