/*
 * Tests page layout in a real window: headers and footers, margins, and a complete report with
 * sections, a table, columns and page numbers. The tests share one application, but each opens or
 * creates its own document, which the helpers then use. Results are checked on the screen and in
 * the XML of the last saved file, so save has to come before saved.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { strFromU8, unzipSync } from "fflate";
import { assert, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenDocument, drawPicture, packBody } from "./testing/index.ts";

const byId = (id: string) => `[data-testid="${id}"]`;
const BAR = byId("header-bar");

/** Three pages of 800 by 260 pixels, with margins of 60. */
const threePages = `${["один", "два", "три"]
  .map(
    (text) =>
      `<w:p><w:pPr><w:pageBreakBefore/><w:jc w:val="center"/></w:pPr><w:r><w:rPr><w:b/></w:rPr><w:t>${text}</w:t></w:r></w:p>`,
  )
  .join("")}<w:sectPr><w:pgSz w:w="12000" w:h="3900"/>
  <w:pgMar w:top="900" w:right="900" w:bottom="900" w:left="900" w:header="300" w:footer="300" w:gutter="0"/></w:sectPr>`;

describe.skipIf(findWindowProblem())("pages in a window", () => {
  let application: DrivenApplication;
  let window: DrivenDocument;
  const fileAt = (name: string) => join(application.folder, name);

  const open = async (path: string) => {
    const opened = await application.open(path);
    assert(opened.ok);
    await opened.payload.resize(1300, 1050);
    // Replaces the document that all helpers below refer to. The size is set first, because clicks
    // and drags depend on the layout.
    window = await DrivenDocument.of(opened.payload);
  };
  const openThreePages = (name: string) => {
    writeFileSync(fileAt(name), packBody(threePages));
    return open(fileAt(name));
  };
  // Reads the place of the page again for each call, because scrolling and new layouts move it.
  const onPage = async (index: number, x: number, y: number) => {
    const page = await window.evaluate<DOMRect>(
      `document.querySelectorAll(".zrv-page")[${index}].getBoundingClientRect().toJSON()`,
    );
    return { x: page.x + x, y: page.y + y };
  };
  const save = async () => assert((await application.saveAs(window, fileAt(`${crypto.randomUUID()}.docx`))).ok);
  /** The XML of the parts in the last save whose paths contain a word. */
  const saved = (word: string) =>
    Object.entries(unzipSync(readFileSync(application.chosenPath!)))
      .filter(([path]) => path.includes(word) && path.endsWith(".xml"))
      .map(([, bytes]) => strFromU8(bytes));
  // Selects the old value so that typing replaces it. A line break at the end of the text confirms
  // the dialog.
  const fill = async (id: string, text: string) => {
    await window.click(byId(id));
    await window.press("Mod+KeyA");
    await window.type(text);
  };
  const whenGone = (selector: string) => window.waitFor(`!document.querySelector('${selector}')`);

  beforeAll(async () => {
    application = await DrivenApplication.start();
  });

  test("editing a header changes nothing until the first key, which creates it, and undo and redo move between header and body", async () => {
    await openThreePages("headers.docx");
    const saveState = () => window.evaluate(`document.querySelector('${byId("save-state")}')?.dataset.state`);
    // The state before the header is opened. Moving, selecting and deleting in an empty header
    // must not change it.
    const clean = await saveState();
    // 30 pixels from the top is inside the margin of 60, so this opens the header and not the
    // body.
    await window.doubleClick(await onPage(1, 300, 30));
    await window.find(BAR);
    await window.press("ArrowDown", "Mod+KeyA", "Backspace");
    expect(await saveState()).toBe(clean);
    await save();
    expect(saved("header")).toEqual([]);

    // The formatting is chosen while the header is still empty. The saved file must later show the
    // text bold and centred.
    await window.press("Mod+KeyB", "Mod+KeyE");
    await window.insertText("Отчёт");
    expect(await window.selection()).toMatchObject({ text: "Отчёт|¶", pageIndex: 1 });
    await window.click(await onPage(1, 300, 150));
    await window.press("Escape");
    await whenGone(BAR);
    // After leaving the header, the cursor is at the start of the page whose header was edited.
    expect(await window.text()).toBe("один¶|два¶три¶");
    await window.press("Mod+KeyZ");
    await window.find(BAR);
    // Three undo steps in all return to the body, and the three redo steps below restore the same
    // state.
    await window.press("Mod+KeyZ", "Mod+KeyZ");
    await whenGone(BAR);
    await window.press("Mod+KeyY", "Mod+KeyY", "Mod+KeyY");
    await window.find(BAR);

    await window.click(await onPage(0, 700, 30));
    // The header was written on the second page but belongs to all of them, so the first page
    // shows the same text.
    expect(await window.selection()).toMatchObject({ text: "Отчёт|¶", pageIndex: 0 });
    // The new header for the first page starts as a copy. That is why the file later contains both
    // words, "ТитулОтчёт".
    await window.click(byId("differentFirstPage"));
    await window.type("Титул");
    // Even with the longest name of a header, the button that leaves it fits into the same line.
    expect((await window.find(byId("leaveHeader"))).y - (await window.find(BAR)).y).toBeLessThan(10);
    // At 240 of 260 pixels, this is the bottom margin, so the cursor goes into the footer. Index 1
    // is page 2, so the text becomes the footer of even pages.
    await window.click(await onPage(1, 300, 240));
    await window.click(byId("oddAndEvenPages"));
    await window.type("Чётная");
    await window.doubleClick(await onPage(2, 700, 70));
    await whenGone(BAR);
    expect(await window.text()).toBe("один¶два¶три|¶");
    await save();
    const [body] = saved("word/document");
    expect([...body!.matchAll(/<w:(\w+)Reference [^>]*w:type="(\w+)"/g)].map((found) => found.slice(1).join())).toEqual(
      ["header,default", "header,even", "footer,even", "header,first"],
    );
    const headers = saved("header").map((xml) => xml.match(/center|[А-яё]+/g)!.join());
    // The three headers are the default one, its copy for even pages, and the one for the first
    // page. They are sorted because the order of the parts doesn't matter.
    expect(headers.sort()).toEqual(["center,Отчёт", "center,Отчёт", "center,ТитулОтчёт"]);
    expect(saved("header").join()).toMatch(/<w:b\b[^>]*><\/w:rPr><w:t\b[^>]*>Отчёт/);
    expect(saved("settings")).toEqual([expect.stringContaining("evenAndOddHeaders")]);
  });

  test("margins are dragged on the rulers, and an error message is shown if they leave no space for text", async () => {
    await openThreePages("margins.docx");
    // A pixel is 15 twips. The left margin grows by 40 pixels from 900 to 1500, and the bottom one
    // by 20 pixels to 1200, because dragging it up makes it larger.
    for (const [side, x, y] of [
      ["left", 40, 0],
      ["bottom", 0, -20],
    ] as const) {
      const mark = await window.find(`[data-mark="${side}Margin"]`);
      const from = { x: mark.x + mark.width / 2, y: mark.y + mark.height / 2 };
      await window.drag(from, { x: from.x + x, y: from.y + y }, { holding: "Alt" });
    }
    await window.choose("page", "pageSetup");
    // The page is about 21.2 cm wide and the left margin now takes 2.6 cm. With 18 cm on the
    // right, about half a centimetre would remain, which is refused.
    await fill("margin-right", "18\n");
    expect(await window.textOf(byId("page-setup-fault"))).toMatch(/не остаётся места|leave no room/);
    // One inch, which is stored as 1440 twips. The dialog closes only because this value is
    // accepted.
    await fill("margin-right", "2,54\n");
    await whenGone(byId("page-setup-dialog"));
    await save();
    const margins = /<w:pgMar[^>]*>/.exec(saved("word/document")[0]!)![0];
    for (const margin of ['left="1500"', 'bottom="1200"', 'right="1440"', 'top="900"'])
      expect(margins).toContain(margin);
  });

  test("a report is written in an empty document, and looks the same after it is reopened", async () => {
    window = await DrivenDocument.of(await application.create());
    await window.resize(1300, 1050);
    // Creates the picture file that is inserted below.
    await drawPicture(window, fileAt("chart.png"));
    const sentence = "Выручка выросла, расходы остались прежними, и год закончен с прибылью. ";
    // The line break ends the heading, so what follows goes into a new paragraph.
    const heading = async (style: string, text: string) => {
      await window.choose("format", "styles", `applyStyle.${style}`);
      await window.type(`${text}\n`);
    };

    await heading("Title", "Годовой отчёт");
    // The page break moves the first chapter to page 2, where the table of contents must list it.
    await window.press("Mod+Enter");
    await heading("Heading1", "Итоги");
    await window.pickFiles(
      () => window.choose("insert", "insertPicture", "insertPictureFromFile"),
      fileAt("chart.png"),
    );
    await expect.poll(() => window.text()).toContain("◻");
    await window.insertText(sentence.repeat(8));
    await window.clickAt("◻", { button: "right" });
    await window.choose("pictureWrapping", "pictureWrapMode.wrapSquare");
    await window.press("Escape", "Mod+End");

    // The break comes first, so that the landscape format applies to the new section only.
    await window.choose("insert", "insertSectionBreak", "insertSectionBreak.nextPage");
    await window.choose("page", "pageOrientation", "pageOrientation.landscape");
    await heading("Heading1", "Смета");
    await window.choose("insert", "insertTable");
    await window.find(".zrv-size-grid");
    await window.press("ArrowRight");
    // The arrow keys choose the size of the table only when the grid has the focus, so the test
    // waits for it.
    await window.waitFor(`document.activeElement.matches(".zrv-size-grid")`);
    await window.press("ArrowRight", "ArrowRight", "ArrowDown", "Enter");
    // Tab moves to the next cell. This fills two rows of three cells and leaves the second cell
    // empty, so that it can be merged with the first.
    await window.type("Статьи\t\tВсего\tАренда\tСвязь\t120");
    await window.clickAt("Ста|тьи");
    await window.press("End", "Shift+ArrowRight");
    await window.choose("table", "mergeCells");
    await window.press("Mod+End");

    await window.choose("insert", "insertSectionBreak", "insertSectionBreak.nextPage");
    await window.choose("page", "pageOrientation", "pageOrientation.portrait");
    await heading("Heading2", "Выводы");
    await window.insertText(`Первое. ${sentence.repeat(6)}\nВторое. ${sentence.repeat(6)}\nПодпись`);
    // The click and the Shift click select the text up to the signature. The columns then apply to
    // this part and not to the whole section.
    await window.clickAt("|Первое");
    await window.clickAt("|Подпись", { holding: "Shift" });
    await window.choose("page", "pageColumns", "pageColumns.2");

    await window.choose("insert", "pageNumbers");
    await window.click(byId("on-first-page"));
    await window.click(byId("apply"));
    await whenGone(byId("page-numbers-dialog"));
    await window.choose("insert", "editFooter");
    // The page number field appears as one sign in the footer. The cursor is before it, so the
    // typed word precedes the number.
    expect(await window.selection()).toMatchObject({ text: "|◻¶", pageIndex: 3 });
    await window.type("Стр. ");
    await window.press("Escape", "Mod+Home", "ArrowDown");
    await window.choose("insert", "insertContents");
    // The contents list the three chapters with the pages on which the breaks above have put them.
    await expect.poll(() => window.text()).toMatch(/Итоги\t2.*Смета\t3.*Выводы\t4/);

    // Describes the document in a form that can be compared: its text without cursor and selection
    // marks, and the style, alignment and lines of each paragraph.
    const reading = async () => ({
      text: (await window.text()).replace(/[|[\]]/g, ""),
      places: (await window.findNodes({ typeName: "ParagraphNode" })).map(({ styleName, alignment, lines }) => ({
        styleName,
        alignment,
        lines,
      })),
    });
    const built = await reading();
    await save();
    const [body] = saved("word/document");
    // Four matches are expected, one for each special layout: the landscape page, the two columns,
    // the merged cell and the wrapped picture.
    expect(body!.match(/w:orient="landscape"|<w:cols [^>]*w:num="2"|<w:gridSpan|<wp:wrapSquare/g)).toHaveLength(4);
    const path = application.chosenPath!;
    await window.close();
    await open(path);
    // Files contain lengths in whole twips.
    const roughly = (_: string, value: unknown) => (typeof value === "number" ? expect.closeTo(value, 0) : value);
    // The trip through JSON replaces every number with a matcher that accepts a difference of less
    // than 0.5. Texts and styles must match exactly.
    expect(await reading()).toEqual(JSON.parse(JSON.stringify(built), roughly));
  });
});
