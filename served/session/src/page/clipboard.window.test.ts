/*
 * Checks copying and pasting in web pages, using real key presses and the clipboard of the system.
 * `offer` and `taken` play the part of other programs, and `refuse` makes reading through the
 * clipboard API fail and records the attempt. The tests cover pasting without permission,
 * formatting carried between two users' documents, and a user who may not copy.
 */
import { spawnSync } from "node:child_process";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import {
  DrivenDocument,
  type DrivenWindow,
  DrivenWorkbook,
  makeDocument,
  packBody,
  writeToClipboard,
} from "@zorvy/main/testing";
import type { TestUser } from "@zorvy/session-client/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const DIALOG_BUTTON = "[data-testid=ClipboardAccessDialog-confirm-button]";

/** May edit a document, but not download or copy it. */
const BORIS = { id: 2, name: "Борис", canEdit: true, canDownload: false };

/** Simulates a browser in which the user denies access to the clipboard. */
const refuse = (window: DrivenWindow) =>
  window.evaluate(`void (navigator.clipboard.read = async () => {
    window.hasAsked = true;
    throw new DOMException("Read permission denied.", "NotAllowedError");
  })`);

/**
 * Puts plain text on the clipboard as if another program had copied it.
 */
const offer = (text: string) => writeToClipboard("UTF8_STRING", text);

/** The clipboard contents as other programs receive them. */
const taken = (type = "UTF8_STRING") =>
  spawnSync("xclip", ["-selection", "clipboard", "-o", "-t", type], { encoding: "utf8" }).stdout;

/**
 * Polls because the toast appears some time after the key press.
 */
const isForbidden = (window: DrivenWindow) =>
  expect.poll(() => window.textOf("[data-testid=toast]")).toContain("Копирование из этого документа запрещено");

