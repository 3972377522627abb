/*
 * Builds a budget of three sheets with clicks, drags and keys, and checks its totals before and
 * after the file is saved and reopened. Each change goes through `step`, which undoes and redoes
 * it at once and adds its number of undo steps to `undoCount`. With that sum, the end of the test
 * undoes the whole budget back to the blank workbook and redoes it. A change made outside `step`
 * would therefore break the final comparison.
 */
import { join } from "node:path";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import { DrivenApplication, DrivenWorkbook, drawPicture } from "./testing/index.ts";

/**
 * Positions of the sheets in the order in which the test adds them. They select tabs and address
 * cells, so both orders must match.
 */
const INCOMES = 0;
const EXPENSES = 1;
const RESULT = 2;
/** The results of the budget, by sheet and cell. */
const TOTALS: readonly (readonly [sheet: number, address: string, value: string])[] = [
  [INCOMES, "B4", "138500.5"],
  [EXPENSES, "C7", "84000"],
  [EXPENSES, "D7", "82700.5"],
  [RESULT, "B1", "55800"],
  [RESULT, "B2", "138500.5"],
];

test.skipIf(findWindowProblem())(
  "a household budget is created in a new workbook with only the pointer and the keyboard",
  async () => {
    const application = await DrivenApplication.start();
    const fileAt = (name: string) => join(application.folder, name);
    const window = await DrivenWorkbook.of(await application.create("XLS"));
    await window.resize(1300, 800);
    await drawPicture(window, fileAt("flag.png"));

    // The totals follow from the typed numbers: the incomes are 120000 + 18500.5 = 138500.5, the
    // actual expenses 45000 + 34500.5 + 3200 + 0 = 82700.5, and the rest is 138500.5 - 82700.5 =
    // 55800.
    const expectTotals = async (of: DrivenWorkbook) => {
      for (const [sheet, address, value] of TOTALS) {
        await expect.poll(async () => (await of.cell(address, sheet))?.v?.v_).toBe(value);
      }
    };
    const blank = await window.describe();
    let undoCount = 0;
    /** Runs an action that takes `count` steps of undo, then undoes and redoes them. */
    const step = async (count: number, act: () => Promise<unknown>) => {
      // `count` must be exact: with too few undos the state differs from `before`, and with too
      // many an earlier step is undone as well. An action that changes nothing fails at the first
      // poll.
      const before = await window.describe();
      await act();
      // Inserting a picture takes a moment.
      await expect.poll(() => window.describe()).not.toEqual(before);
      const after = await window.describe();
      await window.press(...Array(count).fill("Mod+KeyZ"));
      expect(await window.describe()).toEqual(before);
      await window.press(...Array(count).fill("Mod+KeyY"));
      expect(await window.describe()).toEqual(after);
      undoCount += count;
    };
    const go = (sheet: number) => window.click(`[data-sheet="${sheet}"]`);
    const select = async (first: string, last = first) => {
      const place = await window.centerOf(first);
      await (first === last ? window.click(place) : window.drag(place, await window.centerOf(last)));
    };
    const nameSheet = (sheet: number, name: string) =>
      step(1, async () => {
        await window.doubleClick(`[data-sheet="${sheet}"]`);
        await window.type(`${name}\n`);
      });
    // Each cell is one step of undo, and tabs and line breaks separate the cells, so "A\tB\nC"
    // counts as 3. The final Enter only completes the last cell.
    const type = (cell: string, text: string) =>
      step(text.split(/[\t\n]/).length, async () => {
        await select(cell);
        await window.type(`${text}\n`);
      });
    const press = (cells: string, ...keys: string[]) =>
      step(1, async () => {
        // "B4" gives one address, which is clicked, and "A1:F1" gives two, between which the
        // pointer is dragged. The cast is needed because `split` returns an array of unknown
        // length.
        await select(...(cells.split(":") as [string]));
        await window.press(...keys);
      });
    const choose = (cells: string, ...path: string[]) =>
      step(1, async () => {
        await select(...(cells.split(":") as [string]));
        await window.choose(...path);
      });
    /** Types into the dialog or pop-up that an action has opened, and waits until Enter has closed it. */
    const fillIn = async (testId: string, text: string) => {
      await window.find(`[data-testid=${testId}]`);
      await window.type(`${text}\n`);
      await window.waitFor(`!document.querySelector("[data-testid=${testId}]")`);
    };

    await nameSheet(INCOMES, "Доходы");
    await step(1, () => window.press("Shift+F11"));
    await nameSheet(EXPENSES, "Расходы");
    await step(1, () => window.press("Shift+F11"));
    await nameSheet(RESULT, "Итоги");
    for (const sheet of [INCOMES, EXPENSES, RESULT]) {
      // Going to another sheet is no step of undo, so only the color counts. The sum picks a
      // different color for each sheet, from the 12th to the 14th child.
      await step(1, async () => {
        await go(sheet);
        await window.press("Mod+Shift+F10");
        await window.choose("sheetColor");
        await window.click(`[data-color]:nth-child(${sheet + 12})`);
      });
    }

    await go(INCOMES);
    await type("A1", "Источник\tСумма\nЗарплата\t120000₽\nПодработка\t18500,5₽\nВсего");
    // Alt+Equal proposes a sum and Enter accepts it, which together make one step.
    await press("B4", "Alt+Equal", "Enter");

    await go(EXPENSES);
    await type("A1", "Домашний бюджет");
    await type("A2", "Дата\tСтатья расходов\tПлан\tФакт\tДоля плана\tКому");
    await type("A3", "05.01.2026\tАренда\t45000\t45000\t=D3/C3\tХозяину");
    await type("A4", "12.01.2026\tЕда\t30000\t34500,5\t=D4/C4");
    await type("A5", "15.01.2026\tТранспорт\t5000\t3200\t=D5/C5");
    await type("A6", "20.01.2026\tВрач\t4000\t0\t=D6/C6");
    await type("B7", "Всего");
    await press("C7", "Alt+Equal", "Enter");
    await press("D7", "Alt+Equal", "Enter");

    await choose("A1:F1", "format", "mergeCells", "MergeAndCenterCells");
    await press("A1", "Mod+KeyB");
    // Applies to A1, which is still selected from the previous step.
    await step(1, () => window.click("[data-testid=fill]"));
    await choose("A2:F2", "format", "textWrapping", "SetTextOverflow.wrap");
    await choose("A2:F7", "cellBorders", "SetBorders.all");
    await choose("C3:D7", "DataFormatCurrency");
    await step(1, async () => {
      await select("E3", "E6");
      await window.press("Mod+Digit1");
      await window.click("[data-testid=format-category]");
      // The typed letter chooses an option, so the list has to be open first.
      await window.find("[role=option]");
      await window.type("П\n");
      await window.click("[data-testid=apply]");
    });
    await step(1, async () => {
      await select("B3");
      await window.choose("format", "OpenColumnSize");
      await fillIn("line-size", "120");
    });
    await choose("A2", "view", "freeze", "FreezeUpRow");

    // The range ends above row 7, so that the totals aren't filtered as data.
    await press("A2:F6", "Mod+Alt+KeyF");
    await press("C2:C6", "Mod+Alt+Comma");
    // Еда is the only item without the letter р. The totals must not depend on the filter: C7
    // stays 84000, including the 30000 of that row.
    await step(1, async () => {
      await select("B2");
      await window.press("Alt+ArrowDown");
      await fillIn("filter-popup", "р");
    });
    await choose("F2", "view", "HideColumns");
    await step(1, async () => {
      await select("B7");
      await window.press("Mod+KeyK");
      await fillIn("link-editor", "example.com");
    });
    // Each of the two texts is a step of its own. The pop-up must have the focus before the typing
    // starts, or the keys would go elsewhere.
    await step(2, async () => {
      await select("D7");
      for (const words of ["Меньше, чем в декабре?", "Да"]) {
        await window.press("Mod+Alt+KeyM");
        await window.find("[data-testid=comment-popup] :focus");
        await window.type(words);
        await window.press("Mod+Enter");
      }
      await window.waitFor(`document.querySelector("[data-testid=comment-popup]")?.innerText.includes("Да")`);
      await window.press("Escape");
    });

    await go(INCOMES);
    await step(1, async () => {
      await select("B4");
      await window.click(".zrv-name-box");
      await window.type("Заработок\n");
    });
    await go(RESULT);
    await type("A1", "Осталось\t=Заработок-Расходы!D7\nДоход\t=Заработок");
    await step(1, async () => {
      await window.choose("data", "showNames");
      // Three clicks select the whole old name, so that the typed one replaces it.
      await window.click("[data-testid=name-Заработок]", { count: 3 });
      await window.type("Доход\n");
    });
    // B2 was entered as =Заработок. Renaming rewrites the formulas that use the name, within the
    // same step of undo.
    expect((await window.cell("B2", RESULT))?.f?.v_).toBe("Доход");
    await step(1, () => window.pickFiles(() => window.choose("insert", "InsertPicture"), fileAt("flag.png")));

    await expectTotals(window);
    const budget = await window.describe();
    // Goes back through all steps since `blank` was taken, so the history must be long enough to
    // hold them.
    await window.press(...Array(undoCount).fill("Mod+KeyZ"));
    expect(await window.describe()).toEqual(blank);
    await window.press(...Array(undoCount).fill("Mod+KeyY"));
    expect(await window.describe()).toEqual(budget);

    const path = fileAt("бюджет.xlsx");
    unwrap(await application.saveAs(window, path));
    await window.close();
    // This time the totals come from the saved file.
    const again = await DrivenWorkbook.of(unwrap(await application.open(path)));
    await expectTotals(again);
    await again.close();
  },
);
