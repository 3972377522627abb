/*
 * Drives a document window through links, a table of contents and the navigation pane. The
 * document is made of raw XML with three headings on the pages of two sections, so that the page
 * numbers can be predicted. Each test opens its own copy in the shared application and acts with
 * keys and clicks. Results are mainly read from the text, where | marks the cursor and ¶ separates
 * paragraphs, and many are polled because the window updates later.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { system } from "@zorvy/desktop-shell";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { DrivenApplication, DrivenDocument, packBody } from "./testing/index.ts";

const id = (testId: string) => `[data-testid="${testId}"]`;
const layer = (name: string) => `[data-layer="${name}"] path`;
const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const paragraph = (content: string, properties = "") => `<w:p><w:pPr>${properties}</w:pPr>${content}</w:p>`;
const heading = (text: string, level: number, more = "") =>
  paragraph(run(text), `<w:pStyle w:val="Heading${level}"/>${more}`);
/**
 * Inside a paragraph's properties, this ends a section with that paragraph. At the end of the
 * body, it describes the last section.
 */
const section = (numbering: string) =>
  `<w:sectPr><w:pgSz w:w="11000" w:h="7000"/><w:pgNumType ${numbering}/></w:sectPr>`;
const NEW_PAGE = "<w:pageBreakBefore/>";
const localFile = `<w:fldSimple w:instr='HYPERLINK "file:///etc/passwd"'>${run("файл")}</w:fldSimple>`;
const WITH_CTRL = { holding: "Mod" };

/**
 * The pages are i for the first paragraph, ii for Предисловие, and then 1 for Условия and 2 for
 * Оплата, since the second section restarts at 1.
 */
const body = [
  paragraph(run("Начало, сайт и ") + localFile + run(".")),
  heading("Предисловие", 1, NEW_PAGE + section('w:fmt="lowerRoman"')),
  heading("Условия", 1),
  heading("Оплата", 2, NEW_PAGE),
  section('w:start="1"'),
].join("");

describe.skipIf(findWindowProblem())("links and tables of contents in a window", () => {
  let application: DrivenApplication;

  async function open(): Promise<DrivenDocument> {
    return DrivenDocument.of(await application.openFile(`${crypto.randomUUID()}.docx`, packBody(body)));
  }

  beforeAll(async () => {
    application = await DrivenApplication.start();
    await application.setFlags(FeatureFlagKey.TOC_SETTINGS);
  });

  test("a link is created, opened, changed and removed, and a link to a file isn't opened", async () => {
    // No browser is started, and the calls are counted: a single one at the end means that neither
    // the link to a file nor the removed link was opened.
    const opened = vi.spyOn(system, "openExternal").mockResolvedValue();
    onTestFinished(() => opened.mockRestore());
    const window = await open();
    await window.clickAt("файл", WITH_CTRL);
    await window.waitFor(`document.body.innerText.includes("Ссылка не открыта")`);

    await window.select("[сайт]");
    // The first keys are pressed before the dialog opens.
    await Promise.all([window.press("Mod+KeyK"), window.insertText("file:")]);
    await window.find(id("link-editor"));
    // The keys typed before the dialog was there must have landed in its field, not in the
    // document.
    await window.waitFor(`document.activeElement.value === "file:"`);
    await window.type("///tmp\n");
    await window.find(`${id("link-editor")} [aria-invalid="true"]`);
    await window.press("Mod+KeyA");
    await window.type("example.com\n");
    await expect.poll(() => window.textOf(id("link-popup"))).toBe("https://example.com");
    await window.type("!");
    expect(await window.text()).toContain("сайт!| и");
    await window.clickAt("сайт", WITH_CTRL);
    await expect.poll(() => opened.mock.calls).toEqual([["https://example.com/"]]);

    await window.clickAt("са|йт");
    await window.choose("linkEdit");
    await window.click(`label:has(${id("link-to-place")})`);
    await window.click(id("link-place"));
    await window.click('[role="option"]:last-child');
    await window.click(id("apply"));
    await expect.poll(() => window.textOf(id("link-popup"))).toBe("Оплата");
    await window.choose("linkOpen");
    expect(await window.text()).toContain("|Оплата");

    await window.clickAt("са|йт", { button: "right" });
    await window.click('[role="menu"] [data-action="linkRemove"]');
    await window.clickAt("са|йт", WITH_CTRL);
    expect(await window.text()).toContain("са|йт");
    expect(opened).toHaveBeenCalledOnce();
  });

  test("a table of contents is updated for added pages, Roman numerals and restarted numbering, and its entries lead to their headings", async () => {
    const window = await open();
    // The contents are inserted at the very start, so the first three paragraphs are their
    // entries. The cursor mark is removed since it may stand in one of them.
    const entries = async () => (await window.text()).replace("|", "").split("¶", 3);
    await window.select("|Начало");
    await window.choose("insert", "insertContents");
    await expect.poll(entries).toEqual(["Предисловие\tii", "Условия\t1", "Оплата\t2"]);

    // With the paragraph before it, Условия means the heading, because in the contents a tab and a
    // number stand between the two words.
    for (const place of ["файл.|", "Предисловие¶Условия|"]) {
      await window.select(place);
      await window.press("Enter");
      await window.type("текст\n".repeat(20));
    }
    await window.clickAt("Усло|вия");
    await window.find(layer("field-shading"));
    await window.press("F9");
    // Each section has grown by a page: ii becomes iii and 2 becomes 3, while Условия stays first
    // in its restarted section.
    await expect.poll(entries).toEqual(["Предисловие\tiii", "Условия\t1", "Оплата\t3"]);
    await window.clickAt("Оплата", WITH_CTRL);
    // Three pages in each section, i to iii and 1 to 3, put Оплата on the sixth page, which has
    // index 5.
    expect(await window.selection()).toMatchObject({ pageIndex: 5, text: expect.stringContaining("текст¶¶|Оплата") });
    // The update of the contents is a single step, so one undo brings all the old numbers back.
    await window.press("Mod+KeyZ");
    expect(await entries()).toEqual(["Предисловие\tii", "Условия\t1", "Оплата\t2"]);

    await window.clickAt("Усло|вия", { button: "right" });
    await window.choose("contentsSettings");
    await window.click(id("preset-links"));
    await expect.poll(entries).toEqual(["Предисловие", "Условия", "Оплата"]);
  });

  test("the navigation pane lists the current headings, and a click selects a heading on its page", async () => {
    const window = await open();
    const rows = () =>
      window.evaluate(`[...document.querySelectorAll("[data-heading]")].map((row) => row.textContent)`);
    await window.choose("view", "showNavigation");
    // Headings are counted from 0, so this is Условия. The click puts the cursor before it, where
    // the typed word then goes.
    await window.click('[data-heading="1"]');
    await window.find(layer("navigation-frame"));
    await window.type("Общие ");
    await expect.poll(rows).toEqual(["Предисловие", "Общие Условия", "Оплата"]);
    expect(await window.textOf("[data-heading][aria-current]")).toBe("Общие Условия");
  });
});
