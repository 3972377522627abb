/*
 * Runs the maintenance of the application's files against a real temporary folder, while the
 * desktop shell is mocked. The listener for the end of the process is caught instead of
 * registered, so a test can call it to perform the deletion and then look at what is left on disk.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { Window } from "@zorvy/desktop-shell";
import { logger, service } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { noUpdater } from "../UpdateManager/Updater.ts";
import { DesktopMaintenance } from "./DesktopMaintenance.ts";

/**
 * `vi.mock` is moved above the imports, so the values that its factory uses have to be hoisted as
 * well.
 */
const shell = vi.hoisted(() => ({ messageBox: vi.fn(), quit: vi.fn(), path: "" }));
// `path` is a function because `beforeEach` sets another folder for each test. It answers the same
// folder for every name asked.
vi.mock("@zorvy/desktop-shell", () => ({
  app: { path: () => shell.path, quit: shell.quit, version: "1.2.3" },
  dialogs: { messageBox: shell.messageBox },
  system: {},
}));

let root: string;
let settings: SettingsManager;
let maintenance: DesktopMaintenance;
/**
 * Holds the listener that was registered last, so each confirmed reset replaces the one before.
 */
let exit: () => void;
const write = (...names: string[]) => {
  const path = join(root, ...names);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, "text");
  return path;
};
beforeEach(() => {
  service.mock(logger, { info: vi.fn(), warn: vi.fn(), error: vi.fn() });
  root = mkdtempSync(join(tmpdir(), "maintenance-"));
  shell.path = join(root, "user");
  settings = new SettingsManager(shell.path);
  maintenance = new DesktopMaintenance(settings, noUpdater);
  vi.spyOn(process, "on").mockImplementation((event, listener) => {
    if (event === "exit") exit = listener as () => void;
    return process;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(root, { recursive: true });
});

it("resets the application once it has ended, but keeps recovery copies and the targets of links", async () => {
  const copy = write("user", "AutoRecover", "key", "document.docx");
  const document = write("documents", "letter.docx");
  write("user", "browser", "Default", "Cookies");
  write("user", "updater", "state.json");
  // Both links lead to a folder outside the user's data. One lies directly in that folder and the
  // other inside `updater`, so both kinds of reset meet a link.
  symlinkSync(join(root, "documents"), join(shell.path, "logs"));
  symlinkSync(join(root, "documents"), join(shell.path, "updater", "cache"));
  // The link is listed as a single entry, and `letter.docx` behind it is not.
  expect((await maintenance.status()).updater.files.map(({ path }) => path).sort()).toEqual(["cache", "state.json"]);

  // The mock answers with the index of a button: 0 cancels, 1 confirms.
  shell.messageBox.mockResolvedValueOnce(0);
  expect(await maintenance.reset("reset-desktop", {} as Window)).toBe("cancelled");
  // A cancelled reset must leave the settings writable. This also creates the `settings.json`
  // expected below.
  expect((await settings.user.write({ autoFmt: { isEnabled: true, disabledRules: [] } })).ok).toBe(true);

  shell.messageBox.mockResolvedValue(1);
  expect(await maintenance.reset("reset-updater", {} as Window)).toBe("quitting");
  // Quitting is put off by a timer, so it may come after the answer. Nothing is deleted until
  // `exit` runs.
  await vi.waitFor(() => expect(shell.quit).toHaveBeenCalledOnce());
  exit();
  expect(readdirSync(shell.path).sort()).toEqual([
    "AutoRecover",
    "auth-settings.json",
    "browser",
    "logs",
    "settings.json",
  ]);

  expect(await maintenance.reset("reset-desktop", {} as Window)).toBe("quitting");
  // Writes stay stopped after a confirmed reset. Otherwise a late one could bring a settings file
  // back.
  expect((await settings.user.write({ autoFmt: { isEnabled: false, disabledRules: [] } })).ok).toBe(false);
  exit();
  expect(readdirSync(shell.path)).toEqual(["AutoRecover"]);
  expect([copy, document].map(existsSync)).toEqual([true, true]);
});

it("makes the start window show the introduction again", async () => {
  // Gives the reset something to undo.
  await settings.auth.dismissIntro();
  expect(await maintenance.resetIntro()).toEqual(ok("done"));
  expect(await maintenance.status()).toMatchObject({ currentVersion: "1.2.3", introDismissed: false });
});
