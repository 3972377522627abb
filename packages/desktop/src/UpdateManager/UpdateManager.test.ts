/*
 * Drives `UpdateManager` through whole update cycles on a real folder, against a local feed and a
 * small script that plays the coordinator. Each test gets its own feed and user data folder, and
 * `start` builds another manager on that same folder. A restart is thus a second call of `start`,
 * and what the new manager knows comes from the files the previous one left. An installation needs
 * a fixed order: `check` makes an update ready, `handOver` creates the operation's folder, and
 * only then can `writeResult` or a test read or add files there.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { env } from "node:process";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { logger } from "@zorvy/signals";
import {
  ArtifactDownloads,
  CoordinatorOperation,
  createUpdateError,
  type OperationReference,
  type OperationResult,
} from "@zorvy/updater";
import { TestFeed } from "@zorvy/updater/testing";
import { err, ok, unwrap } from "@zorvy/utils";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { createUpdateAdapters } from "./createUpdateAdapters.ts";
import { describeUpdater } from "./describeUpdater.ts";
import type { RecoveryOptions } from "./scenarios/recoverUpdate.ts";
import type { UpdateCycle } from "./UpdateCycle.ts";
import { UpdateManager } from "./UpdateManager.ts";

/** A fake coordinator. A file next to the user's data decides whether it accepts the operation. */
const COORDINATOR = `
const { readFileSync, writeFileSync, writeSync } = require("node:fs");
const [first, second, third, fourth] = process.argv.slice(2);
if (first === "inspect-source") {
  const { mainProcess } = JSON.parse(Buffer.from(third, "base64url"));
  const identity = { pid: mainProcess.pid, startIdentity: "start" };
  console.log(JSON.stringify({ principal: { kind: "posix", uid: 1000 }, mainProcess: identity, relatedProcesses: [] }));
} else if (first === "inspect-operation") {
  const state = JSON.parse(readFileSync(second + "/updater/operations/" + third + "/state.json"));
  const coordinatorSha256 = require("node:path").basename(__dirname);
  console.log(JSON.stringify({ status: "RESUMABLE", coordinatorSha256, state }));
} else if (!fourth) writeFileSync(first + "/resumed", "");
else writeSync(3, Buffer.from(readFileSync(first + "/answer", "utf8"), "hex"));
`;

let feed: TestFeed;
let userDataPath: string;
let resourcesPath: string;
beforeEach(async () => {
  feed = await TestFeed.start();
  onTestFinished(() => feed.stop());
  userDataPath = temporaryFolder();
  resourcesPath = join(userDataPath, "resources");
  mkdirSync(join(resourcesPath, "updater"), { recursive: true });
  writeFileSync(join(resourcesPath, "updater/update-coordinator"), COORDINATOR);
  // The running version is published too, because a check also downloads its package. The version
  // published last is the one the channel offers.
  for (const version of ["1.0.0", "1.1.0"]) await feed.publish(version, Buffer.from(`installer of ${version}`));
});

/** Returns the update manager of a copy that has just started. */
async function start(version = "1.0.0", options: RecoveryOptions = { mayResume: true }): Promise<UpdateManager> {
  // `version` decides which version the copy believes it is. Starting "1.1.0" on a folder left by
  // "1.0.0" therefore plays the first start after an installation.
  const updater = feed.updaterOf(version);
  const { product: name } = updater.identity;
  const adapters = createUpdateAdapters({
    userDataPath,
    resourcesPath,
    updater,
    installation: { linux: { kind: "linux", packageName: name, executableName: name } },
    healthEndpoint: null,
    healthReadiness: async () => {},
    relatedProcesses: async () => [],
    // The target is fixed, so the requested packages end in `_amd64.deb` whatever machine runs the
    // tests.
    target: async () => ok({ platform: "debian", arch: "x64" }),
  });
  const manager = new UpdateManager(adapters, updater);
  // The result is ignored because `initialize` doesn't reject. Tests that expect a failed start
  // find the failure in `manager.state`.
  await manager.initialize(options);
  return manager;
}

/**
 * A path that ends in `_1.1.0_amd64.deb` gives "1.1.0". Requests for manifests give an empty
 * array, which `flatMap` drops. Repeated downloads stay in the list.
 */
const versionsAskedFor = () => feed.requests.flatMap(({ path }) => /([\d.]+)_amd64\.deb/.exec(path)?.[1] ?? []);
/**
 * Gives `null` if no update is offered. Tests that expect a check to fail call `checkForUpdates`
 * themselves to see its error.
 */
