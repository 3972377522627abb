/*
 * Runs AuthRuntime against real files in a temporary folder, with fetch replaced by a promise that
 * never settles. Each call of start acts as one launch of the application: what an earlier call or
 * the test itself left in the folder is what the next runtime finds.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { logger } from "@zorvy/signals";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { bindDesktopConfig, type DesktopConfig } from "../config/desktopConfig.ts";
import { testAuthConfig as auth } from "../config/testing/testAuthConfig.ts";
import { SecureStorage } from "../SecureStorage/SecureStorage.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { usageStatistics } from "../usageStatistics/UsageStatistics.ts";
import { AuthRuntime } from "./AuthRuntime.ts";
import { SecureCredentials } from "./SecureCredentials.ts";

let folder: string;
// Each test gets its own folder, so no session or device id passes from one test to another.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "account-"));
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  // The account service never responds.
  vi.spyOn(globalThis, "fetch").mockReturnValue(new Promise(() => {}));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

/**
 * Polls because initialize returns while the restore is still running. The flush comes last so
 * that tests can read the settings file from disk.
 */
async function start(deployment: DesktopConfig["deployment"] = { kind: "saas", auth, pepper: "pepper" }) {
  bindDesktopConfig({ identity: { productName: "Product" }, deployment } as DesktopConfig);
  const runtime = new AuthRuntime();
  const settings = new SettingsManager(folder);
  await runtime.initialize(settings);
  await expect.poll(() => runtime.session.auth.kind).not.toBe("restoring");
  await settings.flush();
  return runtime;
}

// The revision starts at 0; "restoring" makes it 1 and "anonymous" makes it 2. The session is then
// committed with the same pepper as the default deployment, for the second start to find.
test("a stored account is available before the service responds, and skips the introduction", async () => {
  expect((await start()).session).toEqual({ auth: { kind: "anonymous" }, revision: 2 });
  const profile = { id: "7", name: "Анна", email: "anna@mail.invalid" };
  const session = { accessToken: "token", expiresAt: null, verifiedAt: 1, profile };
  await new SecureCredentials(auth, new SecureStorage(folder, "pepper")).commit(session);
  expect((await start()).session.auth).toMatchObject({ kind: "authenticated", profile, verification: "offline" });
  expect(usageStatistics.accountId).toBe("7");
  expect(JSON.parse(readFileSync(join(folder, "auth-settings.json"), "utf8")).introDismissed).toBe(true);
});

// With "off", initialize returns before it touches the settings, so no file appears and the
// initial state stays. A lone brace is invalid JSON, so the device id can't be loaded and no
// manager is created.
test("damaged settings leave the application without an account, as do editions without accounts", async () => {
  const path = join(folder, "auth-settings.json");
  expect((await start({ kind: "off" })).session.auth).toEqual({ kind: "unavailable", reason: "disabled" });
  expect(existsSync(path)).toBe(false);
  writeFileSync(path, "{");
  const { session, manager } = await start();
  expect([session.auth, manager]).toEqual([{ kind: "unavailable", reason: "initialization-failed" }, undefined]);
});
