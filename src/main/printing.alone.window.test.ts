/*
 * Tests the whole path of a print: the window starts it, a hidden page creates a PDF, a helper
 * process shows the dialog, and the job reaches a test printer. The tests share one application
 * and one printer. After each of them, extra windows are closed, and no hidden page, temporary
 * file or process may remain. The last test stops the print server and nothing starts it again, so
 * it has to stay last.
 */
import { execFile, execFileSync } from "node:child_process";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { app, printers } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { fromBase64, unwrap } from "@zorvy/utils";
import { strFromU8, strToU8, unzipSync, zipSync } from "fflate";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import {
  addPicture,
  DrivenApplication,
  DrivenDocument,
  DrivenPrintDialog,
  type DrivenWindow,
  makeDocument,
  TestPrinter,
} from "./testing/index.ts";

const DOT = fromBase64("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==");

// The printer is only asked about if windows can be opened at all. A reason from either check
// skips the whole group.
describe.skipIf(findWindowProblem() ?? TestPrinter.whyUnavailable())("printing", () => {
  let application: DrivenApplication;
  let printer: TestPrinter;
  let files = 0;

  beforeAll(async () => {
    application = await DrivenApplication.start();
    printer = new TestPrinter();
    await printer.start();
  });
  afterAll(() => printer.stop());
  afterEach(async () => {
    // Closes everything but the first window. For the tests that end in the middle of a print,
    // this is the step under test.
    for (const window of application.windows.slice(1)) await window.close();
    await expect.poll(leftovers).toEqual([]);
    // Takes the errors out of the list while checking it, so that they can't fail the next test.
    // Expected ones have already been removed by expectErrorDialog.
    expect(application.errors.splice(0)).toEqual([]);
  });

  const open = async (): Promise<[DrivenWindow, string]> => {
    const path = join(application.folder, `договор ${++files}.docx`);
    writeFileSync(path, makeContract());
    return [unwrap(await application.open(path)), path];
  };
  const hiddenPages = () => app.windows().filter(({ isOffscreen }) => isOffscreen);
  /**
   * Returns everything that a print creates and must remove. The helper and its browser are recognized by their folder.
   * Listing the processes takes long on a busy computer, so the application must not wait for it.
   */
  const leftovers = async () => {
    // With these options, pgrep searches whole command lines and prints the process number before
    // each. It exits with an error if nothing matches, which rejects the promise and is turned
    // into an empty list below.
    const listed = promisify(execFile)("pgrep", ["-af", join(application.folder, "zorvy-print-")]);
    const processes = await listed.then(
      ({ stdout }) => stdout.match(/.+/g) ?? [],
      () => [],
    );
    // Each leftover is returned as text, so a failed check names what was not removed.
    return [
      ...hiddenPages().map(() => "a hidden page"),
      ...readdirSync(application.folder).filter((name) => name.startsWith("zorvy-print-")),
      ...processes,
    ];
  };
  const expectErrorDialog = () =>
    expect.poll(() => application.errors.splice(0)).toEqual([expect.stringContaining("Не удалось напечатать")]);

  test("the chosen pages are printed with their current changes, which stay unsaved", async () => {
    const [opened, path] = await open();
    const window = await DrivenDocument.of(opened);
    // Kept from before the changes, to show at the end that printing saved nothing and that the
    // title differs once the document has changed.
    const [file, title] = [readFileSync(path), window.window.title()];
    await window.select("|Цена");
    await window.type("Новая ");
    const picture = join(application.folder, "dot.png");
    writeFileSync(picture, DOT);
    await window.pickFiles(() => window.choose("insert", "insertPicture", "insertPictureFromFile"), picture);
    await expect.poll(() => window.text()).toContain("Новая ◻");
    await window.press("Mod+KeyP");
    const dialog = await DrivenPrintDialog.find();
    // A page number after the last page is refused, and the dialog stays open.
    await dialog.press("2", "minus", "5", "Return");
    // Turns the refused range 2-5 into 2-3 and asks for two copies. That gives four sheets: pages
    // 2, 3, 2 and 3.
    await dialog.press("BackSpace", "3", "Tab", "2", "Return");

    const printed = await printer.takeJob(join(application.folder, "printed.pdf"));
    const ask = (program: string, ...words: string[]) => execFileSync(program, words, { encoding: "utf8" });
    // pdftotext ends a page with a form feed, so the last piece after splitting is empty and is
    // dropped.
    const pages = ask("pdftotext", printed, "-").split("\f").slice(0, -1);
    expect(pages.map((text) => text.match(/\S+/g)!.join(" "))).toEqual([
      "Предмет",
      "Новая Цена",
      "Предмет",
      "Новая Цена",
    ]);
    // The first column of the list is the page number. Each printed page has one picture: page 2
    // has it from the start, and page 3 got it above.
    expect(
      ask("pdfimages", "-list", printed)
        .match(/^ +\d+(?= +\d+ image)/gm)
        ?.map(Number),
    ).toEqual([1, 2, 3, 4]);
    // The page size is in points. 8391 by 11906 twips are about 419.6 by 595.3 points, and the
    // pattern leaves some room for rounding.
    expect(ask("pdfinfo", printed)).toMatch(/Page size: +4[12]\d\S* x 59\d/);
    expect(readFileSync(path).equals(file)).toBe(true);
    expect(window.window.title()).not.toBe(title);
  });

  test("a second print command opens no second dialog, the first dialog stays in front of its document, and cancelling prints nothing", async () => {
    const [window] = await open();
    const jobs = await printer.countJobs();
    await window.press("Mod+KeyP", "Mod+KeyP");
    const dialog = await DrivenPrintDialog.find();
    await expect.poll(() => dialog.isInFront()).toBe(true);
    // The dialog belongs to the helper process, so none of the application's own windows has the
    // focus.
    await expect.poll(() => app.focusedWindow()).toBeNull();
    // The listener is added before the focus changes, or the event could be missed.
    const covered = new Promise((resolve) => app.on("window-focus", resolve));
    window.window.focus();
    await covered;
    await expect.poll(() => dialog.isInFront()).toBe(true);
    await window.press("Mod+KeyP");
    await dialog.press("Escape");
    await expect.poll(leftovers).toEqual([]);
    expect([await DrivenPrintDialog.all(), await printer.countJobs()]).toEqual([[], jobs]);
  });

  // The stages of a print in the order in which they are reached. The short interval is needed
  // because the early ones can pass quickly.
  test.each([
    ["the hidden page creates the PDF", () => expect.poll(hiddenPages, { interval: 5 }).toHaveLength(1)],
    [
      "the helper starts",
      () => expect.poll(async () => (await leftovers()).join(), { interval: 5 }).toContain("printHelper"),
    ],
    ["the dialog is open", () => DrivenPrintDialog.find()],
  ])("a window that closes while %s leaves no files or processes", async (_, reachStage) => {
    // The test ends as soon as the stage is reached. Closing the window and looking for leftovers
    // is done by afterEach.
    const [window] = await open();
    await window.press("Mod+KeyP");
    await reachStage();
  });

  test("a printer that refuses jobs is listed as such, and the user is told that nothing was printed", async () => {
    const tell = (command: string) => execFileSync(`/usr/sbin/${command}`, ["Paper"]);
    const stateAfter = async (command: string) => {
      tell(command);
      return (await printers.list()).map(({ name, state }) => `${name} ${state}`);
    };
    expect(await stateAfter("cupsdisable")).toEqual(["Paper paused"]);
    // The printer is now both paused and refusing jobs, and the refusal is what the list shows.
    expect(await stateAfter("cupsreject")).toEqual(["Paper refusing"]);
    try {
      const [window] = await open();
      await window.press("Mod+KeyP");
      await (await DrivenPrintDialog.find()).press("Return");
      await expectErrorDialog();
    } finally {
      tell("cupsaccept");
      expect(await stateAfter("cupsenable")).toEqual(["Paper ready"]);
    }
  });

  test("if a hidden renderer is killed, an error message is shown", async () => {
    const [window] = await open();
    // Watches for new windows before the print starts, so that the hidden page is caught and
    // crashed as soon as its document is ready. The returned function ends the watch, or windows
    // of later tests would crash too.
    const end = app.on("window-created", ({ page }) =>
      page.on("document-ready", async () => (await page.open()).session.tell("Page.crash")),
    );
    await window.press("Mod+KeyP");
    await expectErrorDialog().finally(end);
  });

  test("if a helper is killed while its browser starts, an error message is shown", async () => {
    const [window] = await open();
    await window.press("Mod+KeyP");
    // This text in a command line shows that the browser of the helper has been started.
    await expect.poll(async () => (await leftovers()).join(), { interval: 5 }).toContain("user-data-dir");
    const helper = (await leftovers()).find((line) => line.includes("printHelper"))!;
    // A line starts with the process number, and parseInt stops at the space after it.
    process.kill(Number.parseInt(helper, 10), "SIGKILL");
    await expectErrorDialog();
  });

  test("if the print server stops while the dialog is open, an error message is shown, and without a server a PDF is offered", async () => {
    const [window] = await open();
    await window.press("Mod+KeyP");
    const dialog = await DrivenPrintDialog.find();
    await printer.stop();
    await dialog.press("Return");
    await expectErrorDialog();

    // Set in advance as the path for the file, so that the PDF ends up where the last line looks
    // for it.
    application.chosenPath = join(application.folder, "instead.pdf");
    const offer = '[data-testid="desktop-print-save-pdf"]';
    // The window receives no keys until it knows that the message box has closed and the failed print has ended.
    await expect.poll(() => window.press("Mod+KeyP").then(() => window.textOf(offer))).toBeDefined();
    await window.click(offer);
    await expect.poll(() => readdirSync(application.folder)).toContain("instead.pdf");
  });
});

/** Returns a document with four A5 pages that contain a word each, and a picture on the second one. */
function makeContract(): Uint8Array {
  const document = addPicture(makeDocument(["Стороны", "Предмет", "Цена", "Подписи"]), "Предмет", DOT);
  const parts = unzipSync(document);
  // The break is inserted between neighbouring paragraphs, so the first one gets none and four
  // paragraphs fill four pages. In the second replacement, $& puts the matched end tag back after
  // the page size.
  const body = strFromU8(parts["word/document.xml"]!)
    .replaceAll("</w:p><w:p>", "</w:p><w:p><w:pPr><w:pageBreakBefore/></w:pPr>")
    .replace("</w:body>", '<w:sectPr><w:pgSz w:w="8391" w:h="11906"/></w:sectPr>$&');
  return zipSync({ ...parts, "word/document.xml": strToU8(body) });
}