const check = async (manager: UpdateManager) =>
  unwrap(await manager.checkForUpdates("automatic"), (error) => error)?.candidate.release.version ?? null;

/**
 * `answer` is hexadecimal and reaches the manager as raw bytes: "01" accepts the operation, "02"
 * refuses it. It must be on disk before the coordinator is launched. The last result is returned
 * without an assertion, so that callers can expect a refusal.
 */
async function handOver(manager: UpdateManager, answer: string) {
  writeFileSync(join(userDataPath, "answer"), answer);
  expect(await manager.authorizeInstallation()).toBe("enabled");
  expect((await manager.prepareInstallation()).ok).toBe(true);
  return manager.prepareToInstall();
}

/** Writes the result of a completed operation, as the coordinator does. */
function writeResult(result: Partial<OperationResult> & object): void {
  const folder = operationFolder();
  const { operationId, requestDigest } = JSON.parse(readFileSync(join(folder, "state.json"), "utf8"));
  // The id and digest are copied from the stored operation so that the result belongs to it.
  // Fields of `result` are spread last and win over these.
  const common = { schemaVersion: 1, operationId, requestDigest, completedAt: Date.now() };
  writeFileSync(join(folder, "result.json"), JSON.stringify({ ...common, ...result }));
}

/**
 * Takes the first folder it finds, so it suits tests with a single operation that has already been
 * handed over.
 */
function operationFolder(): string {
  const operations = join(userDataPath, "updater/operations");
  return join(operations, readdirSync(operations)[0]!);
}

test("an update is found, survives a restart, and is replaced by a newer one", async () => {
  const manager = await start();
  expect(await check(manager)).toBe("1.1.0");
  expect(manager).toMatchObject({ readyVersion: "1.1.0", canStartInstallation: true });
  expect(versionsAskedFor().sort()).toEqual(["1.0.0", "1.1.0"]);

  // Emptied in place, because the feed keeps adding to this same array. Later assertions then see
  // only what the restarted copy requests.
  feed.requests.length = 0;
  const restarted = await start();
  expect([restarted.readyVersion, feed.requests]).toEqual(["1.1.0", []]);
  expect(await check(restarted)).toBe("1.1.0");
  await feed.publish("1.2.0", Buffer.from("installer of 1.2.0"));
  expect(await check(restarted)).toBe("1.2.0");
  // This covers all requests since the array was emptied. The repeated check for 1.1.0 therefore
  // downloaded no package, and the package of 1.0.0 wasn't fetched again for 1.2.0.
  expect(versionsAskedFor()).toEqual(["1.2.0"]);

  // An update that can't be downloaded doesn't affect the one that is ready.
  feed.faults.set("/channels/", 404);
  expect(await restarted.checkForUpdates("automatic")).toMatchObject({
    error: { code: "CHANNEL_METADATA_UNAVAILABLE" },
  });
  // While an update is ready, `#runCheck` treats each failure as expected, so `#attempt` returns
  // the error without moving the state to "ERROR".
  expect(restarted.status).toEqual({ kind: "ready", version: "1.2.0" });
  // An update can't be installed while a newer one is being looked for.
  feed.faults.set("/channels/", "silence");
  const checking = restarted.checkForUpdates("automatic");
  // No waiting is needed, as `checkForUpdates` registers the check before it first gives up
  // control.
  expect(restarted.canStartInstallation).toBe(false);
  expect(await restarted.prepareInstallation()).toMatchObject({ error: { code: "CHECK_IN_PROGRESS" } });
  await restarted.cancelUpdateCheck("test");
  // `cancelUpdateCheck` waits for the run itself, but the check is only cleared in the `finally`
  // behind it. Awaiting the check's own promise ensures that `prepareInstallation` is no longer
  // refused.
  await checking;
  expect(await restarted.prepareInstallation()).toEqual(ok());
});

