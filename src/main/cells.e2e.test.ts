/*
 * Plays through typical work in one new workbook: typing and filling formulas, composing
 * characters, and using touch. Each step goes through the window as user input, and results are
 * read from the stored cells or the displayed text. The tests share the workbook but not their
 * cells: the budget fills A1:D4, the typing test uses column G, and touch formats B2:C4 before it
 * writes to E9.
 */
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

describe.skipIf(whyNoWindows())("a workbook in the user's hands", () => {
  let application: DrivenApplication;
  let window: DrivenWorkbook;
  beforeAll(async () => {
    application = await DrivenApplication.start();
    window = await DrivenWorkbook.of(await application.create("XLS"));
    await window.resize(1300, 800);
  });
  // Reads the cells at the same time and returns their stored values in the order of the
  // addresses, with undefined for an empty cell.
  const values = (...addresses: string[]) =>
    Promise.all(addresses.map(async (address) => (await window.cell(address))?.v?.v_));

  test("a budget is typed, totalled, pointed together, filled and undone", async () => {
    // A tab goes one cell to the right, and a newline returns to column A of the next row. The
    // comma in 34500,5 is the decimal separator, and the stored value has a point.
    await window.type("Статья\tПлан\tФакт\nАренда\t45000\t45000\nЕда\t30000\t34500,5\n");
    await window.type("Всего\t=СУММ(");
    // Dragging while the formula is open inserts B2:B3 at the caret instead of ending the edit.
    await window.drag(await window.placeOf("B2"), await window.placeOf("B3"));
    await window.type(")\t");
    await window.press("Alt+Equal");
    expect(await values("B4", "C4")).toEqual(["75000", "79500.5"]);
    expect((await window.cell("B4"))?.f?.v_).toBe("SUM(B2:B3)");

    // A formula that reads another sheet, with its reference made absolute.
    await window.click(await window.placeOf("E2"));
    await window.press("Shift+F11");
    await window.type("1,25\n");
    await window.click(`[data-sheet="0"]`);
    await window.click(await window.placeOf("D2"));
    await window.type("=C2*");
    await window.click(`[data-sheet="1"]`);
    await window.click(await window.placeOf("A1"));
    await window.press("F4", "Enter");
    // The name of the new sheet isn't fixed, so the pattern accepts any.
    expect((await window.cell("D2"))?.f?.v_).toMatch(/^C2\*.+!\$A\$1$/);
    expect(await values("D2")).toEqual(["56250"]);
    await window.click(await window.placeOf("D2"));
    await window.drag(await window.cornerOf("D2"), await window.placeOf("D3"));
    // Filling turns C2 into C3 but keeps $A$1, so D3 is 34500.5 * 1.25 = 43125.625.
    expect(await values("D3")).toEqual(["43125.625"]);
    await window.press("Mod+KeyZ");
    expect(await values("D3")).toEqual([undefined]);
  });

  test("a dead key, an input method and quick typing lose nothing", async () => {
    await window.click(await window.placeOf("G1"));
    // The accent is a provisional text that the inserted é replaces. With t and é typed after it,
    // G1 becomes été.
    await window.compose("´");
    await window.insertText("é");
    await window.type("t\u00e9");
    await window.press("Enter");
    await window.compose("かん");
    await window.insertText("漢");
    await window.press("Enter");
    const numbers = Array.from({ length: 60 }, (_, at) => `${at + 1}`);
    await window.type(`${numbers.join("\n")}\n`);
    await window.press("Mod+Home");
    expect([await window.shownText("G1"), await window.shownText("G2")]).toEqual(["été", "漢"]);
    // G1 and G2 are taken, so the numbers 1 to 60 are in G3 to G62.
    expect(await values(...numbers.map((_, at) => `G${at + 3}`))).toEqual(numbers);
  });

  test("a finger selects, drags a corner, scrolls and opens a cell", async () => {
    await window.press("Mod+Home");
    await window.touch(await window.placeOf("B2"));
    await window.touch(await window.cornerOf("B2"), await window.placeOf("C4"));
    await window.press("Mod+KeyB");
    const styles = await Promise.all(["B2", "C4", "D4"].map(async (address) => (await window.cell(address))?.s ?? 0));
    // A cell without a style counts as 0. D4 lies just outside the dragged range and must stay
    // plain.
    expect(styles.map((style) => style > 0)).toEqual([true, true, false]);
    const before = await window.placeOf("B9");
    await window.touch({ x: 500, y: 600 }, { x: 500, y: 500 });
    // The swipe is 100 pixels long, and half of that is enough to prove scrolling.
    expect((await window.placeOf("B9")).y).toBeLessThan(before.y - 50);
    await window.touch(await window.placeOf("E9"));
    await window.type("палец\n");
    expect(await window.shownText("E9")).toBe("палец");
  });
});
