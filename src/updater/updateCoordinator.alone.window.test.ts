/*
 * Runs whole updates in a sandbox and checks which version is installed, what the coordinator
 * reports and which starts the application has logged. One sandbox serves all tests, and the
 * Debian packages are published once before them. Each test prepares an update from 1.0.0, may
 * disturb it at a chosen point, and then runs it. Files and processes that a test leaves in the
 * sandbox can affect the tests after it, so those that refuse authorization or hold the dpkg lock
 * undo this at their end.
 */
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { getWaitLimit } from "@zorvy/utils/testing";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type KillPlan, planKill, wasKilled } from "./testing/KillPlan.ts";
import { findSandboxObstacle, Sandbox } from "./testing/Sandbox.ts";
import { TestPublisher, type VersionBehaviour } from "./testing/TestPublisher.ts";
import { TestUpdate } from "./testing/TestUpdate.ts";

/**
 * Evaluated while the file loads, because `skipIf` needs the answer when the tests are declared.
 */
const obstacle = findSandboxObstacle();
if (obstacle) console.warn(`No packages are installed for tests: ${obstacle}`);
const installs = test.skipIf(obstacle);

/** Each behaviour has its own version. */
const VERSIONS: Record<VersionBehaviour, string> = { works: "1.1.0", crashes: "1.1.1", hangs: "1.1.2", lies: "1.1.3" };
const publisher = new TestPublisher();
let sandbox: Sandbox;
beforeAll(async () => {
  if (obstacle) return;
  sandbox = await Sandbox.start();
  await sandbox.forgetPackages();
  await publisher.publish("1.0.0");
  for (const [behaviour, version] of Object.entries(VERSIONS))
    await publisher.publish(version, behaviour as VersionBehaviour);
});
afterAll(() => sandbox?.stop());

const prepare = (behaviour: VersionBehaviour = "works") => {
  // A version that hangs is ended after this time, which must be long enough for it to start.
  const limit = behaviour === "hangs" ? Math.round(getWaitLimit() / 20) : undefined;
  // For other behaviours the limit is undefined, so the default of 90 seconds in
  // `TestUpdate.prepare` applies. With a wait limit of 60,000 ms, for example, a version that
  // hangs gets 3000 ms.
  return TestUpdate.prepare(sandbox, publisher, "1.0.0", VERSIONS[behaviour], limit);
};

installs("a version stays installed after it reports that it works", async () => {
  const update = await prepare();
  expect(await update.run()).toBe("COMMITTED");
  expect([await update.readInstalled(), ...update.starts]).toEqual(["installed 1.1.0", "1.1.0 stays"]);
});

installs.each<VersionBehaviour>(["crashes", "hangs", "lies"])(
  "the old version is restored if the new one %s",
  async (behaviour) => {
    const update = await prepare(behaviour);
    expect(await update.run()).toBe("ROLLED_BACK");
    expect(await update.readInstalled()).toBe("installed 1.0.0");
    // The old version logs its start by itself, perhaps after the coordinator has ended, so this
    // is polled.
    await expect.poll(() => update.starts).toEqual([`${VERSIONS[behaviour]} ${behaviour}`, "1.0.0 opens"]);
    // The version that hangs has left a process.
    expect(await sandbox.runAsAdministrator("ps", "ax")).not.toContain("sleep 1000");
  },
);

