/*
 * Exercises the grid of one new workbook through real input: formulas, columns, row heights,
 * frozen columns, lists, protection, composed text, touch and sheet tabs. Steps find their pointer
 * positions from the current places of cells, and results that may arrive late are polled. The
 * tests run in order on the same sheet, so several clear it first, and those that freeze, protect
 * or open a sidebar undo this before they end.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

describe.skipIf(findWindowProblem())("a workbook in a real window", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;
  beforeAll(async () => {
    application = await DrivenApplication.start();
    window = await DrivenWorkbook.of(await application.create("XLS"));
    await window.resize(1300, 800);
  });
  /** On a busy computer, formulas are calculated a moment after the edit. */
  const expectValues = (...addresses: string[]) =>
    expect.poll(() => Promise.all(addresses.map(async (address) => (await window.cell(address))?.v?.v_)));

  test("a budget is typed, summed, and filled with formulas whose references are selected, and undone", async () => {
    await window.type("Статья\tПлан\tФакт\nАренда\t45000\t45000\nЕда\t30000\t34500");
    // The decimal key of the keypad has to give the comma that this locale expects. Together with
    // the 5 typed next, C3 becomes 34500,5.
    await window.press("NumpadDecimal");
    await window.type("5\n");
    await window.type("Всего\t=СУММ(");
    // The formula is still open, so the dragged cells become its argument.
    await window.drag(await window.centerOf("B2"), await window.centerOf("B3"));
    await window.type(")\t");
    // Alt+Equal proposes a sum of the numbers above C4, and Enter accepts it: 45000 + 34500.5 =
    // 79500.5.
    await window.press("Alt+Equal", "Enter");
    await expectValues("B4", "C4").toEqual(["75000", "79500.5"]);
    expect((await window.cell("B4"))?.f?.v_).toBe("SUM(B2:B3)");

    // A formula with an absolute reference to another sheet.
    await window.click(await window.centerOf("E2"));
    await window.press("Shift+F11");
    await window.type("1,25\n");
    // The amounts are on sheet 0, and the factor 1,25 was typed into A1 of the new sheet 1.
    await window.click(`[data-sheet="0"]`);
    await window.click(await window.centerOf("D2"));
    await window.type("=C2*");
    // Changing the sheet in the middle of a formula must keep the formula open, so that the next
    // click adds a reference to it.
    await window.click(`[data-sheet="1"]`);
    await window.click(await window.centerOf("A1"));
    // F4 makes the reference just added absolute, which the filling below relies on.
    await window.press("F4", "Enter");
    expect((await window.cell("D2"))?.f?.v_).toMatch(/^C2\*.+!\$A\$1$/);
    await expectValues("D2").toEqual(["56250"]);
    await window.click(await window.centerOf("D2"));
    await window.drag(await window.cornerOf("D2"), await window.centerOf("D3"));
    // C2 has become C3 while $A$1 stayed: 34500.5 * 1.25 = 43125.625.
    await expectValues("D3").toEqual(["43125.625"]);
    await window.press("Mod+KeyZ");
    await expectValues("D3").toEqual([undefined]);
    // The text for screen readers.
    await window.click(await window.centerOf("C3"));
    await expect.poll(() => window.evaluate("document.activeElement.ariaLabel")).toBe("C3, 34500,5");
  });

  test("columns are moved by dragging their headers, and arrow keys select references for a formula", async () => {
    await window.press("Mod+KeyA", "Mod+KeyA", "Delete", "Mod+Home");
    await window.type("1\t2\t3\n");
    const [b1, c1] = [await window.centerOf("B1"), await window.centerOf("C1")];
    // The header of column B lies just above the middle of B1, so its position is taken from that
    // cell.
    const header = { x: b1.x, y: b1.y - 18 };
    await window.click(header);
    // The drop point is right of the middle of C, which puts B behind it: 1, 2, 3 becomes 1, 3, 2.
    await window.drag(header, { x: c1.x + 30, y: header.y });
    await expectValues("A1", "B1", "C1").toEqual(["1", "3", "2"]);
    // The order 1, 2, 3 has to be back, as the formula below counts on B1 being 2.
    await window.press("Mod+KeyZ");
    await window.click(await window.centerOf("C2"));
    await window.type("=");
    // From C2 the arrows go up to C1 and left to B1, which becomes the first factor.
    await window.press("ArrowUp", "ArrowLeft");
    await window.type("*СУММ(");
    // After the bracket, the arrows start again from C2: up to C1, then extended left to A1:C1.
    // Enter also adds the missing closing bracket, and the result is 2 * (1 + 2 + 3) = 12.
    await window.press("ArrowUp", "Shift+ArrowLeft", "Shift+ArrowLeft", "Enter");
    await expectValues("C2").toEqual(["12"]);
    expect((await window.cell("C2"))?.f?.v_).toBe("B1*SUM(A1:C1)");
    await window.press("Mod+KeyZ");
  });

  test("a double click puts the caret at the pointer, and rows are high enough for their texts", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    // The corner of the empty cell is kept to check at the end that the row gets its first height
    // back.
    const empty = await window.cornerOf("A1");
    await window.type("аб");
    await window.press("Alt+Enter");
    await window.type("в г д\n");
    const [a1, corner] = [await window.centerOf("A1"), await window.cornerOf("A1")];
    // Mirroring the corner at the centre gives the opposite corner: with a centre at 100 and a
    // right edge at 140, the left edge is 60. A few pixels inside it, the caret lands before the
    // first letter.
    await window.doubleClick({ x: 2 * a1.x - corner.x + 2, y: 2 * a1.y - corner.y + 4 });
    await window.type("_\n");
    expect(await window.displayedText("A1")).toBe("_аб\nв г д");
    const header = (await window.find("#sheet")).y + 8;
    // Dragging the right border of column A leaves it about 18 pixels wide, so the text needs more
    // lines and the row has to grow.
    await window.drag({ x: corner.x, y: header }, { x: 2 * a1.x - corner.x + 18, y: header });
    expect((await window.cornerOf("A1")).y).toBeGreaterThan(corner.y + 10);
    // Undo restores the column's width, and deleting the text lets the row shrink again.
    await window.press("Mod+KeyZ", "Mod+KeyA", "Delete", "Mod+Home");
    expect(await window.cornerOf("A1")).toEqual(empty);
  });

  test("the edge of the headers is dragged to freeze and unfreeze columns", async () => {
    const { x, y } = await window.centerOf("A1");
    const [corner, b1] = [{ x: (await window.find("#sheet")).x, y: y - 18 }, await window.cornerOf("B1")];
    // This is the width of the row headers: the left edge of A1, found from its centre and corner,
    // less the left edge of the sheet.
    const width = 2 * x - (await window.cornerOf("A1")).x - corner.x;
    // The edge is dropped at the right end of column B, so A and B are frozen.
    await window.drag({ x: corner.x + width, y: corner.y }, b1);
    await window.wheel(b1, { x: 400 });
    expect((await window.centerOf("A1")).x).toBe(x);
    // The edge is now at the end of B. Dragging it back to the row headers, at a lower point this
    // time, unfreezes the columns.
    await window.drag({ x: b1.x, y: b1.y + 200 }, { x: corner.x + width + 1, y: b1.y + 200 });
    await window.wheel(b1, { x: 400 });
    // The cell was scrolled out of view.
    await expect(window.centerOf("A1")).rejects.toThrow();
    await window.press("Mod+Home");
  });

  test("a list takes its values from cells, offers them, refuses others, and can still be used when its sheet is protected", async () => {
    await window.press("Mod+KeyA", "Delete", "Mod+Home");
    for (const text of ["yes", "no", "yes", "no"]) {
      await window.type(text);
      await window.press("Enter");
    }
    await window.drag(await window.centerOf("A1"), await window.centerOf("A4"));
    await window.choose("data", "ShowValidations");
    // The panel fills its items from the selected cells. Waiting for them keeps the next item from
    // being added too early.
    await window.waitFor(`document.querySelector("[data-testid=item-1]")?.value === "no"`);
    await window.click("[data-testid=add-item]");
    await window.type("maybe");
    await window.click("[data-testid=values-from-cells]");
    await window.drag(await window.centerOf("A1"), await window.centerOf("A2"));
    await window.waitFor(`document.querySelector("[data-testid=validation-source]").value === "A1:A2"`);
    // Returning to written values must bring back the list with maybe, which is chosen from it
    // further down.
    await window.click("[data-testid=values-written]");
    await window.click("[data-testid=validation-cells]");
    await window.press("Mod+KeyA");
    // The range goes one row beyond the selected cells, so the empty A5 gets a list too.
    await window.type("A1:A5");
    // The first Enter accepts the cells, the second one saves.
    await window.press("Enter", "Enter");
    await window.find("[data-testid=validation-0]");

    // The arrow of a cell that isn't active yet.
    const corner = await window.cornerOf("A5");
    // The arrow is drawn inside the cell, a little left of its right edge.
    await window.click({ x: corner.x - 12, y: corner.y - 9 });
    await window.find("[data-testid=value-list-search]");
    await window.press("Escape");

    await window.press("Mod+Home", "Alt+ArrowDown");
    await window.find("[data-testid=value-list-search]");
    // Part of a value is enough to find it, and Enter takes the match.
    await window.type("may");
    await window.press("Enter");
    await expect.poll(() => window.displayedText("A1")).toBe("maybe");
    await window.type("never");
    await window.press("Enter");
    await window.click(await window.centerOf("C3"));
    // A value outside the list isn't accepted by Enter or by leaving the cell: the editor stays
    // open with it until Escape drops it.
    expect(await window.textOf(".zrv-cell-editor[data-editing]")).toBe("never");
    await window.press("Escape");

    await window.choose("data", "ShowProtection");
    await window.drag(await window.centerOf("A1"), await window.centerOf("A4"));
    // Opened cells stay editable under protection. B1 isn't one of them, so the x typed there is
    // ignored.
    await window.click("[data-testid=open-cells]");
    await window.click("[data-testid=protect-0]");
    await window.click(await window.centerOf("B1"));
    await window.type("x");
    await window.click(await window.centerOf("A1"));
    // The value must also pass the list, and no is one of its items.
    await window.type("no");
    await window.press("Enter");
    expect([await window.displayedText("A1"), await window.displayedText("B1")]).toEqual(["no", ""]);
    // The same button lifts the protection, without which the next tests couldn't write to the
    // sheet.
    await window.click("[data-testid=protect-0]");
    await window.click(".zrv-sidebar .tessel-panel-header button");
  });

  test("editing a formula continues while a function is searched, and ends when the user types into a sidebar", async () => {
    // Gives the text of the open cell editor, or undefined when no cell is being edited.
    const typed = () => window.textOf(".zrv-cell-editor[data-editing]");
    await window.choose("data", "ShowValidations");
    // The panel takes the focus when it opens.
    await expect.poll(() => window.hasFocus(".zrv-sidebar")).toBe(true);
    await window.click(await window.centerOf("F3"));
    await window.type("=1+");
    await window.choose("insert", "totals", "allFunctions");
    await window.find("[data-testid=find-function]");
    await window.type("МАКС\n");
    // The chosen function goes in at the caret with its opening bracket, so the argument can be
    // typed straight on.
    await expect.poll(typed).toBe("=1+МАКС(");
    await window.type("2)");
    // As with the Tab key.
    await window.evaluate(`document.querySelector("[data-testid=add-item]").focus()`);
    expect(await typed()).toBe("=1+МАКС(2)");
    // A click into a field of the sidebar does end it, and the formula is saved rather than
    // dropped: 1 + 2 = 3.
    await window.click("[data-testid=validation-cells]");
    expect(await typed()).toBeUndefined();
    await expect.poll(() => window.displayedText("F3")).toBe("3");
    await window.click(".zrv-sidebar .tessel-panel-header button");
  });

  test("a dead key, an input method and fast typing lose no characters", async () => {
    await window.click(await window.centerOf("G1"));
    await window.compose("´");
    await window.insertText("é");
    // The first é came from the composition, and these two letters complete été without a pause.
    await window.type("t\u00e9");
    await window.press("Enter");
    await window.compose("かん");
    await window.insertText("漢");
    await window.press("Enter");
    const numbers = Array.from({ length: 60 }, (_, at) => `${at + 1}`);
    // The numbers are sent in one go, so characters can arrive while the previous cell is still
    // being saved.
    await window.type(`${numbers.join("\n")}\n`);
    await window.press("Mod+Home");
    expect([await window.displayedText("G1"), await window.displayedText("G2")]).toEqual(["été", "漢"]);
    await expectValues(...numbers.map((_, at) => `G${at + 3}`)).toEqual(numbers);
  });

  test("cells are selected, resized, scrolled and opened by touch", async () => {
    await window.press("Mod+Home");
    await window.touch(await window.centerOf("B2"));
    // A drag that starts on the corner of the selection extends it to B2:C4, while one that starts
    // elsewhere, as below, scrolls.
    await window.touch(await window.cornerOf("B2"), await window.centerOf("C4"));
    await window.press("Mod+KeyB");
    const styles = await Promise.all(["B2", "C4", "D4"].map(async (address) => (await window.cell(address))?.s ?? 0));
    expect(styles.map((style) => style > 0)).toEqual([true, true, false]);
    const before = await window.centerOf("B9");
    await window.touch({ x: 500, y: 600 }, { x: 500, y: 500 });
    expect((await window.centerOf("B9")).y).toBeLessThan(before.y - 50);
    await window.touch(await window.centerOf("E9"));
    await window.type("палец\n");
    expect(await window.displayedText("E9")).toBe("палец");
  });

  test("text typed after a command from the menu of a sheet's tab goes into the cells", async () => {
    for (const choice of ["AddSheet", "DuplicateSheet"]) {
      await window.rightClick(".zrv-sheet-tabs [aria-selected=true]");
      await window.choose(`${choice}.tab`);
      await window.press("Mod+Home");
      // The text differs in each round, so a value left by the first can't pass for the second. It
      // reaches A1 if the focus has returned from the menu to the cells.
      await window.type(`${choice}\n`);
      expect(await window.displayedText("A1")).toBe(choice);
    }
  });
});
