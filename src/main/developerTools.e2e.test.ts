/*
 * Follows the developer tools through a start window and one new document, from the menu item that
 * shows them to a recovery copy made early. The windows, the tools object and the stored settings
 * are shared, so the order counts: the second test clicks launchers that the first has left
 * visible.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { FeatureFlagKey } from "@zorvy/constants";
import { DeveloperTools } from "@zorvy/desktop";
import { app } from "@zorvy/desktop-shell";
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenDocument, type DrivenWindow, recoveryCopies, waitFor } from "./testing/index.ts";

const LAUNCHERS = ".zrv-devtools-launchers";

describe.skipIf(whyNoWindows())("developers", () => {
  const tools = new DeveloperTools();
  let hub: DrivenWindow;
  let editor: DrivenDocument;
  const stored = () => JSON.parse(readFileSync(join(app.path("userData"), "devtools-settings.json"), "utf8"));

  beforeAll(async () => {
    const application = await DrivenApplication.start({ devtools: tools });
    hub = application.startWindow;
    editor = await DrivenDocument.of(await application.create());
  });

  test("switch the tools of all windows on and off in the help menu of one", async () => {
    for (const window of [hub, editor]) {
      // This property lives only as long as the loaded page, so it reveals a reload when it is
      // checked again after the switching.
      await window.evaluate("void (window.isSamePage = true)");
      expect(await window.evaluate(`!!document.querySelector("${LAUNCHERS}")`)).toBe(false);
    }
    await editor.choose("help", "toggleDevtools");
    for (const window of [hub, editor]) await window.find(LAUNCHERS);
    expect(stored()).toMatchObject({ version: 4, enabled: true });
    // Switches off from the other window, to show that either one controls both.
    await hub.click('[data-testid="toggleDevtools"]');
    for (const window of [hub, editor]) await window.waitFor(`!document.querySelector("${LAUNCHERS}") && isSamePage`);
    // The next test needs the launchers, so they are brought back.
    await editor.choose("help", "toggleDevtools");
    await editor.find(LAUNCHERS);
  });

  test("switch features on in open windows, for later starts too", async () => {
    const shortcuts = '[data-action="showShortcuts"]';
    await editor.choose("help");
    expect(await editor.textOf(shortcuts)).toBeUndefined();
    await editor.press("Escape");

    await hub.click(`${LAUNCHERS} button`);
    await hub.click('[role="tab"]:first-child');
    await hub.click('input[type="search"]');
    await hub.type("hotkeys");
    // Tab leaves the search field for the filtered result, and Enter switches it on.
    await hub.press("Tab", "Enter");
    await editor.choose("help");
    await editor.find(shortcuts);
    // Closes the menu, so that the typing in the next test goes to the document.
    await editor.press("Escape");
    // Read once without polling: by the time the open window shows the feature, the file must
    // already contain it.
    expect(stored().featureFlags).toEqual([FeatureFlagKey.HOTKEYS_HELP]);
  });

  test("needn't wait ten minutes for a recovery copy", async () => {
    await editor.type("unsaved");
    // A copy that existed already would end the wait below at once and prove nothing.
    expect(recoveryCopies()).toEqual([]);
    // No checkbox is clicked in this test, so the change itself has to enable the interval as well
    // as set it.
    await tools.settings.change({ kind: "recoveryInterval", value: { enabled: true, seconds: 1 } }, "hub");
    await waitFor("a recovery copy", () => recoveryCopies().length > 0);
  });
});
