/*
 * Drives the application through its windows to test two developer tools: the simulation of update
 * notices, and the profile of how a document was opened. The application, an editor window and its
 * tools panel are started once and shared, so a test finds the windows as the one before it left
 * them. The suite is skipped if `findWindowProblem` reports a problem.
 */
import { DeveloperTools } from "@zorvy/desktop";
import { updateFeedback } from "@zorvy/desktop/testing";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, type DrivenWindow, makeDocument } from "@zorvy/main/testing";
import { beforeAll, describe, expect, test, vi } from "vitest";
import { ToolsPanel } from "../../testing/ToolsPanel.ts";

/**
 * The keys are the names clicked in the panel, and the values are selectors that find the notice
 * in a window. The order matters: the click on `update-install` after the loop acts on the last
 * notice, `mandatory`.
 */
const notices = {
  installing: '[data-testid="update-installing"]',
  checking: '[data-testid="desktop-update-critical-install"]:disabled',
  ready: '[data-testid="update-later"]',
  mandatory: '[data-testid="update-required"]',
};

describe.skipIf(findWindowProblem())("the developer tools of the application", () => {
  let application: DrivenApplication;
  let editor: DrivenWindow;
  let panel: ToolsPanel;

  beforeAll(async () => {
    application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    editor = await application.openFile("letter.docx", makeDocument(["Letter"]));
    await editor.choose("help", "toggleDevtools");
    panel = await ToolsPanel.open(editor);
  });

  test("show simulated update notices in all windows instead of real ones", async () => {
    const windows = [application.startWindow, editor, await application.create("XLS")];
    const findAll = (notice: string) => Promise.all(windows.map((window) => window.find(notice)));
    // `0.1.9` is the version of the source set below, so a window with this text offers the real
    // update.
    const offersReal = (window: DrivenWindow) => window.waitFor(`document.body.innerText.includes("0.1.9")`);
    const install = vi.fn(() => true);
    updateFeedback.install = install;
    updateFeedback.source = { readyVersion: "0.1.9", canStartInstallation: true, hasFailedInstallation: false };
    await offersReal(editor);

    for (const [name, notice] of Object.entries(notices)) {
      await panel.click(name);
      await findAll(notice);
    }
    // Clicked in another window than the one with the panel. The simulated installation must
    // appear in all three, without a call to the real `install`.
    await windows[2]!.click('[data-testid="update-install"]');
    await findAll(notices.installing);
    expect(install).not.toHaveBeenCalled();

    await panel.click("Обновить не удалось");
    await editor.waitFor(`document.body.innerText.includes("Можно работать дальше")`);
    await editor.waitFor("devtools.desktopUpdate.snapshot.outcome === null");

    // Switching the plugin off brings the real offer back in the editor and removes
    // `desktopUpdate` from the console, while the spreadsheet's window goes on with the
    // simulation. Switching it on again shows the simulated notice in every window, and the reset
    // then ends it in all of them.
    await panel.click("Desktop Update Simulation");
    await offersReal(editor);
    await editor.waitFor(`!("desktopUpdate" in devtools)`);
    await windows[2]!.find(notices.installing);
    await panel.click("Desktop Update Simulation");
    await findAll(notices.installing);
    await panel.click("Сбросить");
    await Promise.all(windows.map(offersReal));
  });

  test("show how long it took to open a document", async () => {
    await editor.click('[role="tab"][data-testid="desktop.profiling"]');
    const stages = '[aria-label="Страница"] li';
    await editor.click(`${stages}:last-child button`);
    expect(await editor.textOf(`${stages}:last-child`)).toContain("documentSerialized → editorReady");
    // Opening the first stage must close the last one, so exactly one is left expanded.
    await editor.click(`${stages}:first-child button`);
    expect(await editor.evaluate(`document.querySelectorAll('${stages} [aria-expanded="true"]').length`)).toBe(1);
    expect(await editor.evaluate(`document.querySelectorAll(".zrv-devtools-profile [role=status]").length`)).toBe(0);
  });
});