installs("without the password, or while another installer is running, the old version is started again", async () => {
  // The order counts: from the second script on, each first removes the obstacle of the one
  // before, because they share the sandbox.
  const refusals = {
    "touch /etc/refuse": ["RETRY_READY", "AUTHORIZATION_REQUIRED"],
    "rm /etc/refuse; printf '#!/bin/sh\\nexit 126' > /usr/local/bin/pkexec; chmod +x /usr/local/bin/pkexec": [
      "AUTHORIZATION_CANCELLED",
      undefined,
    ],
    [`rm /usr/local/bin/pkexec; ${LOCK_DPKG} & sleep 0.5`]: ["RETRY_READY", "INSTALLER_START_FAILED"],
  };
  for (const [script, [status, code]] of Object.entries(refusals)) {
    const update = await prepare();
    // This comes after `prepare`, which has to install 1.0.0 unhindered. The redirection keeps the
    // background process with the lock from holding this command's output open.
    await sandbox.runAsAdministrator("sh", "-c", `(${script}) > /dev/null 2>&1`);
    await update.run();
    const result = await update.readResult();
    expect([result?.status, result && "failure" in result ? result.failure.code : undefined]).toEqual([status, code]);
    expect(await update.readInstalled()).toBe("installed 1.0.0");
    await expect.poll(() => update.starts).toEqual(["1.0.0 opens"]);
  }
  // Ends the process that holds the dpkg lock, so that later tests can install packages.
  await sandbox.runAsAdministrator("pkill", "perl");
});

/** Takes the lock that dpkg needs, like another installer. */
const LOCK_DPKG = `perl -MFcntl -e 'open(F, ">/var/lib/dpkg/lock-frontend"); $lock = pack("s s x4 q q l x4", F_WRLCK, 0, 0, 0, 0); fcntl(F, F_SETLK, $lock) or die; sleep 1000'`;

installs("if the old version can't be restored, the application reports that it needs repair", async () => {
  const update = await prepare();
  await planKill(sandbox, "1.1.0 preinst: all");
  await update.run();
  // Refusing only now lets the update begin with authorization; a refusal before `run` would end
  // it with "AUTHORIZATION_REQUIRED" and nothing installed. From here on, it blocks the recovery
  // that `openDocument` sets off.
  await sandbox.runAsAdministrator("touch", "/etc/refuse");
  expect(await update.openDocument()).toBe("1.0.0");
  const release = { status: "REPAIR_REQUIRED", recoveryArtifact: { version: "1.0.0" } };
  expect(await update.readResult()).toMatchObject(release);
  await sandbox.runAsAdministrator("rm", "/etc/refuse");
});

installs("if the journal can't be written, nothing is installed and the old version is started again", async () => {
  const update = await prepare();
  const { coordinator } = await update.handOver();
  const ended = once(coordinator, "exit");
  // The coordinator opens its journal before it reports that it is ready. Write access is
  // therefore lost after that, but before the application quits and the coordinator can go on.
  await sandbox.run(
    "chmod",
    "-R",
    "a-w",
    join(update.userDataPath, "updater/operations", update.operation.operationId),
  );
  await update.quitApplication();
  await ended;
  await expect.poll(() => update.starts).toEqual(["1.0.0 opens"]);
  expect(await update.readInstalled()).toBe("installed 1.0.0");
});

installs("systems with rpm are updated, too", async () => {
  writeFileSync(sandbox.pathOf("/usr/bin/rpm"), STAND_IN_RPM, { mode: 0o755 });
  const rpmPublisher = new TestPublisher("rpm", publisher);
  await rpmPublisher.publish("1.0.0");
  for (const [behaviour, version, status] of [
    ["works", "1.1.0", "COMMITTED"],
    ["crashes", "1.1.1", "ROLLED_BACK"],
  ] as const) {
    await rpmPublisher.publish(version, behaviour);
    const update = await TestUpdate.prepare(sandbox, rpmPublisher, "1.0.0", version);
    // The status is checked without `readInstalled`, which asks dpkg: the replacement for rpm
    // extracts packages and doesn't register them there.
    expect(await update.run()).toBe(status);
  }
});

/** Replaces rpm, but uses Debian packages. */
const STAND_IN_RPM = `#!/bin/sh
for path; do :; done
case "$*" in
  "--query --package "*) dpkg-deb --show --showformat='\${Package} \${Version} 1000' "$path" ;;
  "--query "*) printf 'installed ok %s\\n' "$(cat /var/lib/installed-version)" ;;
  "--upgrade "*) dpkg-deb --extract "$path" / && dpkg-deb --field "$path" Version > /var/lib/installed-version ;;
esac
`;

