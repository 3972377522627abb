/*
 * Takes one small list through filtering, sorting, replacing and searching, nearly all of it by
 * keyboard. Each step works on what the previous ones left, so their order can't be changed. The
 * focus has to be in the right place every time, as a key that goes elsewhere makes a later check
 * fail.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { beforeAll, describe, expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook } from "./testing/index.ts";

const popup = `[data-testid="filter-popup"]`;
const text = (cell: string, words: string) => `<c r="${cell}" t="inlineStr"><is><t>${words}</t></is></c>`;
const rows = ["Товар", "Чай", "Хлеб", "Чайник"].map(
  (words, at) => `<row r="${at + 1}">${text(`A${at + 1}`, words)}<c r="B${at + 1}"><v>${at}</v></c></row>`,
);

describe.skipIf(findWindowProblem())("lists in a real window", () => {
  let window: DrivenWorkbook;

  beforeAll(async () => {
    const application = await DrivenApplication.start();
    const bytes = await workbookFile({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>` } });
    window = await DrivenWorkbook.of(await application.openFile("list.xlsx", bytes));
  });
  // Reads B2 to B4 as one string, 123 at first, so a single comparison shows the order of the
  // rows.
  const numbers = () =>
    Promise.all(["B2", "B3", "B4"].map(async (cell) => (await window.cell(cell))?.v?.v_)).then((values) =>
      values.join(""),
    );

  test("a list is filtered, sorted and searched with the keyboard, and afterwards typed text goes into the cells", async () => {
    await window.press("Mod+Alt+KeyF", "Alt+ArrowDown");
    await window.waitFor(`!!document.querySelector('${popup} input:focus')`);
    // Keeps Чай and Чайник, and hides Хлеб in row 3.
    await window.type("чай\n");
    await expect.poll(() => window.textOf(popup)).toBe(undefined);
    await window.waitFor(`!!document.querySelector(".zrv-filter-button[data-filtered=true]")`);

    // The hidden row keeps its position.
    await window.press("Mod+KeyA", "Mod+Alt+Period");
    // Only the visible rows change places: Чайник with 3 comes to row 2 and Чай with 1 to row 4,
    // around the hidden 2.
    await expect.poll(numbers).toBe("321");

    await window.press("Mod+KeyH");
    await window.type("чайник\tСамовар\n");
    await expect.poll(async () => (await window.cell("A2"))?.t).toBe("s");
    await window.press("Mod+KeyF");
    await window.type("самовар");
    await window.press("Escape");
    // Escape has left the search at its match in A2, so the text goes into that cell.
    await window.type("7\n");
    await expect.poll(async () => (await window.cell("A2"))?.v?.v_).toBe("7");

    // Opens the pop-up of column B, which holds numbers.
    await window.press("Mod+Home", "ArrowRight", "Alt+ArrowDown");
    await window.click(`${popup} [data-testid=filter-condition]`);
    await window.click(`${popup} [data-testid=filter-condition-kind]`);
    await window.find("[role=listbox]:focus-within");
    await window.type("Больше");
    await window.press("Enter");
    await window.waitFor(`document.activeElement.dataset.testid === "filter-value-1"`);
    // After an invalid value, the focus returns to its field.
    await window.press("Tab", "Enter");
    // The value is still empty here, which the chosen condition doesn't accept.
    await window.waitFor(`document.activeElement.matches("[aria-invalid=true]")`);
    await window.press("Escape");
  });
});