test("a check can be cancelled, and repeated after a failure", async () => {
  const log = vi.spyOn(logger, "info").mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  feed.faults.set("1.1.0_amd64.deb", "silence");
  const manager = await start();
  const checking = manager.checkForUpdates("automatic");
  expect(await manager.checkForUpdates("manual")).toMatchObject({ error: { code: "CHECK_IN_PROGRESS" } });
  // Waits until the package has been requested, so that the cancellation interrupts a download and
  // not an earlier step.
  await vi.waitUntil(() => versionsAskedFor().includes("1.1.0"));
  await manager.cancelUpdateCheck("quit");
  // A cancelled check counts as a success. Its payload is the update that was ready before, here
  // none.
  expect([await checking, manager.status]).toEqual([ok(null), { kind: "idle" }]);

  feed.faults.set("1.1.0_amd64.deb", 404);
  expect(await manager.checkForUpdates("automatic")).toMatchObject({ error: { code: "TARGET_DOWNLOAD_FAILED" } });
  expect(manager.status).toMatchObject({ kind: "error", canDismiss: true });
  feed.faults.clear();
  // Without this, the state would stay "ERROR", `canCheck` would be `false`, and the next check
  // would end with "CHECK_IN_PROGRESS".
  expect(manager.clearError()).toBe(true);
  expect(await check(manager)).toBe("1.1.0");
  const events = log.mock.calls.map(([, , options]) => options!.additional as Record<string, unknown>);
  const exits = events.filter(({ updaterEvent }) => updaterEvent === "funnel.exit");
  // There are three completed checks but two exits, because a check that finds an update doesn't
  // leave the funnel. The rejected manual check isn't logged as an exit either.
  expect(exits.map(({ reason }) => reason)).toEqual(["checkCancelled", "failed"]);
});

test("an update stays ready but isn't mandatory after the coordinator has refused it", async () => {
  const manager = await start();
  await check(manager);
  // This code is one of `HARMLESS_FAILURES`, so the state stays "READY" and the same manager can
  // try again below. The failed attempt is remembered separately, which makes
  // `hasFailedInstallation` true.
  expect(await handOver(manager, "02")).toMatchObject({ error: { code: "COORDINATOR_LAUNCH_FAILED" } });
  expect(manager).toMatchObject({ readyVersion: "1.1.0", canStartInstallation: true, hasFailedInstallation: true });
  expect(manager.takeNotice()).toEqual({ kind: "failed" });
  expect(await handOver(manager, "01")).toEqual(ok(undefined));
});

const failure = { code: "HEALTH_CHECK_FAILED", phase: "HEALTH_CHECK", diskSpace: null } as const;
/**
 * Hides Node's global `process` in this module, so the environment is read through the imported
 * `env`.
 */
const process = { pid: 7, startIdentity: "start" };
// Each row holds the title, the version that starts next, the coordinator's result and what that
// start must find. After a rollback, an automatic check offers nothing although 1.1.0 is still in
// the channel, whereas a cancellation by the user keeps 1.1.0 ready.
test.each<[string, string, Partial<OperationResult> & object, object]>([
  [
    "was committed",
    "1.1.0",
    { status: "COMMITTED", installedVersion: "1.1.0", targetProcess: process },
    { notice: { kind: "installed", version: "1.1.0" }, ready: undefined, offered: null },
  ],
  [
    "was rolled back",
    "1.0.0",
    { status: "ROLLED_BACK", restoredVersion: "1.0.0", rollbackProcess: process, failure },
    { notice: { kind: "failed" }, ready: undefined, offered: null },
  ],
  [
    "was cancelled by the user",
    "1.0.0",
    { status: "AUTHORIZATION_CANCELLED", phase: "INSTALL" },
    { notice: undefined, ready: "1.1.0", offered: "1.1.0" },
  ],
  [
    "was followed by a manual installation of another version",
    "1.0.5",
    { status: "COMMITTED", installedVersion: "1.1.0", targetProcess: process },
    { notice: undefined, ready: undefined, offered: "1.1.0" },
  ],
  [
    "has left an invalid result",
    "1.0.0",
    { status: "COMMITTED" },
    { notice: { kind: "failed" }, ready: undefined, offered: "1.1.0" },
  ],
])("the next start continues an installation that %s", async (_, version, result, expected) => {
  // Goes to another channel, so that the copies under test are still offered 1.1.0.
  await feed.publish("1.0.5", Buffer.from("installer of 1.0.5"), { channel: "beta" });
  const before = await start();
  await check(before);
  await handOver(before, "01");
  writeResult(result);
  const manager = await start(version);
  // The properties are evaluated in order. `ready` must be read before `check` runs, because the
  // check can make an update ready itself.
  const found = { notice: manager.takeNotice(), ready: manager.readyVersion, offered: await check(manager) };
  expect(found).toEqual(expected);
  expect(manager.isOwned).toBe(false);
  // Another start on the same folder must not tell the user the same result again.
  expect((await start(version)).takeNotice()).toBeUndefined();
});

