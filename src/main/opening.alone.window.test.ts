/*
 * Holds back the command that opens a whole file, so that the tests can look at and use a window
 * while only its beginning is shown. The gate is the shared promise `rest`: `begin` renews it,
 * opens a file and waits for the first page or cells, and `finish` or a test itself releases it.
 * In between, the tests type, click, save or close, and afterwards they compare the picture, the
 * focus or the saved file. One application serves them all, so its list of errors is shared too.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { serveConversion } from "@zorvy/conversion";
import type { WorkerRequest } from "@zorvy/desktop-ipc";
import { app, dialogs, type WorkerParent } from "@zorvy/desktop-shell";
import { findWindowProblem, shareRendererProcess, simulateSecondLaunch } from "@zorvy/desktop-shell/testing";
import { withResolvers } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import {
  DrivenApplication,
  DrivenWindow,
  DrivenWorkbook,
  makeFormattedWorkbook,
  packBody,
  waitFor,
} from "./testing/index.ts";

const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
/**
 * The same list builds the document and serves as the expected content of the saved file.
 */
const texts = Array.from({ length: 1000 }, (_, index) => `Пункт ${index}. ${"Стороны договорились. ".repeat(6)}Всё.`);
/**
 * The page size is in twentieths of a point, so 9000 by 7000 gives small pages of 450 by 350
 * points.
 */
const firstSection = `<w:p><w:pPr><w:sectPr xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">
  <w:headerReference w:type="default" r:id="header"/><w:pgSz w:w="9000" w:h="7000"/></w:sectPr></w:pPr></w:p>`;

/** Returns a document whose first section, with small pages and a header, ends far after the first screen. */
function makeContract(end = ""): Uint8Array {
  // The section's properties stand in a paragraph before number 900, so paragraphs 0 to 899 belong
  // to the first section. Its page size and header are therefore only known far behind the first
  // screen.
  const body = texts.map((text, index) => (index === 900 ? firstSection : "") + paragraph(text)).join("");
  return packBody(body + end, { header: paragraph("Договор") });
}

/**
 * Reads the paragraphs of a saved file as plain text. The space or bracket after the tag's name
 * keeps longer names, such as that of the paragraph properties, from matching. Paragraphs without
 * text, like the one that carries the section, are dropped.
 */
const textsOf = (path: string) =>
  [...strFromU8(unzipSync(readFileSync(path))["word/document.xml"]!).matchAll(/<w:p[ >].*?<\/w:p>/g)]
    .map(([xml]) => xml.replace(/<.*?>/g, ""))
    .filter(Boolean);

/** The sheet was last scrolled far below its frozen rows. */
const views = `<sheetViews><sheetView workbookViewId="0"><pane ySplit="2" topLeftCell="A4001" state="frozen"/>
  <selection pane="bottomLeft" activeCell="B4003" sqref="B4003"/></sheetView></sheetViews>`;

const FIRST_PAGE = `document.querySelector(".zrv-page canvas")`;

const FIRST_CELLS = `document.querySelector(".zrv-grid canvas")`;

