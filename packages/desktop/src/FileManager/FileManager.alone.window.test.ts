/*
 * Opens documents in real windows, with real renderer and worker processes, and checks what ends
 * up in the files. The page is a small test editor that the tests control by evaluating scripts in
 * it, while mocked dialogs give the answers of the user. Several tests kill processes, or change
 * files behind the back of the application, at a chosen moment, and promises or polling make sure
 * that this moment has come. The second half covers recovery copies, which are kept in a folder
 * below userData that is emptied before each of its tests. All tests share one window manager and
 * one folder for documents, and every window is destroyed after its test.
 */
import { execFile, spawnSync } from "node:child_process";
import {
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, ArchiveWriter } from "@zorvy/core-contracts";
import type { Answer } from "@zorvy/desktop-ipc";
import { app, dialogs, userFiles, type Window } from "@zorvy/desktop-shell";
import { findWindowProblem, prepareWindows, temporaryFolder } from "@zorvy/desktop-shell/testing";
import { FileOperationError } from "@zorvy/files";
import { err, ok, sleep, unwrap, withResolvers } from "@zorvy/utils";
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { bindDesktopConfig } from "../config/desktopConfig.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import { type EditorWindow, WindowManager } from "../WindowManager/WindowManager.ts";
import { ConvertedDocument } from "./conversion/ConvertedDocument.ts";
import { FileConverterHost } from "./conversion/FileConverterHost.ts";
import { documentFactory } from "./documentFactory.ts";
import { State } from "./State.ts";
import documentBridge from "./testing/documentBridge.ts?script";
import testEditor from "./testing/testEditor.ts?script";

/**
 * A problem found here skips the whole suite instead of failing it, for example where windows
 * can't be opened.
 */
const reason = findWindowProblem();
const root = join(import.meta.dirname, "../../../..");
const PICTURE = "word/media/image.png";

