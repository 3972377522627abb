/*
 * Drives the start window with mouse and keyboard, and checks the list of files against the folder
 * on disk, the titles of the editors and the recovery copies. All tests share one application, one
 * start window and one Documents folder, so files and rows that a test leaves behind are still
 * there in the next one. Most steps follow the same path: a file is written and opened, the start
 * window is brought forward, and an action on the file's row is checked by polling, because its
 * effects arrive later than the input.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { autoRecoverManager } from "@zorvy/desktop/testing";
import { app, dialogs, system } from "@zorvy/desktop-shell";
import { findWindowProblem, shareRendererProcess, simulateSecondLaunch } from "@zorvy/desktop-shell/testing";
import { unwrap, withResolvers } from "@zorvy/utils";
import { afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import { DrivenApplication, DrivenDocument, type DrivenWindow, makeDocument, waitFor } from "./testing/index.ts";

describe.skipIf(findWindowProblem())("the start window", () => {
  let application: DrivenApplication;
  let hub: DrivenWindow;
  let documents: string;

  beforeAll(async () => {
    shareRendererProcess();
    application = await DrivenApplication.start();
    hub = application.startWindow;
    // The trash and the quick folders are in this home folder.
    process.env.HOME = application.folder;
    documents = join(application.folder, "Documents");
    mkdirSync(documents);
    // The page was first loaded before the home folder was changed and Documents existed, so it is
    // loaded again.
    await hub.window.page.load(hub.window.page.url());
    await waitFor("the start window", () => hub.isReady());
  });
  afterEach(async () => {
    // The first window is the start window, which the next test still needs.
    for (const window of application.windows.slice(1)) await window.close();
    vi.restoreAllMocks();
  });

  const row = (name: string) => `[data-name="${name}"]`;
  const names = () =>
    hub.evaluate<string[]>(`[...document.querySelectorAll("[data-name]")].map((row) => row.dataset.name)`);
  const dialogText = () => hub.textOf("[role=dialog]");
  const waitForFocus = (selector: string) => expect.poll(() => hub.hasFocus(selector)).toBe(true);
  /** Like a second start without a file. */
  const bringHubForward = async () => {
    // Counts the polls. With the default interval of 50 ms, polls 0, 20 and 40 launch again, and
    // those between them only look at the focus.
    let looks = 0;
    const bring = async () => {
      // Another window that is opening or closing can take the focus back. In this case, it is repeated after a second.
      if (looks++ % 20 === 0) await simulateSecondLaunch(app, []);
      return app.focusedWindow();
    };
    await expect.poll(bring).toBe(hub.window);
  };
  // Returns the editor's window, which is still open. Waiting for the row ensures that the file is
  // listed before the caller uses it.
  const openNewFile = async (name: string) => {
    writeFileSync(join(documents, name), makeDocument([name]));
    const window = unwrap(await application.open(join(documents, name)));
    await bringHubForward();
    await hub.find(row(name));
    return window;
  };

  // The steps build on each other with one file: письмо.docx is renamed to ответ.docx and then
  // deleted, which leaves both the list and the folder empty for the next test.
  test("with the mouse, a file is opened from a quick folder, shown in the file manager, renamed and permanently deleted", async () => {
    await hub.find("[data-testid=invitation]");
    const path = join(documents, "письмо.docx");
    writeFileSync(path, makeDocument(["Письмо"]));
    // The file dialog is replaced by a fixed answer. The folder that it was asked to show is
    // checked after the click.
    const choose = vi.spyOn(dialogs, "openFile").mockResolvedValue(path);
    await (await application.windowOpenedBy(() => hub.click("[data-testid=folder-documents]"))).close();
    expect(choose.mock.calls[0]![0].folder).toBe(documents);
    await bringHubForward();
    await expect.poll(() => hub.textOf(row("письмо.docx"))).toMatch("Документы");

    const show = vi.spyOn(system, "showInFolder").mockResolvedValue();
    await hub.click(`${row("письмо.docx")} [aria-haspopup]`);
    await hub.choose("show-in-folder");
    await expect.poll(() => show.mock.calls).toEqual([[path]]);

    await hub.rightClick(row("письмо.docx"));
    await hub.choose("rename");
    await waitForFocus("input");
    // The typed name has no extension, but the row is called ответ.docx afterwards: the old name
    // is replaced and the extension is kept.
    await hub.type("ответ");
    await hub.click("[data-testid=confirm]");
    const editor = await application.windowOpenedBy(() => hub.click(row("ответ.docx")));
    expect(editor.window.title()).toBe("ответ");
    await editor.close();

    // Without a trash, the first confirmation must not delete anything. It leads to a second
    // question, during which the file still exists, and only the confirmation of that one removes
    // it.
    vi.spyOn(system, "moveToTrash").mockRejectedValue(new Error("This volume has no trash"));
    await hub.rightClick(row("ответ.docx"));
    await hub.choose("delete");
    await hub.click("[data-testid=confirm]");
    await expect.poll(dialogText).toMatch("отменить это не получится");
    expect(readdirSync(documents)).toEqual(["ответ.docx"]);
    await hub.click("[data-testid=confirm]");
    await hub.find("[data-testid=invitation]");
    expect(readdirSync(documents)).toEqual([]);
  });

  // The files are opened in the order lost, old, draft, and the list shows the latest first. Home
  // therefore reaches draft.docx, and ArrowDown moves from there to old.docx and then to
  // lost.docx.
  test("with the keyboard, an open file is renamed, another one is moved to the trash, and a missing one is removed from the list", async () => {
    for (const name of ["lost.docx", "old.docx"]) await (await openNewFile(name)).close();
    rmSync(join(documents, "lost.docx"));
    const editor = await openNewFile("draft.docx");
    await expect.poll(() => hub.textOf(row("lost.docx"))).toMatch("Файл не найден");

    await hub.press("Home", "F2");
    await waitForFocus("input");
    // Each name is refused for a different reason: a reserved name, a forbidden character, and the
    // name of the existing old.docx.
    for (const [typed, refusal] of [
      ["con", "зарезервировано"],
      ["a:b", "не может быть символов"],
      ["old", "уже есть файл"],
    ] as const) {
      await hub.type(`${typed}\n`);
      await expect.poll(dialogText).toMatch(refusal);
      // Selects the refused name, so that the next one replaces it instead of being appended.
      await hub.press("Mod+KeyA");
    }
    await hub.type("final\n");
    await waitForFocus(row("final.docx"));
    expect(editor.window.title()).toBe("final");

    // Pressing Enter without reading the question doesn't delete the file.
    await hub.press("ArrowDown", "Delete");
    await waitForFocus("[role=dialog]");
    await hub.press("Enter");
    await waitForFocus(row("old.docx"));
    await hub.press("Delete");
    await waitForFocus("[role=dialog]");
    // The question opens with the focus on the dialog itself, so the confirming button has to be
    // reached deliberately.
    await hub.press("Tab");
    await waitForFocus("[data-testid=confirm]");
    await hub.press("Enter");
    // The focus moves on to the next row after a deletion. When lost.docx, the last row, is
    // removed later, it moves back to final.docx.
    await waitForFocus(row("lost.docx"));
    expect(existsSync(join(application.folder, "Trash/files/old.docx"))).toBe(true);

    await hub.press("Enter");
    await expect.poll(dialogText).toMatch("Файл не найден");
    await hub.press("Escape");
    await waitForFocus(row("lost.docx"));
    await hub.press("ContextMenu");
    // The menu of a missing file offers nothing but its removal. The text is the item's label
    // followed by its key.
    await expect.poll(() => hub.textOf("[role=menu]")).toBe("УдалитьDelete");
    await waitForFocus("[role=menu]");
    await hub.press("ArrowDown", "Enter");
    await waitForFocus("[data-testid=confirm]");
    await hub.press("Enter");
    await waitForFocus(row("final.docx"));
    expect([await names(), readdirSync(documents)]).toEqual([["final.docx"], ["final.docx"]]);

    await hub.press("Enter");
    // Opening a file that is already open brings its window forward.
    await expect.poll(() => app.focusedWindow()).toBe(editor.window);
    // The bytes are kept to prove that saving after the rename writes to the file's new path.
    const before = readFileSync(join(documents, "final.docx"));
    await editor.press("Mod+KeyE");
    await expect.poll(() => editor.window.title()).toBe("final (Изменено)");
    await editor.press("Mod+KeyS");
    await expect.poll(() => editor.window.title()).toBe("final");
    expect(readFileSync(join(documents, "final.docx"))).not.toEqual(before);
    await bringHubForward();
    while (!(await hub.hasFocus("[data-testid=create-DOC]"))) await hub.press("Shift+Tab");
    // More key presses before the new window opens don't create more documents.
    const created = await application.windowOpenedBy(() => hub.press("Enter", "Space", "Enter"));
    expect(created.window.title()).toBe("Новый документ");
    await bringHubForward();
    const second = await application.windowOpenedBy(() => hub.press("Mod+KeyN"));
    // The number 2 also confirms that the repeated key presses above created a single document.
    expect(second.window.title()).toBe("Новый документ 2");
    vi.spyOn(dialogs, "openFile").mockResolvedValue(join(documents, "lost.docx"));
    writeFileSync(join(documents, "lost.docx"), makeDocument(["found"]));
    await bringHubForward();
    const found = await application.windowOpenedBy(() => hub.press("Mod+KeyO"));
    expect(found.window.title()).toBe("lost");
  });

  test("unsaved work is listed with its file until the user deletes it", async () => {
    // Copies are made at short intervals, so that the test doesn't have to wait long for them.
    autoRecoverManager.intervalMs = 200;
    const editor = await openNewFile("plan.docx");
    const store = join(app.path("userData"), "AutoRecover");
    // A file in the place of the folder makes it impossible to store copies. Once it is removed, a
    // later attempt succeeds and the error disappears.
    writeFileSync(store, "not a folder");
    await editor.press("Mod+KeyE");
    await editor.find("[data-testid=recovery-error]");
    rmSync(store);
    await expect.poll(() => editor.textOf("[data-testid=recovery-error]")).toBeUndefined();
    await editor.close();
    await hub.find(`${row("plan.docx")} [data-testid=recovery-badge]`);

    await hub.rightClick(row("plan.docx"));
    await hub.choose("rename");
    await waitForFocus("input");
    await hub.type("agenda\n");
    // The copy has to follow its file to the new name, or the badge would be lost with the rename.
    await hub.find(`${row("agenda.docx")} [data-testid=recovery-badge]`);
    const [path, elsewhere] = [join(documents, "agenda.docx"), join(application.folder, "agenda.docx")];
    // While the file is elsewhere, a click on its row has to report that the copy still exists.
    // Then the file is put back for the next steps.
    renameSync(path, elsewhere);
    await hub.click(row("agenda.docx"));
    await expect.poll(() => application.errors.at(-1)).toMatch("но осталась его резервная копия");
    renameSync(elsewhere, path);

    const source = await application.windowOpenedBy(() => hub.click(row("agenda.docx")));
    await source.find("[data-testid=recovery-pending]");
    await source.press("Mod+KeyS");
    await source.find("[data-testid=recovery-choice]");
    const answered = await application.windowOpenedBy(() => source.press("Enter"));
    // The document still contains its first name, because openNewFile wrote that as its text and
    // renaming changes only the file's name.
    expect(await (await DrivenDocument.of(answered)).text()).toBe("|plan.docx¶");
    await answered.close();
    await source.press("Mod+KeyS");
    await source.type("Dear all, ");
    const typing = withResolvers<void>();
    // The first pause of typing is held open until more text has been typed. This way, "and
    // others, " arrives while the copy is already being restored, and must not get lost. Later
    // pauses work as usual.
    vi.spyOn(source.window.typing, "pause").mockReturnValueOnce(typing.promise);
    const restored = await DrivenDocument.of(
      await application.windowOpenedBy(async () => {
        await source.click("[data-testid=recovery-restore]");
        await source.type("and others, ");
        typing.resolve();
      }),
    );
    await restored.find("[data-testid=recovery-restored]");
    // Nobody knows where in the copy the text belongs.
    await restored.find("[data-testid=copy-typed-text]");
    expect(await restored.evaluate("document.body.innerText")).toContain("Dear all, and others,");
    expect(await restored.text()).toBe("|plan.docx¶");

    // Text that waits for the user's choice counts as a change of the window in which it was typed.
    await source.type("Hello ");
    // The answer is found by its label, so it doesn't depend on the order of the buttons.
    const ask = vi.spyOn(dialogs, "messageBox").mockImplementation(async ({ buttons }) => buttons.indexOf("Сохранить"));
    await source.press("Escape", "Mod+KeyW");
    // Although the answer was to save, the window stays open and shows the choice with the waiting
    // text, since the recovery hasn't been decided yet.
    await expect
      .poll(() => source.evaluate("document.querySelector('[data-testid=recovery-choice] textarea')?.value"))
      .toBe("Hello ");
    expect(ask).toHaveBeenCalledOnce();
    for (const window of [restored, source]) await window.close();

    // Waits until the row and the dialog are both gone, because an open dialog would get in the
    // way of the next right click.
    const deleteRow = async (name: string, action: string) => {
      await hub.rightClick(row(name));
      await hub.choose(action);
      await hub.click("[data-testid=confirm]");
      await expect.poll(names).not.toContain(name);
      await expect.poll(dialogText).toBeUndefined();
    };
    await bringHubForward();
    await deleteRow("agenda.docx", "delete");
    // The restored document has a row of its own, whose copy is discarded separately. After both
    // deletions, the store must be empty.
    await deleteRow("agenda (восстановлено).docx", "discard");
    expect(readdirSync(store)).toEqual([]);
  });
});
