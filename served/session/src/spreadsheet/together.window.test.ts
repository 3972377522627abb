/*
 * Drives real workbook windows against a test server to check that two people editing one file end
 * up with the same cells. The first group of tests shares one file and two long-lived windows, so
 * edits stay from test to test and each test works on its own sheet; the last two tests share a
 * file of their own and open fresh windows. An action in one window is usually followed by polling
 * the other, because a change takes time to travel through the server. Actions are therefore
 * ordered so that a poll proves that the earlier change has arrived before the next one depends on
 * it.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { SheetOp } from "@zorvy/instructions";
import { DrivenWorkbook } from "@zorvy/main/testing";
import { workbookFile } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { isStored, killWindow, type SharedFile, switchNetwork, TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BORIS = { id: 2, name: "Борис", canEdit: true };

/** A separate sheet for each test with the workbook that both users have open. */
const SHEETS = {
  Бюджет: column(1, 2, 3),
  Data: "",
  Строки: column(1, 2, 3, 4),
  Фильтр: column(1, 2, 3, 4),
  Лишний: column(1),
  Сумма: `<row r="1"><c r="A1"><v>1</v></c><c r="B1"><v>1</v></c><c r="C1"><f>A1+B1</f><v>2</v></c></row>`,
};

/**
 * Builds sheet rows that put the values into column A from row 1 down, so `column(1, 2, 3)` fills
 * A1 to A3. Row numbers in the markup start at 1, hence `at + 1`.
 */
function column(...values: number[]): string {
  return values.map((value, at) => `<row r="${at + 1}"><c r="A${at + 1}"><v>${value}</v></c></row>`).join("");
}

/**
 * Strips square brackets from the displayed names, so that they can be compared with the plain
 * keys of `SHEETS`.
 */
const namesOf = async (window: DrivenWorkbook) => (await window.sheetNames()).map((name) => name.replace(/[[\]]/g, ""));

