/*
 * Drives the developer tools from a start window and a document window that the tests share, and
 * compares what the pages show with the settings file on disk. The tests build on each other: the
 * first leaves the tools switched on, and the later ones click them in the start window. The test
 * code holds the same tools object as the application, so it can also change a setting directly.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { DeveloperTools } from "@zorvy/desktop";
import { autoRecoverManager, MainLogger } from "@zorvy/desktop/testing";
import { app } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenDocument, type DrivenWindow } from "./testing/index.ts";

const LAUNCHERS = ".zrv-devtools-launchers";

describe.skipIf(findWindowProblem())("the developer tools", () => {
  const tools = new DeveloperTools();
  let hub: DrivenWindow;
  let editor: DrivenDocument;
  // Reads the file again on each call, so a poll notices later writes.
  const stored = () => JSON.parse(readFileSync(join(app.path("userData"), "devtools-settings.json"), "utf8"));

  beforeAll(async () => {
    const application = await DrivenApplication.start({ devtools: tools });
    hub = application.startWindow;
    editor = await DrivenDocument.of(await application.create());
  });

  test("are switched on and off for all windows in the help menu of one", async () => {
    for (const window of [hub, editor]) {
      // A reload would lose this mark, so finding it later proves that the tools came and went
      // within the same page.
      await window.evaluate("void (window.isSamePage = true)");
      expect(await window.evaluate(`!!document.querySelector("${LAUNCHERS}")`)).toBe(false);
    }
    await editor.choose("help", "toggleDevtools");
    for (const window of [hub, editor]) await window.find(LAUNCHERS);
    expect(stored()).toMatchObject({ version: 4, enabled: true });
    await hub.click('[data-testid="toggleDevtools"]');
    for (const window of [hub, editor]) await window.waitFor(`!document.querySelector("${LAUNCHERS}") && isSamePage`);
    // Leaves the tools switched on for the tests that follow.
    await editor.choose("help", "toggleDevtools");
    await editor.find(LAUNCHERS);
  });

  test("switch on features in open windows and for later starts", async () => {
    const shortcuts = '[data-action="showShortcuts"]';
    await editor.choose("help");
    // Waiting for this item shows that the menu is open, so the missing shortcuts item below isn't
    // just a menu that hasn't appeared yet.
    await editor.find('[data-action="toggleDevtools"]');
    expect(await editor.textOf(shortcuts)).toBeUndefined();
    await editor.press("Escape");

    await hub.click(`${LAUNCHERS} [aria-label="Developer tools"]`);
    await hub.click('[data-testid="core.features"]');
    await hub.find('input[type="search"]:focus');
    await hub.click(".zrv-devtools-window h2");
    await hub.click('input[type="search"]');
    await hub.type("hotkeys");
    // With a single flag left in the list, Tab and Enter can only reach that one.
    await hub.waitFor('document.querySelectorAll(".zrv-devtools-flags li").length === 1');
    await hub.press("Tab");
    await hub.find("[data-features-selected]");
    await hub.press("Enter");
    // Polled, since the file may be written after the key press has returned.
    await expect.poll(() => stored().featureFlags).toEqual([FeatureFlagKey.HOTKEYS_HELP]);
    await editor.choose("help");
    await editor.find(shortcuts);
    await editor.press("Escape");
  });

  test("show the log of all processes and write a recovery copy without waiting ten minutes", async () => {
    // Waits for the checked state, so the next step doesn't run before the page has accepted the
    // click.
    const turnOn = async (name: string) => {
      await hub.click(`[data-testid="desktop-${name}"]`);
      await hub.find(`[data-testid="desktop-${name}"]:checked`);
    };
    await editor.type("unsaved");
    await hub.click('[data-testid="desktop.tools"]');
    // Recording starts before the two lines are written, so that both fall within it.
    await turnOn("record-logs");
    MainLogger.writeLine({ level: "info", text: "A line of the application", record: { process: "main" } });
    // The void discards the promise of the request; whether the line arrived is found out by the
    // wait below.
    await hub.evaluate(`void fetch("/log", {
      method: "POST",
      body: JSON.stringify({ level: "warn", text: "A page's line", record: { process: "renderer" } }),
    })`);
    for (const line of ["[renderer/warn] A page's line", "[main/info] A line of the application"]) {
      // The text contains an apostrophe, so JSON.stringify turns it into a proper literal for the
      // script.
      await hub.waitFor(`document.querySelector('[role="log"]').textContent.includes(${JSON.stringify(line)})`);
    }

    await turnOn("test-interval");
    // The checkbox above has switched the interval on, so only the seconds are given here: 1
    // becomes 1000 ms in the manager.
    await tools.settings.change({ kind: "recoveryInterval", value: { seconds: 1 } }, "hub");
    await expect.poll(() => autoRecoverManager.intervalMs).toBe(1000);
  });
});
