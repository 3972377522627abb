/*
 * Drives the real application to check the tree together with the document beside it: highlighting
 * a search result, following edits, moving with the keys and switching off. All tests share one
 * window and run in order, each continuing from the state the previous one left, such as the query
 * in the search field. The whole group is skipped where a window can't be used.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { DeveloperTools } from "@zorvy/desktop";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenApplication, DrivenDocument, packBody } from "@zorvy/main/testing";
import { unwrap } from "@zorvy/utils";
import { beforeAll, describe, expect, test } from "vitest";

const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const SELECTED = '.zrv-devtools-tree [aria-selected="true"]';
const MARKS = '[data-layer="devtools-node"]';

describe.skipIf(findWindowProblem())("the document tree", () => {
  let window: DrivenDocument;

  /** Waits until the details of a node with this text are shown. */
  const detailsOf = (text: string) =>
    window.waitFor(
      `document.querySelector(".zrv-devtools-tree pre")?.textContent.includes(${JSON.stringify(`"value": "${text}"`)})`,
    );

  beforeAll(async () => {
    const application = await DrivenApplication.start({ devtools: new DeveloperTools() });
    const path = join(application.folder, "report.docx");
    const field = '<w:p><w:fldSimple w:instr="PAGE"><w:r><w:t>1</w:t></w:r></w:fldSimple></w:p>';
    const table = `<w:tbl><w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid><w:tr><w:tc>${p("inside")}</w:tc></w:tr></w:tbl>`;
    // Eighty paragraphs put the table far below the start of the document, so highlighting its
    // text has to scroll there first.
    const filler = Array.from({ length: 80 }, (_, index) => p(`line ${index}`)).join("");
    const relationships = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
    const section = `<w:sectPr xmlns:r="${relationships}"><w:headerReference w:type="default" r:id="header"/></w:sectPr>`;
    writeFileSync(path, packBody(`${field}${filler}${table}${p("last")}${section}`, { header: p("above") }));
    window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
    // Wide enough to show the text beside the tool window.
    await window.resize(1800, 900);
    await window.choose("help", "toggleDevtools");
    await window.click('.zrv-devtools-launchers [aria-label="Document Tree"]');
    // A selected line shows that the tree has been filled, so the tests needn't wait for it.
    await window.find(SELECTED);
  });

  test("finds a word and highlights it in the document", async () => {
    await window.click(".zrv-devtools-tree input");
    await window.type("inside");
    await detailsOf("inside");
    await window.click('.zrv-devtools-tree [aria-label="Показать в документе"]');
    const box = await window.find(`${MARKS} *`);
    // The point lies in the middle of the word, so the highlight must surround it on all four
    // sides.
    const { x, y } = await window.pointAt("ins|ide");
    expect(x > box.x && x < box.x + box.width && y > box.y && y < box.y + box.height).toBe(true);
    await window.press("Escape");
  });

  test("updates while the user types, and expands the ancestors of the search result", async () => {
    await window.clickAt("inside|");
    // The search for "inside" is still active, and "insider" matches it too, so the details must
    // show the new text.
    await window.type("r");
    await detailsOf("insider");
    await window.click(".zrv-devtools-tree input");
    // Emptying the field ends the search and returns to the tree.
    await window.press("Mod+KeyA", "Backspace");
    // The level is the depth plus one. The text lies below the document, section, table, row, cell
    // and paragraph, so its depth is 6 and its level 7.
    await window.waitFor(`document.querySelector('${SELECTED}')?.getAttribute("aria-level") === "7"`);
    // The left arrow key selects the paragraph and then collapses it.
    await window.click(SELECTED);
    await window.press("ArrowLeft", "ArrowLeft");
    await window.waitFor(`document.querySelector('${SELECTED}').textContent.startsWith("ParagraphNode")`);
    // The cursor is still behind the typed letter, so the arrow keys moved in the tree and not in
    // the document.
    expect(await window.text()).toContain("insider|");
  });

  test("removes its highlights when switched off", async () => {
    await window.choose("help", "toggleDevtools");
    // The selector matches the tree or a highlight, so both must be gone. Its double quotes are
    // replaced because it stands inside a string with double quotes.
    await window.waitFor(`!document.querySelector(".zrv-devtools-tree, ${MARKS.replaceAll('"', "'")}")`);
  });
});