// The whole suite is skipped when `findWindowProblem` reports something, as no test here can do
// without windows.
describe.skipIf(findWindowProblem())("a workbook that two users edit", () => {
  let site: TestSite;
  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  // Leaves closing to the caller. `beforeAll` needs this variant, because `onTestFinished` works
  // only while a test is running.
  const openToStay = async (file: SharedFile, user: typeof ANNA) => DrivenWorkbook.of(await site.open(file, user));
  const open = async (file: SharedFile, user: typeof ANNA) => {
    const window = await openToStay(file, user);
    onTestFinished(() => window.close());
    return window;
  };

  describe("in the same windows", () => {
    let file: SharedFile;
    let anna: DrivenWorkbook;
    let boris: DrivenWorkbook;
    // Collects the prompt of each request that reaches the server, so that a test can count the
    // requests and not just look at the result.
    const asked: string[] = [];

    // The handlers are in place before the file is opened, so no window can send a request that
    // they would miss.
    beforeAll(async () => {
      const { handlers } = site.server;
      handlers.aiFormulaSend2 = ({ body }) => {
        asked.push(body.prompt);
        return { id: body.id, status: "done", rows: [["Paris"]] };
      };
      // Declares that other workbooks import A1:B2 of the sheet Data. B1, where the test puts its
      // formula, lies inside this range.
      handlers.incomingRange = () => ["Data!A1:B2"];
      const sheets = Object.entries(SHEETS).map(([name, rows]) => [name, `<sheetData>${rows}</sheetData>`]);
      file = await site.share("общая.xlsx", await workbookFile({ sheets: Object.fromEntries(sheets) }));
      anna = await openToStay(file, ANNA);
      boris = await openToStay(file, BORIS);
    });
    afterAll(() => Promise.all([anna.close(), boris.close()]));

    /** Shows a sheet in both windows, and returns its index. */
    const show = async (name: keyof typeof SHEETS) => {
      // The position is looked up by name for each test, since the test that deletes a sheet also
      // adds one at the front.
      const index = (await namesOf(anna)).indexOf(name);
      for (const window of [anna, boris]) await window.showSheet(index);
      return index;
    };

    test("adjusts a formula that one user is typing while the other inserts a row above it, and again after undo", async () => {
      const sheet = await show("Бюджет");
      // Boris leaves the formula open, without a closing bracket or Enter, so that the row arrives
      // in the middle of his typing.
      await boris.click(await boris.centerOf("A5"));
      await boris.type("=SUM(A1:A3");
      await anna.click(await anna.centerOf("A2"));
      await anna.choose("insert", "AddRowsUp");
      // The values are now 1, empty, 2, 3, so the 3 in A4 shows that the new row has reached
      // Boris. Only then does he finish: his cell has moved from A5 to A6 and his range has grown
      // from A1:A3 to A1:A4, while the sum is still 6.
      await expect.poll(() => boris.displayedText("A4")).toBe("3");
      await boris.type(")\n");
      await expect.poll(() => anna.displayedText("A6")).toBe("6");
      expect((await boris.cell("A6", sheet))?.f?.v_).toBe("SUM(A1:A4)");

      await anna.press("Mod+KeyZ");
      await expect.poll(() => boris.displayedText("A5")).toBe("6");

      // Clara joins after all the edits, so her window has to arrive at the same state from what
      // the server holds, not from changes it saw live.
      const clara = await open(file, { id: 3, name: "Клара", canEdit: true });
      await clara.showSheet(sheet);
      await expect.poll(() => clara.displayedText("A5")).toBe("6");
      const descriptions = await Promise.all([anna, boris, clara].map((window) => window.describe()));
      expect(descriptions[1]).toEqual(descriptions[0]);
      expect(descriptions[2]).toEqual(descriptions[0]);
    });

    test("requests a result from the session's server once, and sends changes to workbooks that import from it", async () => {
      await show("Data");
      await anna.click(await anna.centerOf("B1"));
      await anna.type('=ELVANIPRO("France")\n');
      await expect.poll(() => boris.displayedText("B1")).toBe("Paris");
      await boris.click(await boris.centerOf("A1"));
      await boris.type("1\n");
      await expect.poll(() => anna.displayedText("A1")).toBe("1");
      // Checked last, when both windows have shown the result and a further edit has gone through.
      // A request from each window would have left two entries here.
      expect(asked).toEqual(["France"]);
      expect(JSON.stringify(file.document.rangeBundles)).toContain("Paris");
    });

    test("offers a user the text that they were typing in a row that the other user deletes", async () => {
      await show("Строки");
      await anna.click(await anna.centerOf("A2"));
      await boris.click(await boris.centerOf("A2"));
      await boris.type("word");
      await anna.choose("edit", "deleteCells", "DeleteRow");
      // The row that Boris was typing in is gone, so his text can't go into a cell. It must show
      // up in the message and not in either sheet, where 1, 2, 3, 4 has become 1, 3, 4.
      await expect.poll(() => boris.textOf("[data-testid=toast]")).toContain("word");
      for (const window of [anna, boris]) {
        const cells = await Promise.all(["A1", "A2", "A3", "A4"].map((address) => window.displayedText(address)));
        expect(cells).toEqual(["1", "3", "4", ""]);
      }
    });

    test("adds a value that the other user types to an open filter, and keeps it visible when the filter is applied", async () => {
      await show("Фильтр");
      // Distance between the centres of A1 and A5, which is four rows while nothing is hidden. It
      // is measured in Anna's window although Boris applies the filter, so it also shows that the
      // filter reaches her.
      const height = async () => (await anna.centerOf("A5")).y - (await anna.centerOf("A1")).y;
      const fourRows = await height();
      await boris.click(await boris.centerOf("A1"));
      await boris.press("Mod+Shift+KeyL");
      await boris.press("Alt+ArrowDown");
      const popup = "[data-testid=filter-popup]";
      await boris.click(`${popup} .zrv-filter-list label`);
      await anna.click(await anna.centerOf("A3"));
      // Replaces the 3 in A3 while Boris has the list open, so 777 is a value that the list didn't
      // have when it was opened.
      await anna.type("777\n");
      await expect.poll(() => boris.textOf(popup)).toContain("777");
      await boris.click("[data-testid=filter-apply]");
      // Three of four rows remain, so just one is hidden. If 777 were hidden too because Boris
      // never chose it, only two would remain.
      await expect.poll(height).toBe((fourRows * 3) / 4);
    });

    test("deletes the right sheet if the other user moves and renames it while the confirmation is open", async () => {
      const sheet = await show("Лишний");
      const others = (await namesOf(anna)).filter((name) => name !== "Лишний");
      await boris.rightClick(`[data-sheet="${sheet}"]`);
      await boris.click("[data-action^=DeleteSheet]");
      const dialog = "[data-testid=delete-sheet-modal]";
      await expect.poll(() => boris.textOf(dialog)).toContain("«Лишний»");
      // Puts a sheet in front of the others while Boris's dialog is open. The sheet to delete
      // moves from index 4 to 5, and index 4 now belongs to Фильтр, which a deletion by the old
      // index would remove.
      await anna.apply({ t: SheetOp.AddWorksheet, path: [0], name: "New" });
      // The path counts sheets after the insertion, hence `sheet + 1`.
      await anna.apply({
        t: SheetOp.UpdateElement,
        path: ["workbook", "sheets", "sheet", sheet + 1],
        prop: "name",
        v: "Old",
      });
      // Waits until the dialog shows the new name, so that Boris confirms only after both changes
      // have reached him.
      await expect.poll(() => boris.textOf(dialog)).toContain("«Old»");
      await boris.click("[data-testid=modal-button-submit]");
      for (const window of [anna, boris]) {
        await expect.poll(() => namesOf(window)).toEqual(["New", ...others]);
      }
    });

    test("has the right results if both users change cells that a formula reads at the same time", async () => {
      const sheet = await show("Сумма");
      // Each user is offline in one round. In the first, A1 becomes 10 and B1 becomes 11 in
      // separate windows, so until they reconnect Anna has 10 + 1 and Boris 1 + 11. Both must then
      // reach 21, which is `2 * value + 1`; the second round gives 20 + 21 = 41.
      for (const [value, offline] of [
        [10, anna],
        [20, boris],
      ] as const) {
        await switchNetwork(false, offline);
        await anna.setNumber("A1", value, sheet);
        await boris.setNumber("B1", value + 1, sheet);
        await switchNetwork(true, offline);
        for (const window of [anna, boris]) {
          await expect.poll(() => window.displayedText("C1")).toBe(`${2 * value + 1}`);
        }
      }
    });
  });

  test("is calculated for a user who can only view it, without sending the results", async () => {
    // The formulas have no stored results, so the 4 in C1, from (1 + 1) * 2, can only appear if
    // Clara's window calculates it.
    const row = `<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1+1</f></c><c r="C1"><f>B1*2</f></c></row>`;
    const file = await site.share(
      "итог.xlsx",
      await workbookFile({ sheets: { Data: `<sheetData>${row}</sheetData>` } }),
    );
    const clara = await open(file, { id: 3, name: "Клара", canEdit: false });
    await expect.poll(() => clara.displayedText("C1")).toBe("4");
    const anna = await open(file, ANNA);
    await expect.poll(() => anna.displayedText("C1")).toBe("4");
    await anna.click(await anna.centerOf("A1"));
    await anna.type("5\n");
    await expect.poll(() => clara.displayedText("C1")).toBe("12");
    // Enter has moved the selection to A2, which no formula reads, so C1 stays at (5 + 1) * 2 =
    // 12.
    await anna.type("7\n");
    await expect.poll(() => clara.displayedText("A2")).toBe("7");
    expect(await clara.displayedText("C1")).toBe("12");
    // Clara's window calculated as well, yet the changes kept for the file may carry only Anna's
    // id.
    expect(new Set(file.document.bundles.map(({ userId }) => userId))).toEqual(new Set([ANNA.id]));
  });

  test("has text that was typed offline in a killed tab exactly once, in the right cells", async () => {
    const row = `<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1*2</f><v>2</v></c></row>`;
    const file = await site.share(
      "офлайн.xlsx",
      await workbookFile({ sheets: { Data: `<sheetData>${row}</sheetData>` } }),
    );
    const anna = await open(file, ANNA);
    const boris = await open(file, BORIS);
    await anna.click(await anna.centerOf("A1"));
    await anna.type("5\n");
    await expect.poll(() => boris.displayedText("B1")).toBe("10");
    await switchNetwork(false, anna);
    // Goes into A2, below the cell that was just confirmed with Enter. With 777 in A1, B1 becomes
    // 1554 and A2 becomes 1555.
    await anna.type("=B1+1\n");
    await anna.click(await anna.centerOf("A1"));
    await anna.type("777\n");
    await expect.poll(() => anna.displayedText("A2")).toBe("1555");
    await boris.click(await boris.centerOf("A1"));
    // Inserted while Anna is offline, so her edits refer to rows that have since moved down by
    // one: A1 is now A2, and A2 is A3.
    await boris.choose("insert", "AddRowsUp");
    // The tab may be killed only once its last edit is stored; otherwise the text would be lost
    // with it and the new window would have nothing to restore.
    await anna.waitFor(isStored("777"));
    await killWindow(anna);

    const again = await open(file, ANNA);
    for (const window of [again, boris]) {
      await expect.poll(() => window.displayedText("A3")).toBe("1555");
      expect(await window.displayedText("A2")).toBe("777");
    }
    // The reference has moved along with the row, from B1 to B2. The value alone wouldn't show
    // whether the formula itself was adjusted.
    expect((await boris.cell("A3"))?.f?.v_).toBe("B2+1");
  });
});