installs.each<[string, "releaseManifest" | "installer", (path: string) => Buffer | string, string]>([
  [
    "a replaced package",
    "installer",
    () => readFileSync(publisher.installerOf("1.1.1")),
    "ARTIFACT_VERIFICATION_FAILED",
  ],
  [
    "a changed manifest",
    "releaseManifest",
    (path) => readFileSync(path, "utf8").replace('"deb"', '"rpm"'),
    "MANIFEST_VERIFICATION_FAILED",
  ],
  [
    "a manifest that the channel's key has signed",
    "releaseManifest",
    (path) => publisher.keys.channel.sign(JSON.parse(readFileSync(path, "utf8")).signed),
    "MANIFEST_VERIFICATION_FAILED",
  ],
])("nothing is installed from %s", async (_, file, forge, code) => {
  const update = await prepare();
  const path = await update.pathOf("target", file);
  const forged = forge(path);
  // The forged manifest must have the same length, because the application has already told the helper the original
  // length.
  writeFileSync(path, typeof forged === "string" ? forged.padEnd(readFileSync(path).length) : forged);
  expect(await update.run()).toBe("TERMINAL_FAILURE");
  expect(await update.readResult()).toMatchObject({ failure: { code } });
  expect(await update.readInstalled()).toBe("installed 1.0.0");
  // Just the lock remains: no copy of the package or manifest is left in this folder.
  expect(await sandbox.runAsAdministrator("ls", "/var/lib/lumoko-scrivo/update")).toBe("lock\n");
});

installs("the helper refuses to install an older version", async () => {
  const update = await prepare();
  // This leaves verified packages, but they may only be used for their own operation.
  await planKill(sandbox, "1.1.0 postinst: all");
  await update.run();
  const release = (version: string) => ({ version, manifestBytes: 1 });
  const askFor = (target: string, rollback: string) => ({
    command: "prepare",
    operationId: "any",
    releases: { target: release(target), rollback: release(rollback) },
  });
  // Each request goes to a new helper process. So "install" has no "prepare" before it, and the
  // last request names neither of the two releases.
  const requests: [unknown, string][] = [
    [askFor("0.9.0", "1.0.0"), "INSTALLED_VERSION_MISMATCH"],
    [askFor("1.1.0", "0.9.0"), "INSTALLED_VERSION_MISMATCH"],
    [{ command: "install", release: "rollback" }, "INVALID_STATE"],
    [{ command: "install", release: "../../../tmp/any" }, "HELPER_FAILURE"],
  ];
  for (const [request, code] of requests) {
    // The final `true` hides the helper's exit code, so that its answers can be read even when it
    // fails.
    const command = `echo '${JSON.stringify(request)}' | pkexec /opt/lumoko-scrivo/install-update 2> /dev/null; true`;
    const answers = (await sandbox.run("sh", "-c", command)).trim().split("\n");
    expect(answers.map((line) => JSON.parse(line))).toEqual([
      { isDone: true },
      { isDone: false, code, diskSpace: null },
    ]);
  }
});

// The last value is the version expected in the end. Plans that kill during a script of 1.0.0 use
// a version that crashes, since that script runs again only when 1.0.0 is restored.
installs.each<[KillPlan, VersionBehaviour, string]>([
  ["update-coordinator at 8", "works", "1.0.0"],
  ["update-coordinator at 30", "works", "1.1.0"],
  ["1.1.0 preinst: helper and coordinator", "works", "1.1.0"],
  ["1.1.0 postinst: all", "works", "1.0.0"],
  ["1.0.0 preinst: dpkg", "crashes", "1.0.0"],
  ["1.0.0 postinst: all", "crashes", "1.0.0"],
])("after a kill of %s, documents can be opened again", async (plan, behaviour, version) => {
  const update = await prepare(behaviour);
  // Planned after `prepare`, because installing 1.0.0 there runs its scripts and could set off the
  // kill too early.
  await planKill(sandbox, plan);
  await update.run();
  // Without this check, the test could pass although the plan never took effect.
  expect(await wasKilled(sandbox)).toBe(true);
  expect(await update.openDocument()).toBe(version);
  expect(await update.readInstalled()).toBe(`installed ${version}`);
});
