/*
 * Runs documents through real windows, files and a conversion worker, and checks what ends up on
 * disk. The setup builds the worker and a small page whose editor is driven by scripts, then binds
 * a configuration that points to both. A test opens a file, edits it in the page, disturbs
 * something, such as the page, the worker or the file itself, and reads the saved package back.
 * Folder, settings and window manager are shared by the tests, so each one uses file names of its
 * own. System dialogs are replaced by prepared answers.
 */
import { execFile } from "node:child_process";
import { readdirSync, readFileSync, renameSync, symlinkSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { DocumentKind } from "@zorvy/constants";
import { ArchiveReader, ArchiveWriter } from "@zorvy/core-contracts";
import { app, dialogs, type Window } from "@zorvy/desktop-shell";
import { prepareWindows, temporaryFolder, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { sleep, unwrap, withResolvers } from "@zorvy/utils";
import { build } from "vite";
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { bindDesktopConfig } from "../../components/config/desktopConfig.ts";
import { FileSystem } from "../../components/fileSystem/FileSystem.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import { type EditorWindow, WindowManager } from "../WindowManager/WindowManager.ts";
import { documentRoad } from "./documentRoad.ts";
import documentBridge from "./testing/documentBridge.ts?script";
import testEditor from "./testing/testEditor.ts?script";

/**
 * Holds a reason where windows can't be shown, and then the whole suite is skipped.
 */
const reason = whyNoWindows();
/**
 * Six levels up from FileManager: manager, main, src, desktop, packages, and the folder that holds
 * packages.
 */
const root = join(import.meta.dirname, "../../../../../..");

describe.skipIf(reason)("a document in its window", () => {
  const folder = temporaryFolder();
  const settings = new SettingsManager(join(folder, "settings"));
  const windows = new WindowManager(settings);
  let opener: DocumentOpener;

  beforeAll(async () => {
    const outDir = join(root, "node_modules/.cache/test-conversion");
    // The worker's bundle and the page's files don't depend on each other, so they are prepared
    // side by side. Both must exist before the first document is opened.
    await Promise.all([
      build({
        configFile: join(root, "scripts/build/node.config.ts"),
        logLevel: "error",
        build: { ssr: join(root, "src/conversion/conversion.ts"), outDir, emptyOutDir: true },
      }),
      prepareWindows(app, {
        "page.html": '<!doctype html><script src="page.js"></script>',
        "page.js": `${testEditor}()`,
      }),
    ]);
    // One page serves the landing window and both kinds of document.
    const page = { page: "page.html", bridgeScript: documentBridge };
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
      fileConversionEntry: join(outDir, "conversion.js"),
    });
    opener = new DocumentOpener(windows, documentRoad(settings));
  });

  beforeEach(() => {
    vi.spyOn(console, "log").mockImplementation(() => {});
    vi.spyOn(console, "error").mockImplementation(() => {});
  });
  // Restoring the mocks matters as much as removing the windows: a dialog answer set for one test
  // would otherwise still be given in the next.
  afterEach(() => {
    for (const editor of windows.editors) windows.destroy(editor);
    vi.restoreAllMocks();
  });

  /** Opens a file with this text and answers its window, once the page has the text. */
  const openDocument = async (name: string, text: string): Promise<EditorWindow> => {
    const path = join(folder, name);
    writeFileSync(path, makeDocument(text));
    await opener.openFile(path);
    // The window opened last is taken to be the last in the list.
    const editor = windows.editors.at(-1)!;
    // Without this wait, a test could write into a page that has not received its document yet.
    await waitForText(editor, text);
    return editor;
  };
  // Polled, because the page gets its text some time after it was opened or reloaded.
  const waitForText = ({ window }: EditorWindow, text: string) =>
    expect.poll(() => run(window, "editor.open()")).toBe(text);
  // Ends the page processes of all windows at once. SIGKILL can't be handled, so a page has no
  // chance to save or report anything.
  const killPages = async () => {
    for (const { pid, type } of await app.processMetrics()) if (type === "renderer") process.kill(pid, "SIGKILL");
  };
  // Answers the first text run and the picture as a pair. The picture is undefined if the package
  // has none, while a missing document part makes the test fail.
  const contentsOf = (name: string) => {
    const archive = unwrap(ArchiveReader.open(readFileSync(join(folder, name))));
    const [text, picture] = ["word/document.xml", "word/media/image.png"].map((path) => {
      const entry = archive.entries.find((entry) => entry.path === path);
      return entry && Buffer.from(unwrap(archive.read(entry))).toString();
    });
    return [/<w:t>(.*?)<\/w:t>/.exec(text!)![1], picture];
  };

  test("a document is saved into its file, and a page that is lost comes back with what was saved", async () => {
    const { window, document } = await openDocument("report.docx", "first");
    // The target is relative to the link's own folder, so reading link.docx reads whatever file
    // report.docx names at that moment.
    symlinkSync("report.docx", join(folder, "link.docx"));
    expect(window.title()).toBe("report");
    await run(window, "editor.write('second')");
    expect([window.title(), document.isDirty]).toEqual(["report (Изменено)", true]);
    await document.save();
    expect([window.title(), document.isDirty, contentsOf("link.docx")]).toEqual(["report", false, ["second", "png"]]);

    // This text exists in the page alone. After the page is killed, the document must return with
    // the last saved text and count as unchanged.
    await run(window, "editor.write('never saved')");
    await killPages();
    await waitForText({ window, document }, "second");
    expect(document.isDirty).toBe(false);
    // Saving once more shows that the reloaded page is still connected to its file, and that the
    // picture has survived.
    await run(window, "editor.write('third')");
    await document.save();
    expect(contentsOf("report.docx")).toEqual(["third", "png"]);
  });

  test("a page that is lost while the user chooses a file comes back with what went into that file", async () => {
    const editor = await openDocument("original.docx", "first");
    await run(editor.window, "editor.write('second')");
    // Carries what the reloaded page received out of the dialog's mock to the final check.
    const served = withResolvers<unknown>();
    vi.spyOn(dialogs, "saveFile").mockImplementationOnce(async () => {
      // The listener is attached before the kill, so that the event of the reloaded page can't be
      // missed.
      const reloaded = new Promise<void>((resolve) => editor.window.page.on("document-ready", resolve));
      await killPages();
      await reloaded;
      // Not awaited here, since the text might not come before the dialog is answered. The race
      // below limits the wait to one second.
      const text = run(editor.window, "editor.open()");
      // Time for the page to get the wrong document.
      await Promise.race([text, sleep(1000)]);
      // Resolving with a promise adopts it, so the check at the end sees the text even if it
      // arrives after the dialog has closed.
      served.resolve(text);
      return join(folder, "chosen.docx");
    });
    await editor.document.saveAs();
    // The file opened at first still holds "first", so "second" shows that the page got the
    // contents being saved, not the old file.
    expect([await served.promise, editor.window.title()]).toEqual(["second", "chosen"]);
  });

  test("a lost worker comes back with the same file, and changes of others are not lost unasked", async () => {
    const { window, document } = await openDocument("shared.docx", "ours");
    writeFileSync(join(folder, "new"), makeDocument("theirs", "other picture"));
    // Renaming puts a different file in the same place, instead of rewriting the one that was
    // opened.
    renameSync(join(folder, "new"), document.path);
    // Looks among this process's own children by their full command line. Exactly one may match:
    // Number ignores the trailing line break, but two lines would give NaN.
    const { stdout } = await promisify(execFile)("pgrep", ["-P", `${process.pid}`, "-f", "File Converter"]);
    process.kill(Number(stdout), "SIGKILL");
    const readPicture = () => run(window, "editor.readAsset(0)");
    // The new worker must still deliver the picture of the file as it was opened, not the "other
    // picture" that now lies at its path.
    await expect.poll(readPicture).toEqual([...Buffer.from("png")]);

    // Positions of the buttons in the message box, counted from 0.
    const answers = { cancel: 2, overwrite: 1 };
    const box = vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(answers.cancel);
    await run(window, "editor.write('ours, too')");
    await document.save();
    // Cancelling leaves the other program's file as it is and the document unsaved.
    expect([contentsOf("shared.docx"), document.isDirty]).toEqual([["theirs", "other picture"], true]);
    box.mockResolvedValueOnce(answers.overwrite);
    await document.save();
    // Overwriting brings back our picture together with our text.
    expect([contentsOf("shared.docx"), document.isDirty]).toEqual([["ours, too", "png"], false]);
    // Changes the file's times but not its contents. The next save must go through without a
    // question, which is why two messages are expected below and not three.
    utimesSync(document.path, 1, 1);
    await run(window, "editor.write('ours')");
    await document.save();
    expect(contentsOf("shared.docx")).toEqual(["ours", "png"]);
    expect(box.mock.calls.map(([{ message }]) => message)).toEqual(Array(2).fill("Файл изменён кем-то ещё"));
  });

  test("a file is followed to its new name", async () => {
    const { window, document } = await openDocument("before.docx", "text");
    renameSync(document.path, join(folder, "after.docx"));
    // The title shows that the rename has been noticed; saving earlier could still aim at the old
    // name.
    await expect.poll(() => window.title()).toBe("after");
    await run(window, "editor.write('new text')");
    await document.save();
    expect(contentsOf("after.docx")).toEqual(["new text", "png"]);
    // Saving must not bring the old name back.
    expect(readdirSync(folder)).not.toContain("before.docx");
  });

  test("a file is not followed into the backup of a program that replaces it", async () => {
    const { document } = await openDocument("replaced.docx", "ours");
    const { path } = document;
    // Kept before the spy replaces it, so that the mock can do the real lookup without being
    // counted as another look.
    const lookUp = FileSystem.fileExists;
    // The other program puts its file in place just after the watcher has found the place empty.
    const looks = vi.spyOn(FileSystem, "fileExists").mockImplementationOnce(async () => {
      // The lookup finishes before the file is written, so its answer is already outdated when the
      // caller gets it.
      const exists = await lookUp(path);
      writeFileSync(path, makeDocument("theirs"));
      return exists;
    });
    renameSync(path, `${path}~`);
    // Waits until a later look finds the new file. Checking the path sooner could pass before the
    // rename was dealt with.
    await expect.poll(() => looks.mock.settledResults.at(-1)?.value).toBe(true);
    expect(document.path).toBe(path);
  });

  test("a new document closes as the user answers", async () => {
    await opener.openEmpty(DocumentKind.DOC);
    const editor = windows.editors.at(-1)!;
    const { window } = editor;
    await waitForText(editor, "");
    await run(window, "editor.write('a word')");
    expect(window.title()).toBe("Новый документ (Изменено)");
    const answers = { save: 0, cancel: 2 };
    // The first question is answered with cancel, and later ones with save.
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(answers.cancel).mockResolvedValue(answers.save);
    expect(await windows.close(editor)).toBe(false);
    // Null stands for a file dialog that was dismissed. The window must then stay open, although
    // the user chose to save.
    const target = vi.spyOn(dialogs, "saveFile").mockResolvedValueOnce(null);
    expect(await windows.close(editor)).toBe(false);
    // The chosen name has no extension, yet the file is expected as named.docx, with the default
    // one from the configuration.
    target.mockResolvedValueOnce(join(folder, "named"));
    expect(await windows.close(editor)).toBe(true);
    // A new document never had a picture, hence undefined.
    expect(contentsOf("named.docx")).toEqual(["a word", undefined]);
  });

  test("changes that the user gives up stay out of the file", async () => {
    const editor = await openDocument("kept.docx", "old");
    await run(editor.window, "editor.write('new')");
    const dontSave = 1;
    vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(dontSave);
    // The window closes, and the file keeps its old text.
    expect([await windows.close(editor), contentsOf("kept.docx")]).toEqual([true, ["old", "png"]]);
  });
});

/**
 * Answers a promise of the script's value, so a script may also return a promise, as a load does.
 */
const run = (window: Window, script: string) => window.page.mainFrame.evaluate(script);

/** A text document with a word and a picture. */
function makeDocument(text: string, picture = "png"): Uint8Array {
  const type = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
  const relationship = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";
  const parts = {
    "[Content_Types].xml": `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="${type}"/></Types>`,
    "_rels/.rels": `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="${relationship}" Target="word/document.xml"/></Relationships>`,
    "word/document.xml": `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:body></w:document>`,
    "word/media/image.png": picture,
  };
  // The text goes into the XML as it stands, so it must not contain characters such as & or <. The
  // picture is plain text too, which makes its bytes easy to compare.
  const writer = new ArchiveWriter();
  // Spreading runs each addition to its end, so all entries are written before the archive is
  // finished.
  const pieces = Object.entries(parts).flatMap(([path, text]) => [...writer.add(path, [Buffer.from(text)])]);
  return Buffer.concat([...pieces, ...writer.finish()]);
}