describe.skipIf(findWindowProblem())("a long document whose first page is visible before the rest is loaded", () => {
  let application: DrivenApplication;
  // Replaced for each opened file. The worker reads the variable when the command arrives, so it
  // waits for the promise of the current test.
  let rest = withResolvers<void>();
  let files = 0;

  /** A worker that doesn't receive the command to open the whole file until the test allows it. */
  const serveLate = (parent: WorkerParent) =>
    serveConversion({
      ...parent,
      // Only the "open" command waits. Other events reach the listener at once, even while an
      // earlier "open" is still held back.
      on: (name, listener: (...events: any[]) => void) =>
        parent.on(name, async (...events: any[]) => {
          if ((events[0]?.data as WorkerRequest | undefined)?.method === "open") await rest.promise;
          listener(...events);
        }),
    });

  beforeAll(async () => {
    shareRendererProcess();
    application = await DrivenApplication.start({
      fileConversionEntry: undefined,
      // Hands over a function in place of the path of a built worker, which is what lets the test
      // put its gate in between.
      loadConversion: async () => serveLate,
    });
  });

  // Opens a file in a new window and returns as soon as its beginning is visible, with the rest
  // still held back. The caller must release the gate if it needs the whole file.
  async function begin(file = makeContract(), extension = "docx") {
    const path = join(application.folder, `${++files}.${extension}`);
    writeFileSync(path, file);
    // Must come before the launch, because the promise of an earlier test may already be resolved
    // and would let the file load completely.
    rest = withResolvers();
    // The window of the previous test may still be closing.
    const earlier = new Set(app.windows());
    await simulateSecondLaunch(app, [path]);
    const find = () => app.windows().find((window) => !earlier.has(window));
    const window = new DrivenWindow(await waitFor("the window", find));
    onTestFinished(() => window.close());
    // The canvas of a document page carries its text, so it counts only when it has some. For a
    // sheet, the canvas itself is enough.
    const hasBegun = extension === "docx" ? `${FIRST_PAGE}?.textContent` : `!!${FIRST_CELLS}`;
    await waitFor("the first page", () => window.evaluate(hasBegun).catch(() => false));
    // Proves that the gate works. Without this check, the tests could pass on a file that had
    // loaded completely.
    expect(await window.isReady()).toBe(false);
    const finish = async () => {
      rest.resolve();
      await waitFor("the rest", () => window.isReady());
    };
    return { path, window, finish };
  }

  test("the first page is final and neither changes nor moves when the rest is loaded", async () => {
    const { window, finish } = await begin();
    await window.wheel(".zrv-page:first-child", { y: 120 });
    await window.waitFor(`document.querySelector("article").scrollTop === 120`);
    expect(await window.evaluate(`${FIRST_PAGE}.textContent`)).toMatch(/^Пункт 0\./);
    // Notes the position, opacity and pixels of the first page in each frame. Equal states fall
    // together in the set, so a single entry at the end means that nothing changed, not even for
    // one frame.
    await window.evaluate(`{
      window.looks = new Set();
      const look = () => {
        const canvas = ${FIRST_PAGE};
        looks.add(JSON.stringify([canvas?.getBoundingClientRect(), canvas?.style.opacity, canvas?.toDataURL()]));
        requestAnimationFrame(look);
      };
      look();
    }`);
    await finish();
    // The layout of the whole document could still move the page, so the result is read only after
    // it.
    await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
    expect(await window.evaluate("looks.size")).toBe(1);
  });

  test("keys and clicks are applied in order afterwards, and a save among them writes the whole document", async () => {
    const { path, window, finish } = await begin();
    await window.click(".zrv-toolbar");
    await window.type("Нач");
    // This click falls between "Нач" and "ало". The word must still come out whole, so a click on
    // the scroll bar may not move the caret.
    const pane = await window.find("article");
    // The upper end of its scroll bar.
    await window.click({ x: pane.x + pane.width - 5, y: pane.y + 5 });
    // The "x" is removed again by Backspace, which leaves "Начало" as a paragraph of its own
    // before the old first one. After Mod+End, the composed "é" goes to the end of the last
    // paragraph.
    await window.type("ало\nx");
    await window.press("Backspace", "Mod+End");
    await window.compose("´");
    await window.insertText("é");
    // To the right of the first line, which is "Начало" by then.
    const { x, y, width } = await window.find(".zrv-page:first-child");
    await window.click({ x: x + width - 20, y: y + 105 });
    await window.type("!");
    // The save stands before the search in the queue, so the text typed after Mod+KeyF must go to
    // the search field and not into the document.
    await window.press("Mod+KeyS", "Mod+KeyF");
    await window.type("Пункт 7");
    // The save is still waiting, so the file on disk has its old content.
    expect(textsOf(path)).toEqual(texts);
    await finish();
    await expect.poll(() => textsOf(path)).toEqual(["Начало!", ...texts.slice(0, -1), `${texts.at(-1)}é`]);
    expect(await window.evaluate("document.activeElement.value")).toBe("Пункт 7");
  });

  test("a field with its own input receives keys immediately and keeps the focus", async () => {
    const { path, window, finish } = await begin();
    const field = "input[data-zorvy-devtools]";
    await window.evaluate(`{
      const field = document.body.appendChild(document.createElement("input"));
      field.dataset.zorvyDevtools = "";
      field.style.cssText = "position: fixed; inset: 0 auto auto 0; z-index: 5000";
    }`);
    await window.click(field);
    await window.type("abc");
    // The caret moves between "b" and "c", and Backspace removes the "b". The later "d" lands at
    // the same place and gives "adc", which shows that loading left both the focus and the caret
    // alone.
    await window.press("ArrowLeft", "Backspace");
    expect(await window.evaluate("document.activeElement.value")).toBe("ac");
    await finish();
    await window.type("d");
    expect(await window.evaluate("document.activeElement.value")).toBe("adc");
    await window.press("Mod+KeyS");
    expect(textsOf(path)).toEqual(texts);
  });

  test("a window that is closed while keys are waiting asks the user, and saves them with the whole document", async () => {
    const { path, window } = await begin();
    // Answers the question by the position of the button that saves, as a user's click would.
    const ask = vi.spyOn(dialogs, "messageBox").mockImplementation(async ({ buttons }) => buttons.indexOf("Сохранить"));
    onTestFinished(() => ask.mockRestore());
    const title = window.window.title();
    await window.type("Да");
    // The title changes although the typed text is still waiting, so the window already counts as
    // changed when it is closed.
    await waitFor("the mark of changes", () => window.window.title() !== title);
    window.window.close();
    await waitFor("the question", () => ask.mock.calls.length);
    // Released only after the question has appeared, so the question can't depend on the rest of
    // the file.
    rest.resolve();
    await waitFor("the end of the window", () => window.window.isDestroyed());
    expect(textsOf(path)).toEqual([`Да${texts[0]}`, ...texts.slice(1)]);
  });

  test("an unchanged window closes at once, and its file isn't changed", async () => {
    const file = makeContract();
    const { path, window } = await begin(file);
    await window.press("Mod+KeyW");
    // The gate stays shut in this test, so the window has to close without waiting for the whole
    // file.
    await waitFor("the end of the window", () => window.window.isDestroyed());
    expect(readFileSync(path).equals(file)).toBe(true);
    // While closing, the renderer may log that the connection to its worker has ended.
    expect(application.errors.splice(0).filter((text) => !text.includes("channel closed"))).toEqual([]);
  });

  test("if a file turns out to be damaged after its beginning, an error message is shown", async () => {
    // The unclosed paragraph stands at the very end, so the first page can be shown before the
    // damage is found.
    const { window } = await begin(makeContract("<w:p>"));
    await window.type("Да");
    rest.resolve();
    await expect.poll(() => application.errors.splice(0)).toContainEqual(expect.stringContaining("Файл повреждён"));
    await waitFor("the end of the window", () => window.window.isDestroyed());
  });

  describe("a long sheet", () => {
    const beginSheet = async () => {
      const begun = await begin(await makeFormattedWorkbook(10_000, 50, views), "xlsx");
      // The canvas exists before its cells are drawn, so the mark of the first screen is awaited
      // as well.
      await begun.window.waitFor(`performance.getEntriesByName("workbook-first-screen").length`);
      return begun;
    };

    test("shows the cells at its last scroll position, and they don't change when the rest is loaded", async () => {
      const { window, finish } = await beginSheet();
      // Joins the pixels of all the grid's canvases into one string. It is kept in the page and
      // compared there after loading.
      const look = `Array.from(document.querySelectorAll(".zrv-grid canvas"), (canvas) => canvas.toDataURL()).join()`;
      await window.evaluate(`void (window.beginning = ${look})`);
      await finish();
      expect(await window.evaluate(`beginning === ${look}`)).toBe(true);
    });

    test("applies keys and clicks after it has loaded completely", async () => {
      const { window, finish } = await beginSheet();
      // The file names B4003 as its active cell, so the "5" belongs there. The click then selects
      // the second sheet, whose cell A1 gets the "7".
      await window.type("5");
      await window.press("Enter");
      await window.click("[data-sheet='1']");
      await window.type("7");
      await window.press("Enter");
      await finish();
      const workbook = await DrivenWorkbook.of(window);
      expect(await workbook.cell("B4003")).toMatchObject({ v: { v_: "5" } });
      expect(await workbook.cell("A1", 1)).toMatchObject({ v: { v_: "7" } });
    });
  });
});
