/*
 * Drives one application through real windows and checks what typing, clicking, scrolling and
 * saving do to a document. Each test writes a small file from XML snippets, opens it in its own
 * window and compares the text that the window reports, in which a bar marks the caret, brackets
 * the selection and ¶ the end of a paragraph. The application is shared by all tests, so its list
 * of errors and the numbering of files continue from test to test.
 */
import { execFile } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { TestApiRequest } from "@zorvy/constants";
import { findWindowProblem, waitForKeyboard } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { strFromU8, unzipSync } from "fflate";
import { beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { DrivenApplication, DrivenDocument, packBody, waitFor } from "./testing/index.ts";

const run = promisify(execFile);
/**
 * The text goes into the XML as it is, so it must not contain characters such as < or &. Spaces at
 * its ends are kept, and further runs can follow it.
 */
const p = (text: string, properties = "", more = "") =>
  `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t xml:space="preserve">${text}</w:t></w:r>${more}</w:p>`;
/**
 * The grid has two columns, so each row should have two texts.
 */
const table = (...rows: string[][]) =>
  `<w:tbl><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(2)}</w:tblGrid>${rows.map((row) => `<w:tr>${row.map((text) => `<w:tc>${p(text)}</w:tc>`).join("")}</w:tr>`).join("")}</w:tbl>`;
const lines = (count: number) => Array.from({ length: count }, (_, at) => p(`строка номер ${at} до конца`)).join("");
const SAVE_STATE = `document.querySelector('[data-testid="save-state"]')?.dataset.state`;

describe.skipIf(findWindowProblem())("typing in a window", () => {
  let application: DrivenApplication;
  let files = 0;

  // Opens a new file and closes its window when the test ends. The counter gives each file its own
  // name, since all are in one folder. Returning to the normal zoom gives the tests equal
  // conditions. The returned function unzips the file anew at each call, so it shows the latest
  // save.
  async function open(body: string, others?: Record<string, string>) {
    const path = join(application.folder, `${++files}.docx`);
    writeFileSync(path, packBody(body, others));
    const window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
    onTestFinished(() => window.close());
    await window.press("Mod+Digit0");
    const saved = (part: string) => strFromU8(unzipSync(readFileSync(path))[`word/${part}.xml`]!);
    return { window, saved };
  }

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  test("a click between two letters places the caret there, at any zoom, in justified text, columns and cells", async () => {
    // The repeated words make the paragraph longer than a line. Only then does justification widen
    // the spaces and move the letters away from their natural positions.
    const words = "стороны договорились о нижеследующем ".repeat(3);
    const { window } = await open(
      p(`${words}выровнено ${words}`, '<w:jc w:val="both"/>') +
        table(["левая", "правая"]) +
        p("конец", "<w:sectPr/>") +
        p("первая") +
        p("", "", '<w:r><w:br w:type="column"/><w:t>колонка</w:t></w:r>') +
        '<w:sectPr><w:type w:val="continuous"/><w:cols w:num="2"/></w:sectPr>',
    );
    // The zoom isn't reset between the rounds: five steps lead from 1 to 0.5, and fifteen steps
    // from there to 2.
    for (const [key, times, zoom] of [
      ["Mod+Minus", 5, 0.5],
      ["Mod+Equal", 15, 2],
    ] as const) {
      await window.press(...Array(times).fill(key));
      const [page] = await window.ask<{ width: number; size: { width: number } }[]>(TestApiRequest.DocumentGetDrawings);
      // The drawn width divided by the page's own width is the zoom.
      expect(page!.width / page!.size.width).toBeCloseTo(zoom);
      for (const place of ["выров|нено", "пра|вая", "коло|нка"]) {
        await window.clickAt(place);
        await window.type("Ж");
        // For "выров|нено" this expects "выровЖ|нено". The letter is removed afterwards, so that
        // the place can be found again at the next zoom.
        expect(await window.text()).toContain(place.replace("|", "Ж|"));
        await window.press("Backspace");
      }
    }
    // The caret is drawn at the click, and no page is painted again for it.
    await window.text();
    // From here on, filling a rectangle on a canvas only sets a flag. The flag is still undefined
    // at the end if no painting has filled one.
    await window.evaluate(`CanvasRenderingContext2D.prototype.fillRect = () => { window.hasPainted = true; }`);
    const point = await window.pointAt("кол|онка");
    await window.click(point);
    expect(Math.abs((await window.find('[data-layer="caret"] path')).x - point.x)).toBeLessThan(2);
    expect(await window.evaluate("window.hasPainted")).toBeUndefined();
  });

  test("the pointer selects characters, words, paragraphs and cells, and scrolls at the edge", async () => {
    const { window } = await open(p("один два три") + p("четыре пять") + table(["а1", "б1"], ["а2", "б2"]) + lines(90));
    // The drag goes backwards, from the second paragraph into the first, and the selection must
    // include the paragraph mark between them.
    await window.drag(await window.pointAt("че|тыре"), await window.pointAt("д|ва"));
    expect(await window.text()).toContain("д[ва три¶че]тыре");
    await window.find('[data-layer="selection"] path');
    // Shift keeps the point where the drag began, so the selection flips to the other side of
    // "че|тыре".
    await window.clickAt("пя|ть", { holding: "Shift" });
    expect(await window.text()).toContain("че[тыре пя]ть");
    await window.clickAt("д|ва", { count: 2 });
    expect(await window.text()).toContain("один [два] три");
    await window.clickAt("пя|ть", { count: 3 });
    expect(await window.text()).toContain("¶[четыре пять]¶");

    // The first right click hits the paragraph selected just before and must keep that selection.
    // The second one is outside of it and must move the caret. The order of the two places
    // therefore matters.
    for (const [place, text] of [
      ["пя|ть", "[четыре пять]¶"],
      ["од|ин", "од|ин"],
    ] as const) {
      await window.clickAt(place, { button: "right" });
      await window.find("[role=menu]");
      await window.press("Escape");
      expect(await window.text()).toContain(text);
    }

    // Dragging from cell to cell in one column selects whole cells, so "а2" between them stays
    // outside the brackets.
    await window.drag(await window.pointAt("б|1"), await window.pointAt("б|2"));
    expect(await window.selection()).toMatchObject({
      kind: "cells",
      text: expect.stringContaining("а1¶[б1]¶а2¶[б2]¶"),
    });
    const start = await window.pointAt("тр|и");
    const below = { x: start.x, y: await window.evaluate<number>("innerHeight - 2") };
    // The button is held until the selection has reached the second page. The pointer rests two
    // pixels above the lower edge, so only scrolling can bring it there.
    const beforeRelease = () => waitFor("the second page", async () => (await window.selection()).pageIndex > 0);
    await window.drag(start, below, { beforeRelease });
    expect(await window.text()).toMatch(/тр\[и.*строка номер 20.*\]/);
  });

  test("up and down keep their horizontal position across short lines and pages, and the caret stays visible", async () => {
    const { window } = await open(
      p("длинная первая строка") + p("а") + p("длинная первая строка!", "<w:pageBreakBefore/>") + lines(90),
    );
    await window.clickAt("первая стр|ока");
    await window.press("ArrowDown", "ArrowDown");
    // The caret crosses the one-letter paragraph and the page break and returns to the same
    // horizontal position. The exclamation mark tells the third paragraph from the first.
    expect(await window.selection()).toMatchObject({ pageIndex: 1, text: expect.stringContaining("стр|ока!") });
    await window.press("ArrowUp", "ArrowUp");
    expect(await window.text()).toContain("стр|ока¶а");
    // Each key has to move the caret, so the order matters: Page Up needs the end of the document,
    // and Page Down its start. A caret outside the visible area has no element at its position,
    // and the evaluation fails.
    for (const key of ["Mod+End", "PageUp", "PageUp", "Mod+Home", "PageDown"]) {
      const before = await window.text();
      await window.press(key);
      const { caret, text } = await window.selection();
      expect(text).not.toBe(before);
      expect(await window.evaluate(`!!document.elementFromPoint(${caret.x}, ${caret.y}).closest(".zrv-page")`)).toBe(
        true,
      );
    }
  });

  test("a permanent message covers neither the current line, nor the end of the last page, nor a panel", async () => {
    const { window } = await open(lines(30));
    const words = join(application.folder, "слова.png");
    // The file has the name of a picture but holds plain text, so that dropping it produces the
    // message.
    writeFileSync(words, "не картинка");
    await window.choose("review", "showReviewPanel");
    // The small window brings the panel, the text and the message close together.
    await window.resize(800, 700);
    const panel = await window.find(".zrv-sidebar");
    await window.dropFiles("article", words);
    const notice = await window.find('[data-testid="toast"]');
    expect(notice.x + notice.width).toBeLessThanOrEqual(panel.x);
    await window.press("Mod+End");
    // The new paragraphs push the current line down until it would reach the message. The lower
    // edge of the caret is checked after each of them, since a late scroll would hide the line
    // only for a moment.
    for (let line = 0; line < 25; line++) {
      await window.type("\nпункт");
      const { caret } = await window.selection();
      expect(caret.y + caret.height).toBeLessThanOrEqual(notice.y);
    }
    // The browser limits the huge scroll position to the largest possible one. The comma
    // expression then returns the lower edge of the pages.
    const end = `document.querySelector("article").scrollTop = 1e9, document.querySelector(".zrv-pages").getBoundingClientRect().bottom`;
    expect(await window.evaluate(end)).toBeLessThanOrEqual(notice.y);
  });

  test("a page that was painted in strips looks like one that was painted at once", async () => {
    // The border and shading reach beyond the line itself, so a strip that is painted too narrowly
    // would leave traces.
    const shaded =
      '<w:pBdr><w:bottom w:val="single" w:sz="24" w:space="8"/></w:pBdr><w:shd w:val="clear" w:fill="FFEEAA"/>';
    // An exact line height of 120 twentieths of a point is 6 points. That is too low for the
    // letters, so they reach into neighbouring lines.
    const tight = '<w:spacing w:line="120" w:lineRule="exact" w:after="0"/>';
    const { window } = await open(
      lines(3) +
        p("в рамке", shaded) +
        p("тесно", tight) +
        p("рядом", tight) +
        table(["а1", "б1"], ["а2", "б2"]) +
        lines(3),
    );
    const pixels = async () => {
      await window.text();
      return window.evaluate(`document.querySelector(".zrv-page canvas").toDataURL()`);
    };
    // The edits change the height or the content of lines whose painting touches their neighbours:
    // a framed paragraph, tight lines and a table cell.
    for (const [place, keys] of [
      ["в ра|мке", ["KeyJ", "Enter", "Backspace"]],
      ["те|сно", ["Delete", "Shift+KeyJ"]],
      ["б|1", ["Enter", "Backspace", "KeyJ"]],
    ] as const) {
      await window.select(place);
      for (const key of keys) {
        await window.press(key);
        await window.text();
      }
    }
    const striped = await pixels();
    // Zooming out and back in makes the page be painted anew at its former size, which gives the
    // picture to compare with.
    for (const key of ["Mod+Minus", "Mod+Digit0"]) {
      await window.press(key);
      await window.text();
    }
    // Comparing first and expecting true keeps the very long picture strings out of the message of
    // a failed test.
    expect(striped === (await pixels())).toBe(true);
  });

  test("dead keys and compositions insert their text once, and Ctrl+B works with a Russian layout", async () => {
    const { window } = await open(p("конец"));
    // These keys go through the display and its keyboard layout, which is where an accent and a
    // letter are combined. The keyboard must have reached the window before the first one.
    const press = (...keys: string[]) => run("xdotool", ["key", ...keys]);
    const text = () => expect.poll(() => window.text());
    await waitForKeyboard(window.window);
    // The display numbers keys by their positions: the accent, and E.
    await run("setxkbmap", ["us", "-variant", "intl"]);
    await press("48", "26");
    await text().toBe("é|конец¶");

    // A composition replaces its earlier text and isn't part of the document yet, so the reported
    // text stays the same until the final text is inserted.
    await window.compose("に");
    await window.compose("にほ");
    await window.find("#editor-text-input[data-composing]");
    await text().toBe("é|конец¶");
    await window.insertText("日本");
    // An emptied composition is a cancelled one, so the "x" must leave nothing behind.
    await window.compose("x");
    await window.compose("");
    await text().toBe("é日本|конец¶");
    await window.compose("語");
    // A click during a composition keeps the composed text where it was and only then moves the
    // caret, so "語" stays after "日本".
    await window.clickAt("|é");
    await text().toBe("|é日本語конец¶");
    // The text for screen readers.
    await expect.poll(() => window.evaluate("document.activeElement.value")).toBe("é日本語конец");

    await run("setxkbmap", ["ru", "-variant", ""]);
    // Control and the key of the Latin B come first, then the key that gives "ж" in this layout.
    // Nothing is selected, so bold applies to the letter typed next.
    await press("37+56", "47");
    await text().toBe("ж|é日本語конец¶");
    expect(await window.findNodes({ text: "ж" })).toMatchObject([{ bold: true }]);
  });

  test("the window asks about text typed after a save, but not after that was undone", async () => {
    const { window, saved } = await open(p("конец"));
    const saveState = () => expect.poll(() => window.evaluate(SAVE_STATE));
    await window.type("один ");
    await window.press("Mod+KeyS");
    await saveState().toBe("saved");
    await window.type("2");
    await saveState().not.toBe("saved");
    // The number is remembered because earlier tests may have added errors. The question counts as
    // one more error, and the window stays open for the steps that follow.
    const known = application.errors.length;
    await window.press("Mod+KeyW");
    await expect.poll(() => application.errors.length).toBe(known + 1);

    await window.press("Mod+KeyZ");
    // Moving the caret between undo and redo must not discard the redo step, and the redo must put
    // the caret back after the "2".
    await window.clickAt("кон|ец");
    await window.press("Mod+KeyY");
    expect(await window.text()).toBe("один 2|конец¶");
    await window.choose("undo");
    await saveState().toBe("saved");
    await window.press("Mod+KeyW");
    await waitFor("the window to close", () => window.window.isDestroyed());
    // No further error means that the window closed without a question, since undoing has led back
    // to the saved text.
    expect(application.errors.length).toBe(known + 1);
    expect(saved("document")).toContain("один конец");
  });

  test("a click in a footnote shows that it is read-only, and typing changes nothing there or in view mode", async () => {
    const footnotes = `<w:footnote w:id="1">${p("сноска")}</w:footnote>`;
    const { window, saved } = await open(p("текст", "", '<w:r><w:footnoteReference w:id="1"/></w:r>'), { footnotes });
    await window.clickAt("те|кст");
    await window.evaluate(`document.querySelector("article").scrollTop = 1e4`);
    const [page] = await window.ask<any[]>(TestApiRequest.DocumentGetDrawings);
    const { x, y } = await window.evaluate<DOMRect>(
      `document.querySelector(".zrv-page").getBoundingClientRect().toJSON()`,
    );
    // The click lands 20 pixels right of the left margin and 12 pixels above the bottom margin,
    // which is where the only footnote is drawn.
    const note = { x: x + page.margins.left + 20, y: y + page.height - page.margins.bottom - 12 };
    await window.click(note);
    await window.waitFor(`document.body.textContent.includes("Сноски пока нельзя редактировать")`);
    // The caret of the main text must survive all of this, and no menu may open. The sign ◻ stands
    // for the reference to the footnote.
    await window.rightClick(note);
    await window.press("Backspace", "Enter", "Mod+KeyV");
    await window.type("Ю");
    expect([await window.text(), await window.evaluate(`document.querySelector("[role=menu]")`)]).toEqual([
      "те|кст◻¶",
      null,
    ]);
    await window.press("Home");
    expect(await window.text()).toBe("|текст◻¶");
    await window.clickAt("те|кст");
    await window.type("Ж");
    await window.press("Mod+KeyS");
    // The save runs on after the keys have been pressed, so the file is read until it has the new
    // letter.
    await expect.poll(() => saved("document")).toContain("теЖкст");
    expect(saved("footnotes")).toContain(">сноска<");

    await window.choose("view", "setMode.View");
    await window.type("Ю");
    // View mode ignores Backspace and undo but still allows selecting, so only the last key has a
    // visible effect.
    await window.press("Backspace", "Mod+KeyZ", "Shift+ArrowRight");
    expect(await window.text()).toBe("теЖ[к]ст◻¶");
  });

  test("after a click in a text box, letters are ignored, and keys move the caret from the position of its anchor", async () => {
    const box = `<w:r><w:pict xmlns:v="urn:schemas-microsoft-com:vml"><v:shape style="width:100pt;height:40pt"><v:textbox><w:txbxContent>${p("надпись")}
      </w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;
    const { window } = await open(p("один") + p("два", "", box) + p("три"));
    // The caret starts before "один", but each key counts from the anchor after "два": the left
    // arrow leads to "дв|а", and Shift with Home selects "два".
    for (const [key, text] of [
      ["ArrowLeft", "один¶дв|а◻¶три¶"],
      ["Shift+Home", "один¶[два]◻¶три¶"],
      ["Mod+End", "один¶два◻¶три|¶"],
    ] as const) {
      await window.clickAt("|один");
      const { x, y } = await window.pointAt("два|◻");
      // The box is 100 points wide and begins at its anchor, so a point 60 pixels further right is
      // inside it.
      await window.click({ x: x + 60, y });
      await window.type("Ю");
      expect(await window.text()).toBe("|один¶два◻¶три¶");
      await window.press(key);
      expect(await window.text()).toBe(text);
    }
  });

  test("the test API describes nodes and reports events on request", async () => {
    const { window } = await open(
      p("текст", '<w:ind w:left="600" w:hanging="300"/>') + table(["а1", "б1"], ["а2", "б2"]),
    );
    const [[paragraph], [grid]] = [
      await window.findNodes({ typeName: "ParagraphNode" }),
      await window.findNodes({ typeName: "TableNode" }),
    ];
    // The file gives lengths in twentieths of a point, the test API in pixels: 600 become 40, and
    // the hanging 300 become 20.
    expect(paragraph).toMatchObject({ indent: { start: 40, firstLine: 0, hanging: 20 }, lines: [{ lineIndex: 0 }] });
    // Each column of 3000 twentieths of a point is 200 pixels wide, which makes 400 for the table.
    expect(grid).toMatchObject({ width: 400, rows: [{ cells: [{ width: 200 }, { width: 200 }] }, {}] });
    expect(await window.ask(TestApiRequest.FindNodeById, { id: paragraph!.childIds[0] })).toMatchObject({
      text: "текст",
    });

    // The listener is added before events are switched on, so that none is missed. The set ignores
    // order and repetition.
    await window.evaluate(
      `{ window.told = new Set(); addEventListener("message", ({ data }) => told.add(data.event)); }`,
    );
    await window.ask(TestApiRequest.InitDebugService, { sendsEvents: true });
    await window.clickAt("те|кст");
    await window.type("\t");
    await window.waitFor(
      `["hits-event", "mark", "nodes-added", "model-updated", "canvas-updated"].every((name) => told.has(name))`,
    );
  });
});
