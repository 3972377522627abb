/*
 * Runs `SettingsManager` and its stores against real files in a temporary folder that is new for
 * each test. `store` and `stored` go around the manager to prepare and inspect the JSON on disk.
 * Values are cached per manager, so a second `SettingsManager` on the same folder plays the part
 * of a restart and shows what was really saved. Failures come from a mocked `readJson`, from
 * `stopWrites` or from damaged text.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { FileOperationError, FileSystem } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok, unwrap } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SettingsManager } from "./SettingsManager.ts";

let folder: string;
let settings: SettingsManager;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "settings-"));
  settings = new SettingsManager(folder);
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  vi.spyOn(logger, "error").mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const store = (name: string, value: unknown) => {
  // The parent folder is created as well, so nested names such as "resources/id/settings.json"
  // work.
  mkdirSync(join(folder, name, ".."), { recursive: true });
  writeFileSync(join(folder, name), JSON.stringify(value));
};
const stored = (name: string) => JSON.parse(readFileSync(join(folder, name), "utf8"));

test("settings paths can't leave the settings folder", () => {
  for (const names of [[], [""], ["."], [".."], ["a", "b/c"], ["a\\b"]]) {
    expect(() => settings.document(...names)).toThrow("Settings path contains an unsafe segment");
  }
  // A name is refused if it is empty, consists of one or two dots, or contains a slash or
  // backslash. "..b" merely starts with dots and stays inside the folder.
  expect(settings.document("a", "..b").path).toBe(join(folder, "a", "..b"));
});

test("valid user settings survive invalid ones", async () => {
  store("settings.json", { lastFrame: { width: "800", height: 600, maximized: 1 }, other: true });
  const lastFrame = { width: 800, height: 600, maximized: true };
  expect(await settings.user.get()).toEqual({ lastFrame });
  const autoFmt = { isEnabled: false, disabledRules: [] };
  await settings.user.write({ autoFmt });
  // The write saves the whole converted value, so "800" and 1 are now stored as 800 and true, and
  // the unknown `other` is gone.
  expect(stored("settings.json")).toEqual({ lastFrame, autoFmt });
});

test("settings that are temporarily unreadable aren't replaced", async () => {
  store("settings.json", { lastFrame: { width: 800, height: 600, maximized: true } });
  // A locked file doesn't count as damaged, so the error is returned and nothing is cached. That
  // is why the real settings appear as soon as the mock is removed.
  const passing = vi.spyOn(FileSystem, "readJson").mockResolvedValue(err(new FileOperationError("FILE_IS_LOCKED")));
  expect(await settings.user.get()).toEqual({});
  expect(await settings.user.write({ autoFmt: { isEnabled: true, disabledRules: [] } })).toMatchObject({ ok: false });
  expect(await settings.files.markResourceOpened("id")).toMatchObject({ ok: false });
  passing.mockRestore();
  expect(await settings.user.get()).toMatchObject({ lastFrame: { width: 800 } });
});

// The texts fail in different ways: an object followed by a second one, valid JSON that isn't an
// object, and a truncated file. In the first case the change only sets `lastFrame` to `undefined`,
// but it still produces a new object and therefore a write.
test.each([
  [
    "settings.json",
    '{ "language": "en" } {}',
    (changed: SettingsManager) => changed.user.write({ lastFrame: undefined }),
  ],
  ["settings.json", '["en"]', (changed: SettingsManager) => changed.user.write({ language: "tr" })],
  [
    "resources/knownFiles.json",
    "{",
    (changed: SettingsManager) => changed.files.rememberFile("/a", { id: "1", lastOpen: 1 }),
  ],
])("a mistake in %s doesn't lose what the user wrote there: %s", async (name, text, change) => {
  store(name, {});
  writeFileSync(join(folder, name), text);
  // The damaged file itself stays until it is overwritten.
  for (const _ of ["first start", "second start"]) await new SettingsManager(folder).user.get();
  const changed = new SettingsManager(folder);
  expect(await change(changed)).toMatchObject({ ok: true });
  expect(stored(name)).not.toEqual({});
  // This text can't be parsed as JSON, so the language must have been picked out of the raw text.
  if (text.includes('"language"')) expect(stored(name)).toMatchObject({ language: "en" });
  expect(changed.damagedCopies.map((path) => readFileSync(path, "utf8"))).toEqual([text]);
  // The file itself and one copy. A copy is named after the modification time of the damaged file,
  // so repeated starts reuse the same name.
  expect(readdirSync(dirname(join(folder, name)))).toHaveLength(2);
});

test("known files are remembered, renamed and forgotten by their absolute paths", async () => {
  store("resources/knownFiles.json", {
    version: 1,
    files: { "/good": { id: "1", lastOpen: 1 }, "/bad": { id: 5, lastOpen: 1 } },
  });
  expect(settings.files.getKnownFile("/good")).toBeUndefined();
  expect(await settings.files.loadKnownFiles()).toMatchObject({ payload: { "/good": { id: "1" } } });
  const write = vi.spyOn(FileSystem, "writeJson");
  // The calls are queued in this order without waiting for each other. The first one writes under
  // "/a", the normalized path; the second changes nothing; the rename writes; forgetting an
  // unknown path doesn't. That makes two writes.
  await Promise.all([
    settings.files.rememberFile("/docs/../a", { id: "2", lastOpen: 2 }),
    settings.files.rememberFile("/a", { id: "2", lastOpen: 2 }),
    settings.files.renameKnownFile("/a", "/good"),
    settings.files.forgetFile("/unknown"),
  ]);
  expect(write).toHaveBeenCalledTimes(2);
  // The rename replaces the older entry of "/good", and "/bad" is dropped because its id is a
  // number.
  expect(stored("resources/knownFiles.json")).toEqual({ version: 1, files: { "/good": { id: "2", lastOpen: 2 } } });
  expect(settings.files.getKnownFile("/good")).toEqual({ id: "2", lastOpen: 2 });
});

test("each document has its own settings", async () => {
  const { files } = settings;
  expect(await files.getResourceSettings("id")).toEqual({ hideReadOnlyModal: "false" });
  await files.markResourceOpened("id");
  // Marking a document that has no settings file yet leaves the disk untouched.
  expect(readdirSync(folder)).toEqual([]);
  store("resources/id/settings.json", { version: 1, lastOpened: 1, clientSettings: { hideReadOnlyModal: true } });
  expect(await files.getResourceSettings("id")).toEqual({ hideReadOnlyModal: "true" });
  await files.markResourceOpened("id");
  expect(stored("resources/id/settings.json").lastOpened).toBeGreaterThan(1);
  const spellchecking = { isAutoCheckingEnabled: true };
  expect(await files.writeResourceSettings("id", { spellchecking })).toMatchObject({ payload: { spellchecking } });
  expect(stored("resources/id/settings.json").clientSettings).toEqual({ hideReadOnlyModal: "true", spellchecking });
  expect(existsSync(join(folder, "resources", "knownFiles.json"))).toBe(false);
});

test("an installation has one id, even if it can't be stored", async () => {
  store("metrics-settings.json", { version: 2 });
  // Both calls start before the file has been read, and its version 2 doesn't fit the schema, so a
  // new id has to be made exactly once.
  const [id, again] = await Promise.all([
    settings.metrics.getOrCreateClientId(),
    settings.metrics.getOrCreateClientId(),
  ]);
  expect([again, await new SettingsManager(folder).metrics.getOrCreateClientId()]).toEqual([id, id]);

  const stopped = new SettingsManager(join(folder, "other"));
  await stopped.stopWrites();
  // Nothing can be stored here, so the ids are equal only because the manager keeps its first
  // answer.
  expect(await stopped.metrics.getOrCreateClientId()).toBe(await stopped.metrics.getOrCreateClientId());
  expect(existsSync(stopped.rootPath)).toBe(false);
});

test("openings without a network are reported once, even if the application ends during the report", async () => {
  const clientId = await settings.metrics.getOrCreateClientId();
  for (const type of ["PGR", "SE", "PGR"] as const) await settings.offlineOpens.increment(type);
  // The counts are now SE 1 and PGR 2. SE would come first, but it is skipped, so the batch takes
  // both PGR openings and sets that count to 0.
  const batch = unwrap(await settings.offlineOpens.prepareBatch(clientId, new Set(["SE"])))!;
  expect(batch).toMatchObject({ appType: "PGR", count: 2 });

  const { offlineOpens } = new SettingsManager(folder);
  const next = async () => unwrap(await offlineOpens.prepareBatch(clientId, new Set()));
  // A foreign id must not remove the pending batch. The next call returns it with its old
  // `batchId`, read from the disk by the new manager.
  await offlineOpens.clearBatch("another");
  expect(await next()).toEqual(batch);
  await offlineOpens.clearBatch(batch.batchId);
  expect(await next()).toMatchObject({ appType: "SE", count: 1 });
});

test("a device keeps its id, and a damaged id file is neither used nor replaced", async () => {
  const deviceId = await settings.auth.getOrCreateDeviceId();
  expect(stored("auth-settings.json")).toEqual({ version: 1, deviceId: unwrap(deviceId), introDismissed: false });
  await settings.auth.dismissIntro();
  const next = new SettingsManager(folder).auth;
  expect([await next.getOrCreateDeviceId(), await next.getIntroDismissed()]).toEqual([deviceId, ok(true)]);

  const stopped = new SettingsManager(folder);
  // Needs no `await`, because the flag that refuses writes is set before `stopWrites` returns.
  void stopped.stopWrites();
  const changed = stopped.auth.dismissIntro(false);
  // The read is requested while the change is still pending and is expected to fail along with it.
  // Afterwards the stored answer, `true`, is available again.
  expect([await stopped.auth.getIntroDismissed(), await changed]).toMatchObject([{ ok: false }, { ok: false }]);
  expect(await stopped.auth.getIntroDismissed()).toEqual(ok(true));

  // Broken JSON, an id of the wrong form and another version. Unlike the statistics id, none of
  // these may be replaced by a new one.
  for (const text of ["{", '{"version":1,"deviceId":"device 1"}', '{"version":2}']) {
    writeFileSync(join(folder, "auth-settings.json"), text);
    const { auth } = new SettingsManager(folder);
    for (const answer of [auth.getOrCreateDeviceId(), auth.getIntroDismissed(), auth.dismissIntro()]) {
      expect(await answer).toMatchObject({ error: { code: "FILE_CORRUPTED" } });
    }
    expect(readFileSync(join(folder, "auth-settings.json"), "utf8")).toBe(text);
  }
});