describe.skipIf(findWindowProblem())("the clipboard in a web page", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  test("can be pasted into a workbook with the keyboard without permission, and the menu explains that", async () => {
    const row = `<row r="1"><c r="A1" s="1"><v>0.125</v></c><c r="B1"><f>A1*2</f></c></row>`;
    // Number format 1 shows whole numbers, so the 0.125 in A1 is displayed as “0”.
    const styles = `<cellXfs><xf/><xf numFmtId="1" applyNumberFormat="1"/></cellXfs>`;
    const file = await site.share(
      "цены.xlsx",
      await workbookFile({ styles, sheets: { Data: `<sheetData>${row}</sheetData>` } }),
    );
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    await refuse(anna);
    const valueAt = async (address: string) => (await anna.cell(address))?.v?.v_;

    // Copies A1:B1 and pastes it one row lower, where the relative formula A1*2 becomes A2*2.
    await anna.press("Mod+Home", "Shift+ArrowRight", "Mod+KeyC", "ArrowDown", "Mod+KeyV");
    await expect.poll(async () => (await anna.cell("B2"))?.f?.v_).toBe("A2*2");
    // Three steps from A2 lead to D2, so the formula lands in E2 and refers to D2.
    await anna.press("ArrowRight", "ArrowRight", "ArrowRight");
    await anna.choose("edit", "pasteSpecial", "PasteFormulas");
    await expect.poll(async () => (await anna.cell("E2"))?.f?.v_).toBe("D2*2");
    await anna.press("Mod+Home", "ArrowDown");
    // The displayed text is only "0".
    await anna.press("ArrowDown", "Mod+Shift+KeyV");
    // The value must come from the copied cell, since the displayed text would give 0.
    await expect.poll(() => valueAt("A3")).toBe("0.125");
    // The tab separates columns: pasted at A4, the 7 goes to A4 and the 8 to B4.
    await offer("7\t8");
    await anna.press("ArrowDown", "Mod+KeyV");
    await expect.poll(() => valueAt("B4")).toBe("8");
    // Up to here nothing has called the refused `read`, not even the paste command chosen from the
    // menu, because the page itself had copied those cells.
    expect(await anna.evaluate("window.hasAsked")).toBeUndefined();

    await anna.press("ArrowDown");
    // The contents now come from another program, so the menu can't paste them without permission.
    // A dialog appears instead, and after it is confirmed the keyboard still works.
    await anna.choose("edit", "Paste");
    await anna.click(DIALOG_BUTTON);
    await anna.press("Mod+KeyV");
    await expect.poll(() => valueAt("B5")).toBe("8");
    await anna.close();
  });

  test("can be pasted into a text document without permission, including text that was just copied", async () => {
    const file = await site.share("письмо.docx", makeDocument(["Цена"]), { editing: "crdt" });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    await refuse(anna);
    // Different text on the clipboard beforehand would show up in the document if the paste used
    // old contents instead of the fresh copy.
    await offer("?");
    await anna.select("[Цена]");
    await anna.press("Mod+KeyB", "Mod+KeyC", "ArrowRight", "Mod+KeyV");
    await expect.poll(() => anna.text()).toBe("ЦенаЦена|¶");
    // Pasting without formatting must work without permission, too.
    await anna.press("Mod+Shift+KeyV");
    await expect.poll(() => anna.text()).toBe("ЦенаЦенаЦена|¶");
    expect(await anna.evaluate("window.hasAsked")).toBeUndefined();
    await anna.close();
  });

  test("keeps numbering, footnotes and tab stops when paragraphs are pasted in another user's browser", async () => {
    const level = (at: number, text: string) =>
      `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl>`;
    // Positions are in twentieths of a point, so 9000 is the 450pt expected in the copied HTML
    // below.
    const tabs = '<w:tabs><w:tab w:val="right" w:leader="dot" w:pos="9000"/></w:tabs>';
    const clause = (text: string, at: number) =>
      `<w:p><w:pPr><w:numPr><w:ilvl w:val="${at}"/><w:numId w:val="1"/></w:numPr>${tabs}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
    // Ends with the closing tag of a paragraph because it replaces that tag in the first clause,
    // which puts the reference inside the paragraph.
    const note = '<w:r><w:footnoteReference w:id="1"/></w:r></w:p>';
    const contract = packBody(clause("Цена", 0).replace("</w:p>", note) + clause("Срок", 1) + clause("Итог", 1), {
      footnotes: `<w:footnote w:id="1"><w:p><w:r><w:t>С налогом</w:t></w:r></w:p></w:footnote>`,
      numbering: `<w:abstractNum w:abstractNumId="0">${level(0, "%1.") + level(1, "%1.%2.")}</w:abstractNum>
        <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`,
    });
    const open = async (name: string, data: Uint8Array, user: TestUser) =>
      DrivenDocument.of(await site.open(await site.share(name, data, { editing: "crdt" }), user));
    const anna = await open("договор.docx", contract, ANNA);
    // The square stands for the footnote reference. The third clause is left out, so only part of
    // the list is copied.
    await anna.select("[Цена◻¶Срок¶]");
    await anna.press("Mod+KeyC");
    // Plain text has no mark for the footnote. Polling also makes sure that the copy is complete
    // before Vera pastes.
    await expect.poll(() => taken()).toBe("Цена\nСрок");
    const vera = await open("новый.docx", makeDocument(["Иное"]), { id: 3, name: "Вера", canEdit: true });
    await refuse(vera);
    await vera.select("|Иное");
    await vera.press("Mod+KeyV");
    await expect.poll(() => vera.text()).toBe("Цена◻¶Срок¶|Иное¶");
    await vera.select("[Цена◻¶Срок¶]");
    await vera.press("Mod+KeyC");
    // Copying again from Vera's document shows what survived the paste: the second numbering
    // level, the dotted tab stop and the text of the footnote. The `s` flag lets the pattern run
    // across line breaks.
    await expect.poll(() => taken("text/html")).toMatch(/"%1\.%2\.".*right dotted 450pt.*С налогом/s);
    await anna.close();
    await vera.close();
  });

  test("stays unchanged if the user may not download the document", async () => {
    const text = await site.share("тайна.docx", makeDocument(["Цена"]), { editing: "crdt" });
    const page = await DrivenDocument.of(await site.open(text, BORIS));
    // This text must still be on the clipboard at the end, which proves that nothing replaced it.
    await offer("?");
    await page.select("[Цена]");
    await page.press("Mod+KeyC", "Mod+KeyX");
    await isForbidden(page);
    // The refused cut must not delete the text either, and the selection stays as it was.
    expect([taken(), await page.text()]).toEqual(["?", "[Цена]¶"]);
    await page.close();

    const row = `<row r="1"><c r="A1" t="str"><v>Цена</v></c></row>`;
    const cells = await workbookFile({ sheets: { Data: `<sheetData>${row}</sheetData>` } });
    const sheet = await DrivenWorkbook.of(await site.open(await site.share("тайна.xlsx", cells), BORIS));
    await sheet.press("Mod+Home", "Mod+KeyC");
    await isForbidden(sheet);
    // F2 opens the cell for editing, where copying and cutting act on the selected text instead of
    // the cell. They must be refused there as well, so Enter leaves the value as it was.
    await sheet.press("F2", "Mod+KeyA", "Mod+KeyC", "Mod+KeyX", "Enter");
    expect([taken(), await sheet.displayedText("A1")]).toEqual(["?", "Цена"]);
    await sheet.close();
  });
});