describe.skipIf(reason)("the window of a document", () => {
  const folder = temporaryFolder();
  const settings = new SettingsManager(join(folder, "settings"));
  const windows = new WindowManager(settings);
  let opener: DocumentOpener;

  // The build and the preparation of the windows are independent, so they run side by side. Both
  // must be finished before a document is opened, as the workers start from the entry in dist and
  // the windows load page.html.
  beforeAll(async () => {
    await Promise.all([
      promisify(execFile)(process.execPath, [join(root, "scripts/build.mjs")]),
      prepareWindows(app, {
        "page.html": '<!doctype html><script src="page.js"></script>',
        "page.js": `${testEditor}()`,
      }),
    ]);
    const page = { page: "page.html", bridgeScript: documentBridge };
    // The titles in the tests show the empty file name without its extension. The default
    // extension is added to names chosen without one, so "named" becomes "named.docx".
    const fileContext = { emptyFileName: "Новый документ.docx", filters: [], defaultExt: ".docx" };
    bindDesktopConfig({
      identity: { productName: "Product", installerName: "product" },
      version: "1.0.0",
      authProtocol: "product",
      deployment: { kind: "off" },
      defaultWindow: DocumentKind.DOC,
      openFileFilters: [],
      windows: { landing: page, [DocumentKind.DOC]: page, [DocumentKind.XLS]: page },
      fileContexts: { [DocumentKind.DOC]: fileContext, [DocumentKind.XLS]: fileContext },
      fileConversionEntry: join(root, "dist/main/conversion.js"),
    });
    opener = new DocumentOpener(windows, documentFactory(settings));
  });

  beforeEach(() => {
    vi.spyOn(console, "log").mockImplementation(() => {});
    vi.spyOn(console, "error").mockImplementation(() => {});
  });
  afterEach(() => {
    // Destroying a window asks no questions, so changes left over by a test can't open a dialog.
    // The mocks are restored only afterwards.
    for (const editor of windows.editors) windows.destroy(editor);
    vi.restoreAllMocks();
  });

  /** Opens a file with this text. Returns its window once the renderer has the text. */
  const openDocument = async (name: string, text: string): Promise<EditorWindow> => {
    const path = join(folder, name);
    writeFileSync(path, makeDocument(text));
    await opener.openFile(path);
    // The window that was opened last is at the end of the list.
    const editor = windows.editors.at(-1)!;
    await waitForText(editor, text);
    return editor;
  };
  // Polls because the renderer gets its text some time after the window exists, and because the
  // page may be reloading after its process was killed.
  const waitForText = ({ window }: EditorWindow, text: string) =>
    expect.poll(() => run(window, "editor.open()")).toBe(text);
  // Ends the renderers of all windows, not just one. SIGKILL leaves them no chance to send
  // anything before they are gone.
  const killPages = async () => {
    for (const { pid, type } of await app.processMetrics()) if (type === "renderer") process.kill(pid, "SIGKILL");
  };
  // Looks for children of this process whose command line contains the name of the worker. Without
  // a match the output is empty, and the filter turns the single empty line into an empty list.
  const findWorkers = () => {
    const { stdout } = spawnSync("pgrep", ["-P", `${process.pid}`, "-f", "File Converter"], { encoding: "utf8" });
    return stdout.split("\n").filter(Boolean).map(Number);
  };
  const killWorkers = () => {
    for (const pid of findWorkers()) process.kill(pid, "SIGKILL");
  };
  // Returns the first text and the picture. The name may also be an absolute path, as resolve then
  // ignores the folder, which the recovery tests use. A missing picture gives undefined, but a
  // missing text makes the helper throw.
  const contentsOf = (name: string, picturePath = PICTURE) => {
    const archive = unwrap(ArchiveReader.open(readFileSync(resolve(folder, name))));
    const [text, picture] = ["word/document.xml", picturePath].map((path) => {
      const entry = archive.entries.find((entry) => entry.path === path);
      return entry && Buffer.from(unwrap(archive.read(entry))).toString();
    });
    return [/<w:t>(.*?)<\/w:t>/.exec(text!)![1], picture];
  };

  test("saves the document into its file, and shows the saved version after its renderer was lost", async () => {
    const { window, document } = await openDocument("report.docx", "first");
    symlinkSync("report.docx", join(folder, "link.docx"));
    expect(window.title()).toBe("report");
    await run(window, "editor.write('second')");
    expect([window.title(), document.isDirty]).toEqual(["report (Изменено)", true]);
    await document.save();
    expect([window.title(), document.isDirty, contentsOf("link.docx")]).toEqual(["report", false, ["second", "png"]]);

    // This change exists only in the page when it is killed. The new page must show "second", the
    // content of the last save, and neither the lost text nor "first", with which the window was
    // opened.
    await run(window, "editor.write('never saved')");
    await killPages();
    await waitForText({ window, document }, "second");
    expect(document.isDirty).toBe(false);
    await run(window, "editor.write('third')");
    await document.save();
    expect(contentsOf("report.docx")).toEqual(["third", "png"]);
  });

  test("shows the version that was just saved as a new file if its renderer is lost while the user chooses the name", async () => {
    const editor = await openDocument("original.docx", "first");
    await run(editor.window, "editor.write('second')");
    const served = withResolvers<unknown>();
    // The dialog appears when "second" has already been taken from the renderer for saving. Losing
    // the page at this point shows whether the new page gets that version or the one from the
    // original file.
    vi.spyOn(dialogs, "saveFile").mockImplementationOnce(async () => {
      // Listens before the page is killed, otherwise the event could pass unnoticed.
      const reloaded = new Promise<void>((resolve) => editor.window.page.on("document-ready", resolve));
      await killPages();
      await reloaded;
      const text = run(editor.window, "editor.open()");
      // Gives the renderer time to receive the wrong document.
      await Promise.race([text, sleep(1000)]);
      // Hands over the promise, not its result. The page may get its text only after the save, and
      // the save waits for the path returned below, so waiting here without a limit could block
      // both.
      served.resolve(text);
      return join(folder, "chosen.docx");
    });
    await editor.document.saveAs();
    expect([await served.promise, editor.window.title()]).toEqual(["second", "chosen"]);
  });

  test("restarts a lost worker with the same file, and doesn't overwrite external changes without asking", async () => {
    const { window, document } = await openDocument("shared.docx", "ours");
    writeFileSync(join(folder, "new"), makeDocument("theirs", "other picture"));
    // Renaming puts another file at the path, while the document still belongs to the one that was
    // opened. The worker started after the kill must therefore deliver "png" and not "other
    // picture".
    renameSync(join(folder, "new"), document.path);
    killWorkers();
    const readPicture = () => run(window, "editor.readAsset(0)");
    await expect.poll(readPicture).toEqual([...Buffer.from("png")]);

    // The numbers are the positions of the buttons in the dialog.
    const answers = { saveAs: 0, cancel: 2, overwrite: 1 };
    const box = vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(answers.cancel);
    await run(window, "editor.write('ours, too')");
    await document.save();
    // The user first chooses to save elsewhere and then cancels the file dialog. The suggested
    // name avoids the existing file, and neither the file nor the unsaved change may be affected.
    const choice = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(null);
    box.mockResolvedValueOnce(answers.saveAs);
    await document.save();
    expect(choice.mock.calls[0]![0].defaultPath).toBe(join(folder, "shared (2).docx"));
    expect([contentsOf("shared.docx"), document.isDirty]).toEqual([["theirs", "other picture"], true]);
    box.mockResolvedValueOnce(answers.overwrite);
    await document.save();
    expect([contentsOf("shared.docx"), document.isDirty]).toEqual([["ours, too", "png"], false]);
    // Changes only the date of the file. The next save must not ask, so the four saves that follow
    // the replacement and this one lead to three questions in all.
    utimesSync(document.path, 1, 1);
    await run(window, "editor.write('ours')");
    await document.save();
    expect(contentsOf("shared.docx")).toEqual(["ours", "png"]);
    expect(box.mock.calls.map(([{ message }]) => message)).toEqual(Array(3).fill("Файл изменён кем-то ещё"));
  });

  test("gives the opened file to the worker that replaces a lost one, whichever request started it", async () => {
    const path = join(folder, "sealed.docx");
    writeFileSync(path, makeDocument("text"));
    const { window } = await openDocument("other.docx", "other");
    // Creates a document by hand that borrows the window of another one. It isn't among the
    // editors of the window manager, so no editor sends requests to its worker, and the test alone
    // decides which request comes first after the loss.
    const document = new ConvertedDocument(
      { window, kind: DocumentKind.DOC, pageAddress: "" },
      { ready: async () => false, openingEncoded: () => {} },
    );
    await document.open({ path });
    killWorkers();
    // A process doesn't disappear at the moment of the signal, so the test waits until no worker
    // is left.
    await expect.poll(findWorkers).toEqual([]);
    await document.keepSource();
    // The first request may still reach the lost worker.
    await document.keepSource();
    // The worker that answers was started by keepSource, not by open. It can only know the picture
    // if it was given the file again.
    expect(await document.readAsset({ index: 0 })).toEqual(new TextEncoder().encode("png"));
    // The cleanup after each test only covers editors of the window manager, so this document has
    // to be destroyed here.
    document.destroy();
  });

  test("completes a save that lost its worker with the next save", async () => {
    const { window, document } = await openDocument("survivor.docx", "first");
    await run(window, "editor.write('second')");
    // The spy only records the calls. The requests still reach the worker.
    const asked = vi.spyOn(FileConverterHost.prototype, "request");
    // Stopped workers receive the request but can't answer it, which keeps the save unfinished
    // until they are killed. SIGKILL also works on a stopped process.
    for (const pid of findWorkers()) process.kill(pid, "SIGSTOP");
    const saving = document.save();
    await expect.poll(() => asked.mock.calls.map(([method]) => method)).toContain("save");
    killWorkers();
    // The same call has to complete although its worker is gone, as the test doesn't save a second
    // time.
    await saving;
    expect(contentsOf("survivor.docx")).toEqual(["second", "png"]);
  });

  test("needs no worker to show a document, and saves all of it although another program has overwritten the file", async () => {
    const path = join(folder, "read.docx");
    // This part has a path of its own instead of that of the picture, so the test can tell whether
    // parts other than the text survive.
    const seal = "word/seal.bin";
    writeFileSync(path, makeDocument("ours", "seal", seal));
    await opener.openFile(path);
    const editor = windows.editors.at(-1)!;
    await waitForText(editor, "ours");
    // No one kills the worker here. It has to end by itself while the document stays open.
    await expect.poll(findWorkers, { timeout: 30_000 }).toEqual([]);
    const noticed = vi.spyOn(State.prototype, "noteExternalChange");
    // Writes into the existing file instead of replacing it, so even a handle that is still open
    // would now read the content of the other program. The seal must come from data that was kept
    // earlier.
    writeFileSync(path, makeDocument("theirs"));
    // Saves only after the change was noticed, so that the dialog with the mocked answer is
    // certain to appear.
    await expect.poll(() => noticed).toHaveBeenCalled();
    await run(editor.window, "editor.write('ours, too')");
    const overwrite = 1;
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(overwrite);
    await editor.document.save();
    expect(contentsOf("read.docx", seal)).toEqual(["ours, too", "seal"]);
  });

  test("saves a change that is still being sent, and asks about it when it closes", async () => {
    const editor = await openDocument("late.docx", "text");
    // Begins a change without waiting until it has arrived in the main process. The save must
    // include it nevertheless, and closing must not mistake the document for an unchanged one.
    await run(editor.window, "editor.beginToWrite('new text')");
    await editor.document.save();
    expect(contentsOf("late.docx")[0]).toBe("new text");
    await run(editor.window, "editor.beginToWrite('last words')");
    const save = 0;
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(save);
    expect([await windows.close(editor), contentsOf("late.docx")[0]]).toEqual([true, "last words"]);
  });

  test("treats a document as changed while its file is missing, until the file is back or another one was saved", async () => {
    const editor = await openDocument("deleted.docx", "text");
    const { window, document } = editor;
    const { path } = document;
    // Uses another folder, as a file renamed within its own folder would be followed to its new
    // name.
    const aside = join(temporaryFolder(), "deleted.docx");
    renameSync(path, aside);
    await expect.poll(() => window.title()).toBe("deleted (Изменено)");
    renameSync(aside, path);
    await expect.poll(() => window.title()).toBe("deleted");
    rmSync(path);
    const [save, cancel] = [0, 2];
    // The first answer belongs to the first attempt to close, the second to the last one. The save
    // in between the deletion and these attempts opens the file dialog directly and gets null.
    const box = vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(cancel).mockResolvedValueOnce(save);
    const choice = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(null);
    choice.mockResolvedValueOnce(join(folder, "saved.docx"));
    // The result must not depend on whether the watcher has noticed the change.
    await document.save();
    expect(await windows.close(editor)).toBe(false);
    expect(document.isDirty).toBe(true);
    expect([await windows.close(editor), contentsOf("saved.docx")]).toEqual([true, ["text", "png"]]);
    // Two messages from the boxes and two titles from the file dialogs make the four texts, and
    // each of them has to name the missing file as the reason.
    const told = [...box.mock.calls.map(([{ message }]) => message), ...choice.mock.calls.map(([{ title }]) => title)];
    expect(told).toEqual(Array(4).fill("Файл «deleted.docx» удалён или перемещён"));
  });

  test("follows its file to a new name", async () => {
    const { window, document } = await openDocument("before.docx", "text");
    renameSync(document.path, join(folder, "after.docx"));
    await expect.poll(() => window.title()).toBe("after");
    await run(window, "editor.write('new text')");
    await document.save();
    expect(contentsOf("after.docx")).toEqual(["new text", "png"]);
    // A save that still used the old path would have created this file again.
    expect(readdirSync(folder)).not.toContain("before.docx");
  });

  test("keeps its path if another program renames the file to a backup and writes a new one", async () => {
    const { document } = await openDocument("replaced.docx", "ours");
    const { path } = document;
    // Keeps the real function, because the mock below needs it after the method has been replaced.
    const lookUp = userFiles.isMissing.bind(userFiles);
    // The other program writes its file just after the watcher has found the path empty.
    const looks = vi.spyOn(userFiles, "isMissing").mockImplementationOnce(async () => {
      // The answer is true when it is determined, but outdated when it is returned, since the new
      // file is written in between. Only the first call is mocked, so a second look sees the real
      // state.
      const isMissing = await lookUp(path);
      writeFileSync(path, makeDocument("theirs"));
      return isMissing;
    });
    renameSync(path, `${path}~`);
    // Waits until a later look has found the file at its path. Checking the path earlier would
    // also succeed if the document were still about to follow the backup.
    await expect.poll(() => looks.mock.settledResults.at(-1)?.value).toBe(false);
    expect(document.path).toBe(path);
  });

  test("closes a new document as the user chooses", async () => {
    await opener.openEmpty(DocumentKind.DOC);
    const editor = windows.editors.at(-1)!;
    const { window } = editor;
    await waitForText(editor, "");
    await run(window, "editor.write('a word')");
    expect(window.title()).toBe("Новый документ (Изменено)");
    const answers = { save: 0, cancel: 2 };
    // The three attempts to close end differently: the first is cancelled in the question, the
    // second in the file dialog, and the third saves the document. Only the last one may close the
    // window.
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(answers.cancel).mockResolvedValue(answers.save);
    expect(await windows.close(editor)).toBe(false);
    const target = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(null);
    expect(await windows.close(editor)).toBe(false);
    target.mockResolvedValueOnce(join(folder, "named"));
    expect(await windows.close(editor)).toBe(true);
    // The chosen name had no extension. There is no picture, as the document wasn't made from a
    // file of this test.
    expect(contentsOf("named.docx")).toEqual(["a word", undefined]);
  });

  test("saves what is typed during a save if the user saves again, and before it closes", async () => {
    await opener.openEmpty(DocumentKind.DOC);
    const editor = windows.editors.at(-1)!;
    await waitForText(editor, "");
    await run(editor.window, "editor.write('first')");
    let closing: Promise<boolean> | undefined;
    vi.spyOn(dialogs, "saveFile").mockImplementationOnce(async () => {
      await run(editor.window, "editor.write('second')");
      // Neither this save nor the closing below can finish before the dialog has returned its
      // path, so waiting for them here would block the test.
      void editor.document.save();
      closing = windows.close(editor);
      return join(folder, "twice.docx");
    });
    const cancel = 2;
    // No question is expected. If one came, the answer would keep the window open and the result
    // of closing would be false.
    const question = vi.spyOn(dialogs, "messageBox").mockResolvedValue(cancel);
    await editor.document.save();
    expect([await closing, contentsOf("twice.docx")[0]]).toEqual([true, "second"]);
    expect(question).not.toHaveBeenCalled();
  });

  test("offers the previous folder after a failed save, and isn't saving while the user chooses", async () => {
    await opener.openEmpty(DocumentKind.DOC);
    const { window, document } = windows.editors.at(-1)!;
    await waitForText({ window, document }, "");
    await run(window, "editor.write('a word')");
    // With its extension the name has 260 characters, more than the 255 that common file systems
    // allow, so writing fails after the user has chosen.
    const tooLong = join(folder, `${"a".repeat(255)}.docx`);
    const target = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(tooLong).mockResolvedValueOnce(null);
    const saveAs = 0;
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(saveAs);
    await document.save();
    // The second dialog may open after the save has returned, hence the polling. It starts from
    // the path that failed, so the user doesn't have to find the folder again.
    await expect.poll(() => target).toHaveBeenCalledTimes(2);
    expect(target.mock.calls[1]![0].defaultPath).toBe(tooLong);
    await expect.poll(() => run(window, "editor.saveQuestions")).toEqual([true, false, true, false]);
  });

  test("names a folder that doesn't respond, keeps the recovery copy, and doesn't block other saves", async () => {
    const hanging = await openDocument("hanging.docx", "text");
    const other = await openDocument("other.docx", "text");
    // Binds the real function before it is replaced, otherwise the mock would call itself.
    const ask = userFiles.ask.bind(userFiles);
    // Only operations on one path time out, which imitates a folder that hangs. Everything else,
    // including the other document and the recovery folder, still works.
    vi.spyOn(userFiles, "ask").mockImplementation((operation, path, ...input) =>
      path === hanging.document.path
        ? (Promise.resolve(err(new FileOperationError("OPERATION_TIMEOUT", { path }))) as any)
        : ask(operation, ...([path, ...input] as [any])),
    );
    // Chooses the last button, however many the dialog has.
    const box = vi.spyOn(dialogs, "messageBox").mockImplementation(async ({ buttons }) => buttons.length - 1);
    for (const { window } of [hanging, other]) await run(window, "editor.write('new')");
    await Promise.all([hanging.document.save(), other.document.save()]);
    expect([contentsOf("hanging.docx")[0], contentsOf("other.docx")[0]]).toEqual(["text", "new"]);
    expect(box.mock.calls.map(([{ message }]) => message)).toEqual(["Папка не отвечает"]);
    // The copy goes to the recovery folder, so it must succeed although the folder of the document
    // doesn't respond.
    await hanging.document.writeRecoveryCopy();
    const copies = (await autoRecoverManager.store.list(() => {})).map(({ metadata }) => metadata.source);
    expect(copies).toContainEqual({ kind: "file", path: hanging.document.path });
  });

  test("leaves discarded changes out of the file", async () => {
    const editor = await openDocument("kept.docx", "old");
    await run(editor.window, "editor.write('new')");
    const dontSave = 1;
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(dontSave);
    expect([await windows.close(editor), contentsOf("kept.docx")]).toEqual([true, ["old", "png"]]);
  });

  test("exports a PDF next to the document, elsewhere after a failure, and waits for it before closing", async () => {
    const editor = await openDocument("offer.docx", "text");
    const { window } = editor;
    // The handler holds the PDF back until the test calls editor.finish, and changes the document
    // before it returns. So the window has unsaved changes only after it was told to close.
    await run(
      window,
      `void editor.api.RenderPDF.handle(async (_, ok) => {
        await new Promise((resolve) => (editor.finish = resolve));
        editor.beginToWrite("typed meanwhile");
        return ok(new TextEncoder().encode("%PDF"));
      })`,
    );
    // The first target is in a folder that doesn't exist, so writing fails and the user is asked
    // again. The second gets the extension .pdf.
    const target = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(join(folder, "gone", "offer.pdf"));
    target.mockResolvedValueOnce(join(folder, "copy"));
    // All boxes get the same answer. In the question about unsaved changes the first button saves,
    // so the text typed meanwhile reaches the file.
    const anotherPlace = 0;
    const box = vi.spyOn(dialogs, "messageBox").mockResolvedValue(anotherPlace);
    // Without void the script would wait for the export, which in turn waits for the test to call
    // editor.finish.
    await run(window, "void editor.api.ExportPDF.ask()");
    await expect.poll(() => run(window, "!!editor.finish")).toBe(true);
    const closing = windows.close(editor);
    await run(window, "editor.finish()");
    expect([await closing, readFileSync(join(folder, "copy.pdf"), "latin1")]).toEqual([true, "%PDF"]);
    expect(contentsOf("offer.docx")[0]).toBe("typed meanwhile");
    expect(target.mock.calls[0]![0].defaultPath).toBe(join(folder, "offer.pdf"));
    // The window may ask about its changes while the other dialog is still being opened.
    const questions = box.mock.calls.map(([{ message }]) => message);
    expect(questions.sort()).toEqual(["Есть несохранённые изменения", "Неверный путь к файлу"]);
  });

  describe("with recovery copies", () => {
    const store = () => join(app.path("userData"), "AutoRecover");
    // Copies that were set aside as damaged don't count as copies here.
    const keys = () => readdirSync(store()).filter((name) => !name.startsWith("damaged-"));
    const copies = () => keys().map((key) => contentsOf(join(store(), key, "document.docx")));
    // A copy counts only once its metadata.json exists. Until then the entry is false, which never
    // equals a text, and an error from a half-written archive just leads to the next attempt.
    const waitForCopy = (text: string) =>
      expect
        .poll(() =>
          keys().map(
            (key) =>
              readdirSync(join(store(), key)).includes("metadata.json") &&
              contentsOf(join(store(), key, "document.docx"))[0],
          ),
        )
        .toContain(text);
    const answerBoxes = (index: number) => vi.spyOn(dialogs, "messageBox").mockResolvedValue(index);
    // Without a payload JSON.stringify returns undefined, which the template turns into the word
    // undefined, so the endpoint is called without a value.
    const ask = async ({ window }: EditorWindow, endpoint: string, payload?: string) =>
      (await run(window, `editor.api.${endpoint}.ask(${JSON.stringify(payload)})`)) as Answer<any>;
    const statusOf = async (editor: EditorWindow) => unwrap(await ask(editor, "GetRecoveryStatus")).kind;
    const kindOfCopy = async (editor: EditorWindow) => unwrap(await ask(editor, "GetRecoveryDocument"))?.kind;

    // The picture is replaced too, so a copy that holds "inserted" proves that more than the text
    // was included. Returns only when the copy is on the disk.
    const change = async (editor: EditorWindow, text: string) => {
      await run(editor.window, `editor.insertPicture("inserted"), editor.write("${text}")`);
      await waitForCopy(text);
    };
    // Destroying a window neither asks nor saves. Closing the document afterwards waits for a copy
    // that is still being written, so callers can examine the folder immediately.
    const crash = async (editor: EditorWindow) => {
      windows.destroy(editor);
      await expect.poll(() => windows.editors).not.toContain(editor);
      await editor.document.close();
    };
    /** Runs `act`, which opens a window. Returns the window once it shows the text. */
    const opening = async (act: () => Promise<unknown>, text: string) => {
      const earlier = windows.editors;
      await act();
      // Compares with the earlier list instead of taking the last window, as other windows may
      // stay open or close meanwhile.
      const added = () => windows.editors.find((editor) => !earlier.includes(editor));
      await expect.poll(added).toBeDefined();
      await waitForText(added()!, text);
      return added()!;
    };
    /** Returns the path of a file that contains "saved", with a recovery copy that contains "unsaved". */
    const leaveCopy = async (name: string) => {
      const editor = await openDocument(name, "saved");
      await change(editor, "unsaved");
      await crash(editor);
      return editor.document.path;
    };

    beforeEach(async () => {
      await expect.poll(() => windows.editors).toEqual([]);
      // The last write of a closed window may still be running, and add a file to the folder that was just emptied.
      await expect.poll(() => rmSync(store(), { recursive: true, force: true })).toBeUndefined();
      // Short enough for copies to appear while a test polls. Some tests set ten minutes, and as
      // this is a plain property and not a mock, it has to be set again each time.
      autoRecoverManager.intervalMs = 100;
    });

    test("lets the user choose between a file and its copy, which may replace the file", async () => {
      const path = await leaveCopy("contract.docx");
      let source = await opening(() => opener.openFile(path), "saved");
      // Opening the file shows the saved version and only offers the copy. Closing the window
      // without a decision must keep the copy for the next time.
      expect([await kindOfCopy(source), await windows.close(source), keys().length]).toEqual(["pending", true, 1]);

      source = await opening(() => opener.openFile(path), "saved");
      const restore = () => opening(() => ask(source, "ResolveRecovery", "restore"), "unsaved");
      // The restored window has no changes beyond its copy, so it closes without a question and
      // leaves the copy in place.
      expect([await windows.close(await restore()), keys().length]).toEqual([true, 1]);
      const offered = { metadata: { offeredAt: expect.any(Number) } };
      // The callback fails the test if it is called, so the list must be read without a complaint.
      expect(await autoRecoverManager.store.list(expect.unreachable as () => void)).toMatchObject([offered]);

      const restored = await restore();
      // Even if the renderer reports its document as unchanged, the window stays marked as
      // changed, because the restored content is in no file of the user yet.
      await run(restored.window, "editor.api.FileStateChanged.ask(1)");
      expect(restored.window.title()).toBe("contract (восстановлено) (Изменено)");
      // Saves the restored version over the original file. The window that showed this file is
      // then closed, and the copy is no longer needed.
      vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(path);
      await restored.document.save();
      expect([windows.editors, restored.window.title(), keys()]).toEqual([[restored], "contract", []]);
      expect(contentsOf(path)).toEqual(["unsaved", "inserted"]);
    });

    test("makes only the first copy of a document without waiting for a pause in typing", async () => {
      // Ten minutes rule out a copy made by the interval, so both copies result from the changes
      // themselves.
      autoRecoverManager.intervalMs = 600_000;
      const editor = await openDocument("first words.docx", "saved");
      await run(
        editor.window,
        `editor.urgencies = []; editor.whileCapturing = async (isUrgent) => void editor.urgencies.push(isUrgent)`,
      );
      await change(editor, "first");
      await change(editor, "second");
      expect(await run(editor.window, "editor.urgencies")).toEqual([true, false]);
    });

    test("continues to make copies while the user is asked whether and where to save", async () => {
      const editor = await openDocument("asked.docx", "saved");
      await run(editor.window, "editor.write('changed')");
      // The box stays open until the test resolves this promise, which leaves time to change the
      // document in the middle of the question.
      const answer = withResolvers<number>();
      const box = vi.spyOn(dialogs, "messageBox").mockReturnValueOnce(answer.promise);
      const closing = windows.close(editor);
      await expect.poll(() => box).toHaveBeenCalled();
      // This helper waits for the copy, so the test can't get past it if copying pauses while the
      // box is open.
      await change(editor, "before the answer");
      const cancel = 2;
      answer.resolve(cancel);
      expect(await closing).toBe(false);

      const choice = withResolvers<string | null>();
      const dialog = vi.spyOn(dialogs, "saveFile").mockReturnValueOnce(choice.promise);
      const saving = editor.document.saveAs();
      await expect.poll(() => dialog).toHaveBeenCalled();
      await change(editor, "before the choice");
      choice.resolve(null);
      await saving;
    });

    test("treats a copy as outdated only if the file has all its changes, whatever the dates say", async () => {
      // Whole seconds, as the date is later compared with the one read from the file in
      // milliseconds.
      const inAnHour = Math.floor(Date.now() / 1000) + 3600;
      const findNews = async () => (await autoRecoverManager.listNew()).length;
      const findCopy = async (path: string, text: string) => {
        const opened = await opening(() => opener.openFile(path), text);
        const copy = unwrap(await ask(opened, "GetRecoveryDocument")) as { isFileChanged: boolean; savedAt?: number };
        await windows.close(opened);
        // Gives null if the file has no copy to offer, otherwise whether the file changed and
        // when.
        return copy && [copy.isFileChanged, copy.savedAt];
      };
      const path = await leaveCopy("dated.docx");
      // Now the file looks newer than its copy, but its content is still the one the copy is based
      // on. So the copy must be offered, without a claim that the file has changed.
      utimesSync(path, inAnHour, inAnHour);
      expect([await findNews(), await findCopy(path, "saved")]).toEqual([1, [false, undefined]]);
      writeFileSync(path, makeDocument("theirs"));
      utimesSync(path, inAnHour, inAnHour);
      expect(await findCopy(path, "theirs")).toEqual([true, inAnHour * 1000]);

      const editor = await openDocument("saved.docx", "old");
      await change(editor, "new");
      // The copy outlives the save, as if the application had been lost between the two steps. The
      // file contains all its changes, so the copy isn't listed as new.
      const removal = vi.spyOn(autoRecoverManager.store, "remove").mockResolvedValue(ok(false));
      await editor.document.save();
      await crash(editor);
      removal.mockRestore();
      expect([keys().length, await findNews()]).toEqual([2, 0]);
      // Opening the file offers nothing and removes the outdated copy. The one that is left
      // belongs to dated.docx.
      expect([await findCopy(editor.document.path, "new"), keys().length]).toEqual([null, 1]);
    });

    test("removes the copy when all changes have been undone", async () => {
      const editor = await openDocument("undone.docx", "saved");
      await change(editor, "undone");
      // The value with which the renderer reports that nothing is left to save.
      const saved = 1;
      await run(editor.window, `editor.api.FileStateChanged.ask(${saved})`);
      await expect.poll(keys).toEqual([]);
      // Removing the copy must not end the copying, so a later change has to produce a new one.
      await change(editor, "changed again");
    });

    test("withdraws the warning about a failed copy when the changes are undone", async () => {
      const editor = await openDocument("uncopied.docx", "saved");
      const status = () => statusOf(editor);
      // Every attempt to capture the document fails, which leads to the warning.
      await run(
        editor.window,
        `editor.whileCapturing = () => Promise.reject(new Error("busy")), editor.write("undone")`,
      );
      await expect.poll(status).toBe("error");
      const saved = 1;
      // The next attempt has already started at this point, and fails, too.
      await run(
        editor.window,
        `editor.whileCapturing = async () => {
          await editor.api.FileStateChanged.ask(${saved});
          editor.isUndone = true;
          throw new Error("busy");
        }`,
      );
      await expect.poll(() => run(editor.window, "editor.isUndone")).toBe(true);
      // Messages arrive in order, so the main process has received the failure before this request.
      await ask(editor, "FileInitInfo");
      // The failure arrived after the report that the document is unchanged. It must not bring the
      // warning back, as there is nothing left to copy.
      expect(await status()).toBe("ready");
    });

    test("saves without waiting for a copy that is being written, and writes the copy again if the save fails", async () => {
      autoRecoverManager.intervalMs = 600_000;
      const editor = await openDocument("hasty.docx", "saved");
      const begun = withResolvers<void>();
      const stopped = err(new FileOperationError("WRITE_ERROR"));
      // This copy never ends by itself, only when it is told to stop. A save that waited for it
      // would hang, and the test with it.
      vi.spyOn(ConvertedDocument.prototype, "writeCopy").mockImplementationOnce((_path, _document, _options, stop) => {
        begun.resolve();
        return new Promise((resolve) => stop!.addEventListener("abort", () => resolve(stopped)));
      });
      await run(editor.window, "editor.write('not saved')");
      await begun.promise;
      const full = err(new FileOperationError("DISK_FULL"));
      // The first save fails, so the changes are still only in the window and the stopped copy is
      // needed after all.
      vi.spyOn(ConvertedDocument.prototype, "save").mockResolvedValueOnce(full);
      const cancel = 1;
      answerBoxes(cancel);
      await editor.document.save();
      // The interval is ten minutes, so the new copy must be caused by the failed save. The mocks
      // were used up by one call each, and this copy is really written.
      await waitForCopy("not saved");
      expect(await statusOf(editor)).toBe("ready");
    });

    test("reports a full disk until a copy succeeds, which the next change starts", async () => {
      autoRecoverManager.intervalMs = 600_000;
      const full = err(new FileOperationError("DISK_FULL"));
      vi.spyOn(autoRecoverManager.store, "write").mockResolvedValueOnce(full);
      const editor = await openDocument("crowded.docx", "old");
      await run(editor.window, "editor.write('saved')");
      await expect.poll(() => statusOf(editor)).toBe("disk-full");
      await editor.document.save();
      // The successful save doesn't clear the warning, because it says nothing about whether
      // copies can be written again.
      expect([editor.document.isDirty, await statusOf(editor)]).toEqual([false, "disk-full"]);
      await change(editor, "new");
      await expect.poll(() => statusOf(editor)).toBe("ready");
    });

    test("completes a copy that is being written when the window is lost", async () => {
      const editor = await openDocument("finished.docx", "saved");
      const { store } = autoRecoverManager;
      const write = store.write.bind(store);
      const begun = withResolvers<void>();
      vi.spyOn(store, "write").mockImplementationOnce(async (...words) => {
        begun.resolve();
        // Keeps the copy unfinished while the window is destroyed below. The promise begun
        // guarantees that writing had started by then.
        await sleep(500);
        return write(...words);
      });
      await run(editor.window, "editor.write('last words')");
      await begun.promise;
      await crash(editor);
      expect(copies()).toEqual([["last words", "png"]]);
    });

    test("makes no copy if the document proves saved before the next pause in typing", async () => {
      const editor = await openDocument("saved meanwhile.docx", "saved");
      const written = vi.spyOn(autoRecoverManager.store, "write");
      const saved = 1;
      // The hook replaces itself, so only the first capture reports the document as saved while it
      // is still running. Later captures work as usual.
      await run(
        editor.window,
        `editor.whileCapturing = async () => {
          editor.whileCapturing = async () => {};
          await editor.api.FileStateChanged.ask(${saved});
          editor.isCaptured = true;
        }; editor.write("changed")`,
      );
      await expect.poll(() => run(editor.window, "editor.isCaptured")).toBe(true);
      // Messages arrive in order, so the main process has received the capture before this request.
      await ask(editor, "FileInitInfo");
      const savedAt = Date.now();
      await change(editor, "changed again");
      // The first copy ever written dates from after the report, so the capture before it was
      // dropped and not written late.
      expect(written.mock.calls[0]![0].createdAt).toBeGreaterThanOrEqual(savedAt);
    });

    test("includes unsent comments in the copy, even if the document is unchanged", async () => {
      const editor = await openDocument("commented.docx", "saved");
      // Only the comment is new, so the text of the expected copy is still "saved".
      await run(editor.window, "editor.api.UnsentCommentsChanged.ask(['half a com'])");
      await waitForCopy("saved");
      await crash(editor);
      const source = await opening(() => opener.openFile(editor.document.path), "saved");
      const copy = await opening(() => ask(source, "ResolveRecovery", "restore"), "saved");
      expect(unwrap(await ask(copy, "FileInitInfo"))).toMatchObject({ unsentComments: ["half a com"] });
      // The copy stays available, so an unchanged window closes without a dialog.
      expect([await windows.close(copy), keys()]).toMatchObject([true, { length: 1 }]);
    });

    test("removes the copy if the user keeps the saved file, unless a window shows the copy", async () => {
      const path = await leaveCopy("memo.docx");
      const source = await opening(() => opener.openFile(path), "saved");
      const copy = await opening(() => ask(source, "ResolveRecovery", "restore"), "unsaved");
      // The decision applies to the file, but another window is showing the copy. So the offer
      // disappears while the copy stays on the disk.
      expect(await ask(source, "ResolveRecovery", "saved")).toEqual(ok());
      expect([windows.editors, await kindOfCopy(source)]).toEqual([[source, copy], undefined]);
      expect(copies()).toEqual([["unsaved", "inserted"]]);

      // Both documents have copies of their own from now on.
      await change(source, "continued");
      await change(copy, "more");
      // The order of the folders says nothing about the order of the copies, hence the sorting.
      expect(
        copies()
          .map(([text]) => text)
          .sort(),
      ).toEqual(["continued", "more"]);
      for (const editor of [source, copy]) await crash(editor);

      const reopened = await opening(() => opener.openFile(path), "saved");
      expect(await ask(reopened, "ResolveRecovery", "saved")).toEqual(ok());
      // Only "continued" was a copy of this file. The other one belongs to the restored document
      // and must survive the decision.
      expect([await kindOfCopy(reopened), copies().map(([text]) => text)]).toEqual([undefined, ["more"]]);
    });

    test("restores a new document after its worker, its renderer and its window were lost", async () => {
      const editor = await opening(() => opener.openEmpty(DocumentKind.DOC), "");
      // A new document has no file that a new worker could read again, so the following copy shows
      // that it doesn't depend on the lost worker.
      killWorkers();
      await change(editor, "first");
      // As long as a window is using the copy, it isn't offered as a draft.
      expect(await autoRecoverManager.listDrafts()).toEqual([]);
      await killPages();
      await waitForText(editor, "");
      // After the loss the page starts empty and offers the copy, and the window can be closed
      // without a question because nothing has been changed since.
      expect([await kindOfCopy(editor), await windows.close(editor)]).toEqual(["pending", true]);

      const [draft] = await autoRecoverManager.listDrafts();
      expect(draft!.displayName).toBe("Новый документ (восстановлено).docx");
      const restored = await opening(() => opener.restoreCopy(draft!.key), "first");
      await run(restored.window, "editor.write('second')");
      await waitForCopy("second");
      await killPages();
      // A restored document behaves differently from the new one above: its page gets the latest
      // copy immediately instead of an empty document and an offer.
      await waitForText(restored, "second");
      expect([await kindOfCopy(restored), copies()]).toEqual(["restored", [["second", "inserted"]]]);
      await run(restored.window, "editor.write('given up')");
      const dontSave = 1;
      answerBoxes(dontSave);
      // The user has given up the changes deliberately, so the copy goes with them.
      expect([await windows.close(restored), keys()]).toEqual([true, []]);
    });

    test.each([
      ["is cut short", (path: string) => truncateSync(path, 100), "Файл повреждён"],
      ["is empty", (path: string) => truncateSync(path, 0), "Файл повреждён"],
      ["was deleted", (path: string) => rmSync(path), "Файл не найден"],
    ])("offers the copy of a file that %s instead of the file", async (name, lose, message) => {
      const path = await leaveCopy(`${name}.docx`);
      lose(path);
      const box = answerBoxes(0);
      await opener.openFile(path);
      // The restored document has no path, so a save can't write to the lost file without a choice
      // by the user.
      await expect.poll(() => windows.editors.map(({ document }) => document.path)).toEqual([""]);
      await waitForText(windows.editors[0]!, "unsaved");
      // Exactly one box is expected. It belongs to the landing window, as the file itself never
      // got a window.
      expect(box.mock.calls).toMatchObject([
        [{ message, detail: expect.stringContaining(`«${name}»`) }, windows.landing],
      ]);
    });

    test("opens a file with a damaged copy, makes new copies, and moves them with the file", async () => {
      const path = await leaveCopy("plan.docx");
      // Damages the copy while its metadata stays readable, so the problem only shows when the
      // document is needed.
      truncateSync(join(store(), keys()[0]!, "document.docx"), 100);
      const box = answerBoxes(0);
      const editor = await opening(() => opener.openFile(path), "saved");
      expect([await kindOfCopy(editor), box.mock.calls[0]![0].message]).toEqual([
        undefined,
        "Резервная копия недоступна",
      ]);
      await change(editor, "anew");
      renameSync(path, join(folder, "final.docx"));
      await expect.poll(() => editor.window.title()).toMatch("final");
      await crash(editor);
      // The copy must be found under the new path of the file, and its metadata must have the new
      // name as well.
      await expect
        .poll(() => autoRecoverManager.findFileCopy(editor.document.path))
        .toMatchObject({ payload: { metadata: { displayName: "final.docx" } } });
      await expect.poll(copies).toEqual([["anew", "inserted"]]);
    });
  });
});

/**
 * Waits if the script returns a promise, so scripts begin with void if they start something that
 * ends later.
 */
const run = (window: Window, script: string) => window.page.mainFrame.evaluate(script);

/** Returns a text document with one word and one picture. */
function makeDocument(text: string, picture = "png", picturePath = PICTURE): Uint8Array {
  // The smallest package that can be opened: the content types, the relationship that points to
  // the main part, and the main part itself. The text is inserted without escaping, so it must not
  // contain characters such as & or <. The picture is plain text, which is enough to compare its
  // bytes.
  const type = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  const relationship = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
  const parts = {
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="${type}"/></Types>`,
    "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="${relationship}" Target="word/document.xml"/></Relationships>`,
    "word/document.xml": `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:body></w:document>`,
    [picturePath]: picture,
  };
  const writer = new ArchiveWriter();
  // The pieces of all parts must be produced before finish is called, as the directory of a ZIP
  // archive follows its entries and lists them.
  const pieces = Object.entries(parts).flatMap(([path, text]) => [...writer.add(path, [Buffer.from(text)])]);
  return Buffer.concat([...pieces, ...writer.finish()]);
}
