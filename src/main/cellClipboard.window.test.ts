/*
 * Copies, cuts and pastes cells, text and pictures with real keys, pointer and system clipboard,
 * and checks the resulting cells, styles and saved parts. The tests run in order in one shared
 * workbook window, and clear its cells at their start or end. Pictures that lie above the cells
 * can outlast a test, so later ones have to avoid the places they cover. Because the clipboard and
 * the sheet change some time after a key press, the tests poll for a result before they continue.
 * Two tests open a second workbook to paste across windows.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { SheetOp } from "@zorvy/instructions";
import { workbookFile } from "@zorvy/workbook/testing";
import { strFromU8, unzipSync } from "fflate";
import { assert, beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook, drawPicture, writeToClipboard } from "./testing/index.ts";

describe.skipIf(findWindowProblem())("copying and pasting cells in real windows", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;

  // Returns the value as it is stored, with a decimal point even where the sheet displays a comma,
  // or undefined for an empty cell.
  const valueAt = async (address: string) => (await window.cell(address))?.v?.v_;
  // Reads the state of the toolbar button, which follows the active cell. The result is the text
  // "true" or "false", not a boolean.
  const isBold = () => window.evaluate(`document.querySelector("button[data-action=FontBold]").ariaPressed`);

  beforeAll(async () => {
    application = await DrivenApplication.start();
    const bytes = await workbookFile({ sheets: { A: "<sheetData/>" } });
    window = await DrivenWorkbook.of(await application.openFile("a.xlsx", bytes));
  });

  test("cells are copied, cut and pasted with the keyboard, and each paste is one step of undo", async () => {
    // Fills A1 to D1, since each tab moves one cell to the right.
    await window.type("5\t=A1*2\t007\t15.03.2026\n");
    await window.press("Mod+Home", "Shift+ArrowRight", "Shift+ArrowRight", "Shift+ArrowRight", "Mod+KeyC");
    // Copying ends some time after the key press. A paste before that could insert the previous
    // content of the clipboard.
    await expect.poll(() => window.evaluate("navigator.clipboard.readText()")).toContain("15.03");
    await window.press("ArrowDown", "ArrowDown", "Mod+KeyV");
    await expect.poll(() => valueAt("A3")).toBe("5");
    // The copy is two rows lower, so its relative reference moves from A1 to A3.
    expect((await window.cell("B3"))?.f?.v_).toBe("A3*2");
    await window.press("Mod+KeyZ");
    await expect.poll(() => valueAt("A3")).toBe(undefined);
    // Only A1 is cut. B1 stays where it is, but its formula follows the moved cell and becomes
    // A5*2.
    await window.press("Mod+Home", "Mod+KeyX", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowDown", "Mod+KeyV");
    await expect.poll(() => valueAt("A5")).toBe("5");
    expect([await valueAt("A1"), (await window.cell("B1"))?.f?.v_]).toEqual([undefined, "A5*2"]);
  });

  test("the last paste can be changed to values only, and both are undone in one step", async () => {
    await window.press("Mod+Home");
    await window.type("2\t=A1*3\n");
    await window.press("Mod+Home", "Shift+ArrowRight", "Mod+KeyC", "ArrowDown", "ArrowDown", "Mod+KeyV");
    await window.click(".zrv-paste-options button");
    await window.click('[data-action="SwitchPaste.values"]');
    // The formula is replaced by its result, 2 * 3 = 6.
    await expect.poll(async () => (await window.cell("B3"))?.f).toBe(undefined);
    expect(await valueAt("B3")).toBe("6");
    // If the paste and the change to values were separate steps, this undo would bring back the
    // formula instead of the empty cell.
    await window.press("Mod+KeyZ");
    await expect.poll(() => valueAt("B3")).toBe(undefined);
    await window.press("Escape", "Mod+KeyA", "Delete");
  });

  test("the context menu inserts copied cells and moves the existing ones", async () => {
    await window.press("Mod+Home");
    await window.type("1\n2\n");
    // Copies A2, then opens the context menu on A1, so the 2 is inserted above the existing 1 and
    // 2.
    await window.press("Mod+Home", "ArrowDown", "Mod+KeyC", "ArrowUp", "Shift+F10");
    await window.choose("InsertCopiedCellsMoveDown");
    await expect
      .poll(async () => [await valueAt("A1"), await valueAt("A2"), await valueAt("A3")])
      .toEqual(["2", "1", "2"]);
    await window.press("Escape", "Mod+KeyA", "Delete");
  });

  test("a paste splits merged cells only if the user agrees", async () => {
    await window.press("Mod+Home");
    await window.type("1\t2\n");
    // Merges the cells directly, because only the paste is tested here.
    await window.apply({
      t: SheetOp.InsertElement,
      path: ["worksheet", 0, "mergeCells", "mergeCell", 0],
      content: { ref: "B3:C3" },
    });
    // The two copied cells would cover A3 and B3, but B3 is only one half of the merged range, so
    // the application has to ask.
    await window.press("Mod+Home", "Shift+ArrowRight", "Mod+KeyC", "ArrowDown", "ArrowDown", "Mod+KeyV");
    await window.click("[data-testid=modal-button-cancel]");
    expect(await valueAt("A3")).toBe(undefined);
    // After a refusal, the copied cells are still available and A3 is still selected, so pasting
    // again asks the same question.
    await window.press("Mod+KeyV");
    await window.find("[data-testid=modal-button-submit]");
    // If users keep typing because they haven't seen the question, their keys don't answer it and no text is lost.
    await window.type("25\n");
    expect(await valueAt("A3")).toBe(undefined);
    await window.click("[data-testid=modal-button-submit]");
    await expect.poll(() => valueAt("B3")).toBe("2");
    // The text typed during the question, with its line break, can be fetched after the answer.
    await window.click("[data-testid=copy-typed-text]");
    await expect.poll(() => window.evaluate("navigator.clipboard.readText()")).toBe("25\n");
    await window.press("Escape", "Mod+KeyA", "Delete");
  });

  test("the format painter applies its format once, and after a double click until Escape", async () => {
    const styleOf = async (address: string) => (await window.cell(address))?.s;
    await window.press("Mod+Home", "Mod+KeyB");
    // The tests compare this reference to a style, which is the same for cells with equal
    // formatting.
    const bold = await styleOf("A1");
    await window.click("[data-action=CopyFormat]");
    await window.click(await window.centerOf("E9"));
    await expect.poll(() => styleOf("E9")).toBe(bold);
    // The painter was used up by E9, so this click merely selects E10. The last check confirms
    // that its style is still undefined.
    await window.click(await window.centerOf("E10"));
    await window.press("Mod+Home");
    await window.click("[data-action=CopyFormat]", { count: 2 });
    await window.click(await window.centerOf("E11"));
    await window.click(await window.centerOf("E12"));
    await expect.poll(() => styleOf("E12")).toBe(bold);
    // Ends the painter that the double click has kept active, so E13 remains without a style.
    await window.press("Escape");
    await window.click(await window.centerOf("E13"));
    expect([await styleOf("E10"), await styleOf("E11"), await styleOf("E13")]).toEqual([undefined, bold, undefined]);
  });

  test("a pasted picture is placed at the active cell, and saved", async () => {
    const png = join(application.folder, "flag.png");
    await drawPicture(window, png);
    await writeToClipboard("image/png", readFileSync(png));
    // Two steps down from A1 make A3 the active cell, which the check of the saved drawing relies
    // on.
    await window.press("Mod+Home", "ArrowDown", "ArrowDown", "Mod+KeyV");
    await window.find(".zrv-drawing");
    const count = () => window.evaluate<number>("document.querySelectorAll('.zrv-drawing').length");
    // The pasted picture is selected, so these keys act on it and not on the cell. Pasting and
    // duplicating add one each: 1 + 1 + 1 = 3.
    await window.press("Mod+KeyC", "Mod+KeyV", "Mod+KeyD");
    await expect.poll(count).toBe(3);
    await window.press("Mod+KeyX");
    await expect.poll(count).toBe(2);
    await window.dropFiles(await window.centerOf("K2"), png);
    await expect.poll(count).toBe(3);
    await window.press("Delete");
    const saved = join(application.folder, "b.xlsx");
    assert((await application.saveAs(window, saved)).ok);
    const parts = unzipSync(readFileSync(saved));
    // The picture is stored byte for byte, without being encoded again.
    expect(Buffer.from(parts["xl/media/image1.png"]!).equals(readFileSync(png))).toBe(true);
    // Rows of a drawing's anchor count from 0, so 2 stands for row 3, where A3 is. The flag `s`
    // lets the pattern continue across line breaks.
    expect(strFromU8(parts["xl/drawings/drawing1.xml"]!)).toMatch(/<xdr:row>2<.*r:embed="rId1"/s);
  });

  test("pictures in a pasted table are placed in their cells, except for links to local files", async () => {
    const png = join(application.folder, "cell.png");
    await drawPicture(window, png);
    const picture = `<img src="data:image/png;base64,${readFileSync(png, "base64")}">`;
    // HTML allows the closing tags of cells and rows to be omitted. The table has a picture in A1
    // and A2, a link to a local file in B1, and a picture followed by text in C1.
    const table = `<table><tr><td>${picture}<td><img src="file://${png}"><td>${picture}a<tr><td>${picture}</table>`;
    await writeToClipboard("text/html", table);
    await window.press("Mod+KeyA", "Delete", "Mod+Home", "Mod+KeyV");
    await expect.poll(() => window.displayedText("C1")).toBe("a");
    // The pictures arrive after the text.
    await expect
      .poll(async () => !!(await window.cell("A1"))?.zorvyVm && !!(await window.cell("A2"))?.zorvyVm)
      .toBe(true);
    const cells = await Promise.all(["A1", "A2", "B1"].map((address) => window.cell(address)));
    // A cell with a picture has the error #VALUE! as its ordinary value, and `zorvyVm` leads to
    // the picture. Equal pictures share one reference, also when they are inserted from a file or
    // an address below.
    expect(cells.slice(0, 2)).toMatchObject([{ v: { v_: "#VALUE!" } }, { zorvyVm: cells[0]?.zorvyVm }]);
    expect(cells[2]?.v).toBe(undefined);
    await window.click(await window.centerOf("H3"));
    await window.pickFiles(() => window.choose("insert", "InsertCellPicture"), png);
    await expect.poll(async () => (await window.cell("H3"))?.zorvyVm).toBe(cells[0]?.zorvyVm);
    // The error value of the cell must not appear in the formula bar.
    expect(await window.textOf(".zrv-formula-input")).toBe("");
    await window.press("ArrowDown");
    await window.choose("insert", "InsertPictureFromAddress");
    await window.click("[data-testid=picture-other-place]");
    await window.click("[data-testid=picture-address]");
    // Cuts off the 10 characters before the address and the 2 after it, which leaves the data URL.
    await window.insertText(picture.slice('<img src="'.length, -'">'.length));
    await window.press("Enter");
    await expect.poll(async () => (await window.cell("H4"))?.zorvyVm).toBe(cells[0]?.zorvyVm);
    // The button that enlarges the picture doesn't cover the button of a filter.
    await window.press("ArrowUp", "Shift+ArrowDown", "Mod+Shift+KeyL");
    await window.find("[data-testid=view-picture]");
    // If the other button lay on top, it would receive this click and the filter's pop-up wouldn't
    // open.
    await window.click(".zrv-filter-button");
    await window.find("[data-testid=filter-popup]");
    await window.press("Escape");
  });

  test("text that is copied from a cell keeps its formatting", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("one two\n");
    // The text is made bold only while A1 is being edited, and Escape discards that after copying.
    // So A2 must become bold while A1 stays as it was.
    await window.press("ArrowUp", "F2", "Mod+KeyA", "Mod+KeyB", "Mod+KeyC", "Escape", "ArrowDown", "Mod+KeyV");
    await expect.poll(() => valueAt("A2")).toBeDefined();
    await expect.poll(isBold).toBe("true");
    await window.press("ArrowUp");
    await expect.poll(isBold).toBe("false");
  });

  test("when a cell is pasted into the text of another one, its lines are inserted with the formatting chosen there", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("one");
    await window.press("Alt+Enter");
    await window.type("two\n");
    // B1 is in editing mode with bold switched on when the plain text of A1 arrives. The pasted
    // lines take that formatting, and the typed exclamation mark follows them.
    await window.press("ArrowUp", "Mod+KeyC", "ArrowRight", "F2", "Mod+KeyB", "Mod+KeyV");
    await window.type("!\n");
    await expect.poll(() => window.displayedText("B1")).toBe("one\ntwo!");
    await window.press("ArrowUp");
    await expect.poll(isBold).toBe("true");
  });

  test("a picture pasted into a cell's text replaces none of its letters", async () => {
    const png = join(application.folder, "letters.png");
    await drawPicture(window, png);
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("one two\n");
    await writeToClipboard("image/png", readFileSync(png));
    // The whole text is selected during the paste, so a picture treated as text would replace it.
    // End then places the caret behind the last letter.
    await window.press("ArrowUp", "F2", "Mod+KeyA", "Mod+KeyV", "End");
    await window.type("!\n");
    await expect.poll(() => window.displayedText("A1")).toBe("one two!");
  });

  test("ranges in the same rows are copied together", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("1\t2\t3\n4\t5\t6\n");
    await window.drag(await window.centerOf("C1"), await window.centerOf("C2"));
    // Column A is added to the selection after column C, but the copy follows the order in the
    // sheet.
    await window.drag(await window.centerOf("A1"), await window.centerOf("A2"), { holding: "Mod" });
    await window.press("Mod+KeyC");
    await expect.poll(() => window.evaluate("navigator.clipboard.readText()")).toBe("1\t3\n4\t6");
    // A cell that isn't covered by a picture.
    await window.click(await window.centerOf("H1"));
    // The gap of column B isn't pasted: 1 and 3 go to H1 and I1, 4 and 6 to H2 and I2.
    await window.press("Mod+KeyV");
    await expect.poll(async () => [await valueAt("H1"), await valueAt("I2")]).toEqual(["1", "6"]);
    await window.press("Escape");
  });

  test("a range is pasted into another window through the system's clipboard", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("1,25\tПривет\t=A1*2\n");
    // The result must be calculated before copying, as the clipboard's text contains it.
    await expect.poll(() => valueAt("C1")).toBe("2.5");
    await window.press("Mod+Home", "Mod+KeyB", "Shift+ArrowRight", "Shift+ArrowRight", "Mod+KeyC");
    await expect.poll(() => window.evaluate("navigator.clipboard.readText()")).toBe("1,25\tПривет\t2,5");
    const other = await DrivenWorkbook.of(await application.create("XLS"));
    await other.press("ArrowDown", "Mod+KeyV");
    await expect.poll(async () => (await other.cell("A2"))?.v?.v_).toBe("1.25");
    // The plain text on the clipboard has only the result 2,5. The formula in C2 shows that the
    // cells themselves are transferred, with the reference moved from row 1 to row 2.
    expect([(await other.cell("B2"))?.t, (await other.cell("C2"))?.f?.v_]).toEqual(["s", "A2*2"]);
    await other.close();
  });

  test("cut cells are removed from their workbook after they are pasted into another one, with their lists", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    await window.type("7\t=A1+1\n");
    // Gives A1 a list with the choices 7 and 8, which has to move along with the cut cell.
    const content = { type: "list", sqref: ["A1"], formula1: { v_: '"7,8"' } };
    const list = ["worksheet", 0, "dataValidations", "dataValidation"];
    await window.apply({ t: SheetOp.InsertElement, path: [...list, 0], content });
    await window.press("Mod+Home", "Shift+ArrowRight", "Mod+KeyX");
    await expect.poll(() => window.evaluate("navigator.clipboard.readText()")).toBe("7\t8");
    const other = await DrivenWorkbook.of(await application.create("XLS"));
    await other.press("ArrowDown", "Mod+KeyV");
    // The source is emptied only after the other window has inserted the cells, so this takes a
    // moment.
    await expect.poll(() => valueAt("A1")).toBe(undefined);
    expect((await other.cell("B2"))?.f?.v_).toBe("A2+1");
    // Opens the list of A2, which proves that it has arrived in the other workbook.
    await other.press("Alt+ArrowDown");
    await other.find("[role=listbox]");
    await other.press("Escape");

    // The removal is a step in the history of the source window, and undoing it there restores the
    // cells.
    await window.press("Mod+KeyZ");
    await expect.poll(() => valueAt("A1")).toBe("7");
    // When another program copies something, the cells are no longer on the clipboard of any window.
    const isKnown = (where: DrivenWorkbook) => where.evaluate(`"cells-on-clipboard" in localStorage`);
    expect(await isKnown(window)).toBe(true);
    // Takes the place of another program. The entry has to disappear from the storage that the
    // windows share.
    await writeToClipboard("text/plain", "9");
    await expect.poll(() => isKnown(other)).toBe(false);
    await other.close();
  });
});
