/*
 * Starts the developer tools twice on the same stored settings, to see how the chosen account
 * environment changes the bound configuration. The first build has no accounts for that
 * environment and the second has them.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { defaultDevtoolsSettings } from "@zorvy/desktop-ipc/devtools";
import { logger, service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { bindDesktopConfig, type DesktopConfig, desktopConfig } from "../config/desktopConfig.ts";
import { testAuthConfig } from "../config/testing/testAuthConfig.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { noUpdater } from "../UpdateManager/Updater.ts";
import type { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import type { WindowManager } from "../WindowManager/WindowManager.ts";
import { DeveloperTools } from "./DeveloperTools.ts";

// The factory is hoisted above `folder`, so it may only read it inside `path`, which is called
// later.
vi.mock("@zorvy/desktop-shell", () => ({ app: { path: () => folder } }));

const folder = mkdtempSync(join(tmpdir(), "tools-"));
afterEach(() => rmSync(folder, { recursive: true }));

it("uses the account environment that a developer has chosen from the next start, if the build has it", async () => {
  const warn = vi.fn();
  service.mock(logger, { info: vi.fn(), warn });
  // The choice must be on disk before `start`, which loads the settings and applies the
  // environment once.
  writeFileSync(
    join(folder, "devtools-settings.json"),
    JSON.stringify({ ...defaultDevtoolsSettings(), authEnvironment: "testing" }),
  );
  const deployment = { kind: "saas", auth: testAuthConfig, pepper: "" } as const;
  bindDesktopConfig({ deployment } as DesktopConfig);
  // A new `SettingsManager` on the same folder stands for a new run of the application.
  const start = (tools: DeveloperTools) =>
    tools.start(new SettingsManager(folder), {} as WindowManager, {} as DocumentOpener, noUpdater);

  await start(
    new DeveloperTools(() => {
      throw new Error("There are no such accounts");
    }),
  );
  // A failed choice leaves the earlier deployment bound and costs one warning, but doesn't stop
  // the start.
  expect(desktopConfig().deployment).toEqual(deployment);
  expect(warn).toHaveBeenCalledOnce();
  await start(new DeveloperTools((environment) => ({ ...deployment, auth: { ...testAuthConfig, environment } })));
  expect(desktopConfig().deployment).toMatchObject({ auth: { environment: "testing" } });
});
