/*
 * Drives a window of the application that holds a new document, and checks through the tools panel
 * what the plugins do there. The tests form one sequence: they share the application, the document
 * and the panel, which the second test opens and the later ones use. So they must run in this
 * order, and a test has to leave the panel in a state with which the next can start. Values that
 * change with a delay are polled. The last test reloads the window and therefore stands at the
 * end.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, DrivenDocument } from "@zorvy/main/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { ToolsPanel } from "../testing/ToolsPanel.ts";

const PLUGINS = "devtools.plugins";
const STATE = "core.appState";
const STORES = '.zrv-devtools-launchers [aria-label="Stores"]';

/** Switches the plugin "App State Tab" off and on. */
async function restart(panel: ToolsPanel): Promise<void> {
  await panel.show(PLUGINS);
  await panel.click("App State Tab");
  // Switching off ends the plugin's run together with its subscriptions, and this second click
  // starts a new run. A state that the old run emulated must be gone afterwards.
  await panel.click("App State Tab");
  await panel.show(STATE);
}

describe.skipIf(findWindowProblem())("developer tools of both editors", () => {
  let application: DrivenApplication;
  let editor: DrivenDocument;
  let panel: ToolsPanel;

  beforeAll(async () => {
    application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    editor = await DrivenDocument.of(await application.create());
    await editor.choose("help", "toggleDevtools");
  });

  test("list changes of stores by the stores' names", async () => {
    await editor.click(STORES);
    await editor.click('.zrv-devtools-stores nav [title="viewport"]');
    const state = () => editor.textOf(".zrv-devtools-stores ul");
    // `[^{}]*` keeps the match inside the braces of `zoom`, so a `value` of another member can't
    // satisfy it. The brace right after the number makes the match exact: "value: 1.1}" doesn't
    // pass for 1.
    await expect.poll(state).toMatch(/zoom\{[^{}]*value: 1\}методы/);
    await editor.press("Mod+Equal");
    await expect.poll(state).toMatch(/zoom\{[^{}]*value: 1\.1\}методы/);
    await editor.click(".zrv-devtools-stores [role=tab]:last-child");
    const events = () => editor.textOf(".zrv-devtools-stores ol");
    await expect.poll(events).toMatch("update viewport.zoom.value 1 → 1.1");
    await editor.click('.zrv-devtools-window [aria-label="Close"]');
  });

  test("switch plugins off and on", async () => {
    panel = await ToolsPanel.open(editor);
    await panel.click("Store Inspector");
    // The selector contains double quotes, so it stands in single quotes within the evaluated
    // code.
    await editor.waitFor(`!document.querySelector('${STORES}')`);
    await panel.click("Language");
    await editor.waitFor(`!("language" in devtools)`);
    await panel.click("Language");
    await editor.waitFor(`devtools.language?.current === "ru"`);
  });

  test("copy the data that identifies the window in the log", async () => {
    await panel.click("Copy info");
    await editor.find(".zrv-devtools-actions [role=status] svg");
  });

  test("emulate states of the application, and restore the real state when switched off", async () => {
    const phase = () => editor.textOf(`[aria-label="Lifecycle phase"] label:has(:checked)`);
    await panel.show(STATE);
    await panel.click("Sharable");
    await panel.click("locked");
    await expect.poll(phase).toBe("locked");
    await restart(panel);
    await expect.poll(phase).toBe("online");
  });

  test("emulate a guest and a user who may only view", async () => {
    const isGuest = () => panel.isOn("Anonymous user");
    expect(await isGuest()).toBe(false);
    await panel.click("Anonymous user");
    expect(await isGuest()).toBe(true);
    await restart(panel);
    await expect.poll(isGuest).toBe(false);
    await panel.show(PLUGINS);

    const facts = () => editor.textOf(".zrv-devtools-plugins");
    expect(await facts()).toContain("WOPI_EDIT");
    await panel.click("View only");
    await expect.poll(facts).toContain("Local file write access");
    expect(await editor.evaluate("devtools.permissions.hasNone()")).toBe(false);
    await panel.click("Full access");
    await expect.poll(facts).not.toContain("Local file write access");

    await panel.show("core.onboardings");
    expect(await editor.textOf(".zrv-devtools-page p")).toBe("No service onboardings configured");
    panel = await ToolsPanel.open(editor);
  });

  test("save the document before the language changes", async () => {
    await panel.click("View");
    // Waiting for the first mode keeps the click on "Edit" from overtaking the change to "View".
    await editor.waitFor(`devtools.mode.current === "View"`);
    await panel.click("Edit");
    await editor.waitFor(`devtools.mode.current === "Edit"`);
    await editor.click({ x: 300, y: 300 });
    // The document needs an unsaved change. If it counted as saved, the question wouldn't be asked
    // and the button clicked below would never appear.
    await editor.type("kept");

    application.chosenPath = join(application.folder, "kept.docx");
    await panel.click("English");
    await editor.click('[data-testid="devtools-save"]');
    // The window is reloading, so evaluation can fail.
    const language = () => editor.evaluate("document.documentElement.lang").catch(() => undefined);
    await expect.poll(language).toBe("en");
    // The language changes after the save has finished, so the file can be read here without
    // waiting.
    expect(readFileSync(application.chosenPath).length).toBeGreaterThan(0);
    // After the reload, `devtools` is missing until a plugin exposes something. The bare name
    // would throw a ReferenceError until then.
    await editor.waitFor(`!!globalThis.devtools?.language`);
    expect(await (await DrivenDocument.of(editor)).text()).toContain("kept");
    expect(application.errors).toEqual([]);
  });
});