const release = "releases/public/1.1.0/debian/x64";
const channel = "channels/public/stable/debian/x64/manifest.json";
// Some changes are deliberately slight: the added space leaves the release manifest's JSON content
// the same, and "OF" leaves the package's length the same. Both must still be refused.
test.each<[string, string, (edit: (path: string, change: (text: string) => string) => void) => unknown]>([
  [
    "a modified channel manifest",
    "CHANNEL_MANIFEST_REJECTED",
    (edit) => edit(channel, (text) => text.replace("1.1.0", "1.1.1")),
  ],
  [
    "a channel manifest signed with the key for releases",
    "CHANNEL_MANIFEST_REJECTED",
    (edit) => edit(channel, (text) => feed.keys.release.sign(JSON.parse(text).signed)),
  ],
  [
    "a modified release manifest",
    "RELEASE_MANIFEST_REJECTED",
    (edit) => edit(`${release}/manifest.json`, (text) => `${text} `),
  ],
  [
    "a modified package",
    "TARGET_BYTES_INVALID",
    (edit) => edit(`${release}/${feed.product}_1.1.0_amd64.deb`, (text) => text.replace("of", "OF")),
  ],
  [
    "an older release than the installed one",
    "UPDATE_VERSION_REJECTED",
    () => feed.publish("0.9.0", Buffer.from("old")),
  ],
  [
    "a channel manifest of another server",
    "CHANNEL_METADATA_UNAVAILABLE",
    () => feed.faults.set("/channels/", "https://elsewhere.example.org/manifest.json"),
  ],
])("nothing is installed from %s", async (_, code, tamper) => {
  await tamper((path, change) => {
    const file = join(feed.folder, "feed", path);
    writeFileSync(file, change(readFileSync(file, "utf8")));
  });
  const manager = await start();
  expect(await manager.checkForUpdates("automatic")).toMatchObject({ error: { code } });
  expect(manager.readyVersion).toBeUndefined();
});

test("a changed channel manifest with the same version is refused", async () => {
  const path = join(feed.folder, "feed", channel);
  const stale = readFileSync(path);
  await feed.publish("1.2.0", Buffer.from("installer of 1.2.0"));
  expect(await check(await start())).toBe("1.2.0");
  // This is the unaltered manifest that offered 1.1.0, with its signature. What refuses it is the
  // record of the manifest accepted for 1.2.0, which the new manager reads from disk.
  writeFileSync(path, stale);
  const manager = await start();
  expect(await manager.checkForUpdates("automatic")).toMatchObject({ error: { code: "ANTI_REPLAY_REJECTED" } });
  expect(manager.readyVersion).toBe("1.2.0");
});

test("an interrupted installation is resumed a limited number of times, and not while documents are open", async () => {
  const before = await start();
  await check(before);
  await handOver(before, "01");
  const resumed = join(userDataPath, "resumed");
  expect([(await start("1.0.0", { mayResume: false })).isOwned, existsSync(resumed)]).toEqual([false, false]);
  // The copy stored with the operation replaces the state that is lost here.
  rmSync(join(userDataPath, "updater/state.json"));
  expect((await start()).isOwned).toBe(true);
  // The coordinator is a process of its own and writes this file some time after `start` has
  // returned, hence the polling.
  await expect.poll(() => existsSync(resumed)).toBe(true);
  const manager = await start();
  expect([manager.isOwned, await check(manager)]).toEqual([false, "1.1.0"]);
});

test("a version started for another installation than the current one is refused", async () => {
  const before = await start();
  await check(before);
  await handOver(before, "01");
  const { operationId, requestDigest } = JSON.parse(readFileSync(join(operationFolder(), "state.json"), "utf8"));
  const launch = async (operation: OperationReference) => (await start("1.1.0", { healthLaunch: { operation } })).state;
  // The operation's id is right and only the digest differs, so both have to match. The failure
  // stored here must not spoil the correct launch that follows.
  expect(await launch({ operationId, requestDigest: "0".repeat(64) })).toMatchObject({
    scenario: "ERROR",
    failure: { code: "HEALTH_OPERATION_MISMATCH" },
  });
  expect(await launch({ operationId, requestDigest })).toMatchObject({ scenario: "HEALTH_CHECK" });
});

test("a new version stays installed if only storing its state has failed", async () => {
  const before = await start();
  await check(before);
  await handOver(before, "01");
  const { operationId, requestDigest } = JSON.parse(readFileSync(join(operationFolder(), "state.json"), "utf8"));
  const operation = { operationId, requestDigest };
  const manager = await start("1.1.0", { healthLaunch: { operation } });
  // The spies must come after `start`, because recovery calls `syncState` too and would use up the
  // single failure.
  const spies = [
    vi.spyOn(CoordinatorOperation.prototype, "acknowledgeHealth").mockResolvedValue(ok()),
    vi.spyOn(ArtifactDownloads.prototype, "syncState").mockResolvedValueOnce(err(createUpdateError("CACHE_IO_FAILED"))),
  ];
  onTestFinished(() => spies.forEach((spy) => void spy.mockRestore()));
  const other = { operationId, requestDigest: "0".repeat(64) };
  // The mismatch is found before anything is stored, so the prepared failure is still there for
  // the next call.
  expect(await manager.acknowledgeHealth(other)).toMatchObject({ error: { code: "HEALTH_OPERATION_MISMATCH" } });
  expect(await manager.acknowledgeHealth(operation)).toEqual(ok());
  expect([manager.status, manager.takeNotice()]).toEqual([{ kind: "idle" }, { kind: "installed", version: "1.1.0" }]);
});

