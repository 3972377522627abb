// @vitest-environment happy-dom
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import type { RangePath } from "@zorvy/ranges";
import { buildClipboardRange, getCellEditText } from "@zorvy/sheet-operations";
import { createZone, runInAction, service } from "@zorvy/signals";
import { commandManager, formulaBarStore, selectionStore } from "@zorvy/spreadsheet-editor/shared";
import { moveCursorInSelection } from "@zorvy/spreadsheet-editor/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it } from "vitest";
import { SharedCommandManager } from "../SharedCommandManager.ts";
import { shareWorkbook } from "../shareWorkbook.ts";

// Both tests and users share the services of this process, so what one test has overridden and
// loaded is destroyed before the next one sets up its own.
afterEach(() => service.destroy());

/**
 * Runs work among the services of one user. Anna gets the `isolate` of a new zone, while Boris's
 * work is simply called, so the two have separate stores in one process. Whatever touches a store
 * has to go through it, or it would reach the wrong user's.
 */
type Run = <Result>(work: () => Result) => Result;

/** A table in A1:B3, and a note that has always been in A10. */
function openList(): Promise<SpreadsheetModel> {
  // The number before the space becomes the row and the word its text in column A, so "10 Note"
  // fills A10. Column B stays empty.
  const rows = ["1 Item", "2 Rent", "3 Food", "10 Note"].map((row) => {
    const [at, text] = row.split(" ");
    return `<row r="${at}"><c r="A${at}" t="str"><v>${text}</v></c></row>`;
  });
  const columns = `<tableColumns><tableColumn id="1" name="Item"/><tableColumn id="2" name="Cost"/></tableColumns>`;
  const content = `<table id="1" displayName="Costs" ref="A1:B3">${columns}</table>`;
  return openWorkbook({
    sheets: { A: `<sheetData>${rows.join("")}</sheetData><tableParts><tablePart r:id="rId1"/></tableParts>` },
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
}

/** A user who begins to write in column A. */
function enter(run: Run, model: SpreadsheetModel, row: number) {
  // Edits of this user that the other one hasn't got yet, as JSON, so that the two users' models
  // share no objects through them.
  const sent: string[] = [];
  run(() => {
    service.override(fontRuler, FileRuler);
    shareWorkbook();
    commandManager.load(model);
    appStore.appLoadingState = AppLoadingState.Complete;
    runInAction(() => service.instantiate(formulaBarStore));
    selectionStore.selectCell([row - 1, 0]);
    commandManager.emitter.subscribe("afterModelChange", ({ origin, cmd }) => {
      // Edits that came from the other user are left out, or the two would send them back and
      // forth.
      if (origin !== "remote") sent.push(JSON.stringify(cmd.bundle));
    });
  });
  return {
    press(key: string | undefined) {
      run(() => {
        // Tab and Enter end an entry by moving the cursor; other keys are typed into the cell.
        // `undefined` does nothing, which lets a test index a string of keys before its start or
        // past its end.
        if (key === "\t" || key === "\n") moveCursorInSelection(key === "\t" ? "right" : "down");
        else if (key) {
          formulaBarStore.setEditMode("textComponent", { isProxy: true });
          formulaBarStore.insertText(key);
        }
      });
    },
    /** Cuts a row and pastes it elsewhere. */
    moveRow(from: number, to: number) {
      // Rows are counted from 1 here but from 0 in paths, and columns A and B are taken:
      // `moveRow(2, 5)` cuts [0, 1, 0, 1, 1] and pastes it at [0, 4, 0, 4, 1].
      const [source, target] = [from, to].map((row): RangePath => [0, row - 1, 0, row - 1, 1]);
      run(() => commandManager.change({}, (context) => buildClipboardRange(context, source!, target!, { cut: true })));
    },
    sendTo(other: { receive(edits: readonly string[]): void }) {
      // `splice(0)` empties the queue as it hands it over, so no edit is delivered twice.
      other.receive(sent.splice(0));
    },
    receive(edits: readonly string[]) {
      // The waiting bundles are joined into one and arrive as a single change. With nothing to
      // deliver, no change is made at all.
      const bundle = edits.flatMap((edit) => JSON.parse(edit));
      if (bundle.length) run(() => commandManager.as(SharedCommandManager).receive({ bundle }));
    },
    /** Where the table is, and what stands below its first rows. */
    look: () =>
      run(() => {
        const { model } = commandManager;
        const textAt = (row: number, col: number) => getCellEditText(model, [0, row, col], "en");
        // Counted from 0, so these are rows 4 to 10, the last one with the note. Both columns are
        // joined and trimmed, so a blank row gives an empty string.
        const rows = [3, 4, 5, 6, 7, 8, 9].map((row) => `${textAt(row, 0)} ${textAt(row, 1)}`.trim());
        return [model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref, ...rows];
      }),
  };
}

/**
 * Three rows for each user. With the header and the two rows already there, that makes nine, which
 * just fits above the note in row 10.
 */
const [ANNAS, BORISES] = ["Netflix\t15\nTaxi\t40\nPets\t7\n", "Gym\t200\nCar\t30\nBus\t8\n"];

it.each([4, 5, 6].flatMap((row) => [0, 2].map((late) => [row, late] as const)))(
  "a table gets all that two users write below it at their own pace, one from row 4 on and the other one from row %i (%i keys ahead)",
  async (row, late) => {
    const model = await openList();
    const [anna, boris] = [enter(createZone().isolate, model, 4), enter((work) => work(), model, row)];
    // Anna has 26 keys and Boris 21. With `late` at 2, her index starts at -2, so she presses
    // nothing for two turns, and the loop runs two turns longer to let her finish. Edits are
    // exchanged after each key, so both see the other's entries before they go on.
    for (let at = 0; at < ANNAS.length + late; at++) {
      anna.press(ANNAS[at - late]);
      anna.sendTo(boris);
      boris.press(BORISES[at]);
      boris.sendTo(anna);
    }
    const [ref, ...rows] = anna.look();
    // How the rows of the two interleave depends on the case, so they are sorted for this
    // comparison. That both users see the same order is checked after it.
    expect([ref, ...rows.toSorted()]).toEqual([
      "A1:B9",
      ...["Bus 8", "Car 30", "Gym 200", "Netflix 15", "Note", "Pets 7", "Taxi 40"],
    ]);
    expect(boris.look()).toEqual([ref, ...rows]);
  },
);

it("who types one row after another goes on below a row that another user has cut and pasted there meanwhile", async () => {
  const model = await openList();
  const [anna, boris] = [enter(createZone().isolate, model, 9), enter((work) => work(), model, 4)];
  // No Enter yet: Boris is still writing the 2 in B4 when Anna's row arrives in row 5, where his
  // Enter would have led him.
  for (const key of "Gym\t2") boris.press(key);
  anna.moveRow(2, 5);
  anna.sendTo(boris);
  for (const key of "\nBus\t8\n") boris.press(key);
  expect(boris.look().slice(1, 4)).toEqual(["Gym 2", "Rent", "Bus 8"]);
});

it("who types below a gap while others fill that, and the row in which he is, goes on below theirs", async () => {
  const model = await openList();
  const [anna, boris] = [enter(createZone().isolate, model, 4), enter((work) => work(), model, 5)];
  // The 9 is still being typed in A6. Anna gets only row 5, so she fills row 4, has to skip row 5
  // and writes her second entry into row 6, where Boris is. His 9 therefore ends up in row 7.
  for (const key of "7\t8\n9") boris.press(key);
  boris.sendTo(anna);
  for (const key of "1\t2\n3\t4\n") anna.press(key);
  anna.sendTo(boris);
  boris.press("\n");
  expect(boris.look()).toEqual(["A1:B7", "1 2", "7 8", "3 4", "9", "", "", "Note"]);
});

it("a table leaves alone what its user has written below a gap, such as a total, when he fills that", async () => {
  const anna = enter((work) => work(), await openList(), 5);
  for (const key of "Total\t9\n") anna.press(key);
  // This is A4, the gap between the end of the table in row 3 and the total in row 5.
  selectionStore.selectCell([3, 0]);
  for (const key of "Fuel\t4\n") anna.press(key);
  // The table grows by row 4 but stops above the total, although that now adjoins it. In the test
  // before, it did take in the row below the gap, which another user had written.
  expect(anna.look().slice(0, 3)).toEqual(["A1:B4", "Fuel 4", "Total 9"]);
});
