/*
 * Starts the application with pages that lack the files of the developer tools, while stored
 * settings ask for these tools. Neither the start window nor a new document or workbook may then
 * contain a trace of them, request their files or report an error, and the stored flag must have
 * no effect.
 */
import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { featureFlagsSettings } from "@zorvy/desktop/testing";
import { app } from "@zorvy/desktop-shell";
import { findWindowProblem, temporaryFolder } from "@zorvy/desktop-shell/testing";
import { err } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { buildApplication, DrivenApplication } from "./testing/index.ts";

test.skipIf(findWindowProblem())(
  "users never see the developer tools, whatever is stored, and don't need their files",
  async () => {
    const pages = join(temporaryFolder(), "renderer");
    // Refusing a folder also leaves out all that is in it.
    const filter = (path: string) => basename(path) !== "devtools";
    cpSync(join(await buildApplication(), "renderer"), pages, { recursive: true, filter });
    // If the file were read, it would be written again in the current version.
    const stored = JSON.stringify({ version: 3, enabled: true, featureFlags: ["ZRV-19877.hotkeysHelp"] });
    // The original is kept before the spy replaces it, because the application still needs the
    // real lock. The settings are written just before that, into the folder that is the user's
    // data folder at this moment.
    const acquireInstanceLock = app.acquireInstanceLock.bind(app);
    vi.spyOn(app, "acquireInstanceLock").mockImplementation((options) => {
      const path = join(app.path("userData"), "devtools-settings.json");
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, stored);
      return acquireInstanceLock(options);
    });

    const application = await DrivenApplication.start({}, pages);
    for (const window of [application.startWindow, await application.create("DOC"), await application.create("XLS")]) {
      expect(
        await window.evaluate(`[
        "devtools" in rendererStateBootstrap,
        "devtools" in globalThis,
        performance.getEntriesByType("resource").filter(({ name }) => name.includes("/devtools/")).length,
        document.querySelectorAll(".zrv-devtools, [data-testid=toggleDevtools]").length,
      ]`),
      ).toEqual([false, false, 0, 0]);
    }
    expect(application.errors).toEqual([]);
    expect(readFileSync(join(app.path("userData"), "devtools-settings.json"), "utf8")).toBe(stored);
    expect(featureFlagsSettings.flags).toEqual([]);
    // A flag can't be switched on later either: the change is refused, not ignored.
    expect(await featureFlagsSettings.change("ZRV-19877.hotkeysHelp", true)).toEqual(err("unavailable"));
  },
);