test.each([
  ["1.1.0", { kind: "installed", version: "1.1.0" }],
  ["1.0.0", { kind: "failed" }],
])(
  "an installation abandoned by the system's installer is resolved by the running version, %s",
  async (version, notice) => {
    const before = await start();
    await check(before);
    await handOver(before, "01");
    const inspect = vi.spyOn(CoordinatorOperation.prototype, "inspectCoordinator");
    onTestFinished(() => inspect.mockRestore());
    inspect.mockResolvedValue(ok({ status: "NATIVE_OWNER_ABSENT" }));
    const manager = await start(version);
    expect(manager).toMatchObject({ isOwned: false, canCheck: false, isNativeOwnerAbsent: true });
    // Applies to one call only. The call after it gets the lasting answer from above again, which
    // is why the results are "owned" and then "resolved".
    inspect.mockResolvedValueOnce(ok({ status: "EXTERNALLY_OWNED" }));
    expect(await manager.resolveNativeOwnerAbsence()).toEqual(ok("owned"));
    expect(await manager.resolveNativeOwnerAbsence()).toEqual(ok("resolved"));
    expect([manager.takeNotice(), manager.canCheck]).toEqual([notice, true]);
    expect(await manager.resolveNativeOwnerAbsence()).toMatchObject({
      error: { context: { reason: "nativeOwnerAbsentStateUnavailable" } },
    });
    // The coordinator is still reported as absent here, so the idle state shows that the
    // resolution was stored.
    expect((await start(version)).status).toEqual({ kind: "idle" });
  },
);

test("a copy that needs repair reports that until it is reinstalled", async () => {
  const before = await start();
  await check(before);
  await handOver(before, "01");
  const { rollback } = JSON.parse(readFileSync(join(operationFolder(), "request.json"), "utf8"));
  writeResult({ status: "REPAIR_REQUIRED", failure, recoveryArtifact: rollback });
  const manager = await start();
  expect(manager).toMatchObject({ diagnostic: { kind: "repairRequired" }, isOwned: false, canCheck: false });
  expect(manager.takeNotice()).toEqual({ kind: "failed" });
  const again = await start();
  expect([again.diagnostic?.kind, again.takeNotice()]).toEqual(["repairRequired", undefined]);

  const programs = join(userDataPath, "programs");
  mkdirSync(programs);
  // Placed first in `PATH`, this script answers in place of the system's package query and reports
  // 1.0.0 as properly installed. That is what ends the need for repair.
  writeFileSync(join(programs, "dpkg-query"), "#!/bin/sh\necho installed ok 1.0.0\n", { mode: 0o755 });
  vi.stubEnv("PATH", `${programs}:${env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const repaired = await start();
  expect([repaired.diagnostic, await check(repaired)]).toEqual([undefined, "1.1.0"]);
});

test("developers see the state of the updates, and why the last operation failed", async () => {
  expect(describeUpdater(undefined, undefined)).toMatchObject({ status: "idle", availableVersion: null, error: null });
  const manager = await start();
  await check(manager);
  const { status, availableVersion, versions } = describeUpdater(manager, undefined);
  expect([status, availableVersion, Object.values(versions).sort()]).toEqual(["ready", "1.1.0", ["1.0.0", "1.1.0"]]);
  const artifacts = readdirSync(join(userDataPath, "updater/cache/artifacts"));
  // The keys of `versions` are the names of the entries in the artifact cache.
  expect(Object.keys(versions).sort()).toEqual(artifacts.sort());

  const failure = createUpdateError("CACHE_IO_FAILED", { volume: "cache" }, new Error("no room"));
  // A plain object with two fields serves as the cycle. The expected phase isn't passed to
  // `createUpdateError` above, but follows from the code.
  expect(describeUpdater(manager, { failure, hasGivenUp: true } as UpdateCycle)).toMatchObject({
    error: { code: "CACHE_IO_FAILED", phase: "DOWNLOAD", causes: ["no room"], context: { volume: "cache" } },
    stopped: true,
  });
});
