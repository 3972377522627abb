// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, actionTable, appStore, documentFocus } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { NumberedExchange } from "@zorvy/session-client";
import { getCellEditText, setCellValues } from "@zorvy/sheet-operations";
import { createZone, service } from "@zorvy/signals";
import {
  commandManager,
  formulaBarStore,
  othersEdits,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import { unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { lostTyping } from "./LostTyping.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { shareWorkbook } from "./shareWorkbook.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

// The user starts on B5 of the first sheet, as rows and columns count from 0. `#cell` lies inside
// the pane and receives what is typed into the sheet, while `#field` lies outside and stands for
// any other input.
beforeEach(async () => {
  vi.useFakeTimers();
  service.override(fontRuler, FileRuler);
  shareWorkbook();
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  document.body.innerHTML = `<div><input id="cell"></div><input id="field">`;
  documentFocus.pane = document.querySelector("div")!;
  documentFocus.input = document.querySelector<HTMLElement>("#cell")!;
  documentFocus.focus();
  service.instantiate(lostTyping);
  selectionStore.selectCell([4, 1]);
});
// The services go while the fake clock is still installed, so that timers they clear belong to the
// clock that started them.
afterEach(() => {
  service.destroy();
  vi.useRealTimers();
});

const receive = (...bundle: readonly EditInstruction[]) => commandManager.as(SharedCommandManager).receive({ bundle });
/**
 * A path is sheet, first row, first column, last row, last column. The -1 in both column places
 * makes this the whole of row 5, the user's row.
 */
const deleteRow: EditInstruction = { t: SheetOp.DeleteCells, path: [0, 4, -1, 4, -1], md: ShiftAxis.Y };
const insertRow: EditInstruction = { ...deleteRow, t: SheetOp.InsertCells };
const hideRow: EditInstruction = { t: SheetOp.UpdateRows, path: [0, 4, -1, 4, -1], props: [["hidden", true]] };
const deleteSheet: EditInstruction = { t: SheetOp.DeleteWorksheet, path: [0] };
const hideSheet: EditInstruction = {
  t: SheetOp.UpdateElement,
  path: ["workbook", "sheets", "sheet", 0],
  prop: "state",
  v: "hidden",
};
const write: EditInstruction = { t: SheetOp.UpdateCells, path: [0, 4, 1, 4, 1], rows: [{ c: [{ v: { v_: "7" } }] }] };
/**
 * A cut arrives as two instructions: B5 is emptied, then A1 of the second sheet is filled. Only
 * `cutOptions` tells that the cell has moved, rather than that it was cleared.
 */
const cutAway: EditInstruction[] = [
  { t: SheetOp.UpdateCells, path: [0, 4, 1, 4, 1], rows: [] },
  {
    t: SheetOp.UpdateCells,
    path: [1, 0, 0, 0, 0],
    rows: [],
    cutOptions: { srcPath: [0, 4, 1, 4, 1], dstPath: [1, 0, 0, 0, 0] },
  },
];
/**
 * A toast without children adds nothing here, so an empty list doesn't prove that no toast is
 * shown.
 */
const offered = () => toastStore.toasts.flatMap(({ children }) => children ?? []);

/** Writes into what has the focus, as the browser does. */
function type(text: string): void {
  // The text goes to whatever has the focus at this moment, which may have changed since the
  // others' edit. That is what the tests rely on.
  const field = document.activeElement as HTMLInputElement;
  field.dispatchEvent(new KeyboardEvent("keydown", { key: text.at(-1)!, bubbles: true }));
  field.value += text;
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/**
 * Leaves the entry unfinished. The later "lo" has to be joined to it, which makes "Hello".
 */
const typeIntoCell = () => {
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.insertText("Hel");
};
/**
 * The unfinished entry equals what the cell already contains, so a comparison with the stored
 * value would find nothing to rescue. It still has to be offered.
 */
const typeSameText = () => {
  commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 4, 1], value: "Hel" }]));
  typeIntoCell();
};
/**
 * The field disappears when others' edits are reported, even if the cell itself survives, as it
 * does with `insertRow`.
 */
const typeIntoField = () => {
  const field = document.querySelector<HTMLInputElement>("#field")!;
  field.focus();
  type("Hel");
  othersEdits.changed(() => field.remove());
};
const stay = () => {};
const selectMore = () => selectionStore.updateSelection([4, 1, 6, 1]);
const openCell = () => formulaBarStore.setEditMode("textComponent");
/**
 * This "5" must not turn up in what is offered later: the expected text is "lo", not "5lo".
 */
const finishEntry = () => type("5");
const commentAtOnce = () => {
  finishEntry();
  typeIntoField();
};

// The last column is what is offered. After "Hel" it is the whole "Hello"; where only the
// selection was on the lost cell, it is just "lo". An open entry follows its cell to another
// sheet, so nothing is offered, but a mere selection stays on its sheet, so the same cut loses the
// cell.
it.each<[string, () => void, EditInstruction | EditInstruction[], string[]]>([
  ["a cell that is deleted", typeIntoCell, deleteRow, ["Hello"]],
  ["a cell what was there already", typeSameText, deleteRow, ["Hello"]],
  ["a cell whose sheet is deleted", typeIntoCell, deleteSheet, ["Hello"]],
  ["a field that goes", typeIntoField, insertRow, ["Hello"]],
  ["a field that goes with its cell", commentAtOnce, deleteRow, ["Hello"]],
  ["cells one after another, of which the next is deleted", finishEntry, deleteRow, ["lo"]],
  ["cells one after another, of which the next is hidden", finishEntry, hideRow, ["lo"]],
  ["cells one after another, of which the next is cut to another sheet", finishEntry, cutAway, ["lo"]],
  ["a cell that is hidden", typeIntoCell, hideRow, []],
  ["a cell that is moved", typeIntoCell, insertRow, []],
  ["a cell that is cut to another sheet", typeIntoCell, cutAway, []],
  ["no cell before his is deleted", stay, deleteRow, ["lo"]],
  ["no cell before its sheet is deleted", stay, deleteSheet, ["lo"]],
  ["no cell before its sheet is hidden", stay, hideSheet, ["lo"]],
  ["no cell before his is moved", stay, insertRow, []],
  ["no cell before others write into his", stay, write, []],
])("who types into %s gets back what he writes in the same breath", async (_, begin, theirs, texts) => {
  begin();
  // Both halves of a cut have to arrive in one bundle, hence the flattening.
  receive(...[theirs].flat());
  await vi.advanceTimersByTimeAsync(100);
  type("lo");
  expect(offered()).toEqual(texts);
  await vi.advanceTimersByTimeAsync(5000);
  // Five seconds later, typing must reach the sheet again and no `textarea` may be left over,
  // while the offer still stands.
  expect(document.activeElement).toBe(documentFocus.input);
  expect([offered(), document.querySelector("textarea")]).toEqual([texts, null]);
});

// `offered` can't distinguish a toast without text from no toast, so this checks the title as
// well.
it("who writes into a cell that is hidden is told so", () => {
  const told = () => toastStore.toasts.map(({ title, children }) => [title, children]);
  const title = "Другой пользователь скрыл ячейку, в которую вы писали";
  typeIntoCell();
  receive(hideRow);
  expect(told()).toEqual([[title, undefined]]);
});

it.each([
  ["row", deleteRow],
  ["deleted sheet", deleteSheet],
  ["hidden sheet", hideSheet],
])("who was on a %s that others bring back is led there, and goes on", async (_, theirs) => {
  // The rollback has to be computed before `receive`, while the model still contains what is
  // deleted or hidden. It serves as the other user's undo.
  const { rollback } = unwrap(applyBundle(commandManager.model, { bundle: [theirs] }), (error) => error);
  const [first, ...others] = rollback.bundle;
  receive({ ...theirs, mark: { id: "edit" } });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(document.activeElement).toBe(documentFocus.input);
  // `takesBack` names the id of the earlier edit and so marks this bundle as its undo. Ten seconds
  // have passed, but since the user has typed nothing meanwhile, he is still led back.
  receive({ ...first!, mark: { id: "undo", takesBack: ["edit"] } }, ...others);
  const place = [sheetsStore.activeSheetIndex, ...selectionStore.current.activeCell];
  expect([place, document.activeElement]).toEqual([[0, 4, 1], documentFocus.input]);
});

// Once the first sheet is deleted, the user is shown B at index 0. The undo inserts the sheet
// before it again, so staying on B means index 1. With the row, he never leaves sheet 0.
it.each([
  ["sheet", deleteSheet, 1],
  ["row", deleteRow, 0],
])("who types long after his %s is gone means the cell that he is shown, and stays there", async (_, theirs, sheet) => {
  const { rollback } = unwrap(applyBundle(commandManager.model, { bundle: [theirs] }), (error) => error);
  const [first, ...others] = rollback.bundle;
  receive({ ...theirs, mark: { id: "edit" } });
  // After three seconds, typing counts as meant for the cell that is shown. In the next test, one
  // second is still too short for that.
  await vi.advanceTimersByTimeAsync(3000);
  expect(document.activeElement).toBe(documentFocus.input);
  type("six");
  receive({ ...first!, mark: { id: "undo", takesBack: ["edit"] } }, ...others);
  await vi.advanceTimersByTimeAsync(5000);
  expect([offered(), sheetsStore.activeSheetIndex]).toEqual([[], sheet]);
});

const GONE = "Другой пользователь удалил ячейку, в которую вы писали";

// The last three columns are the titles of the toasts, the element that has the focus, and how
// many key presses reach the cell's input. With B5:B7 selected, two cells survive the deletion, so
// Delete passes through without a toast.
it.each<[string, () => void, string, string[], string, number]>([
  ["has opened a lost cell, and types", openCell, "7", [GONE], "TEXTAREA", 0],
  ["was on a lost cell, and empties it", stay, "Delete", [GONE], "INPUT", 0],
  ["has come to a lost cell from an entry, and deletes it", finishEntry, "Mod+Minus", [GONE], "INPUT", 0],
  ["was on a lost cell, and goes to another one", stay, "ArrowDown", [], "INPUT", 1],
  ["has lost one of the cells that he selected, and empties the others", selectMore, "Delete", [], "INPUT", 1],
])("who %s before he can have seen that, changes no other one", async (_, begin, key, told, focused, passedOn) => {
  // The actions do nothing themselves. What matters is `edits`: keys of an editing action are held
  // back from a cell that the user hasn't chosen, while the arrow key may move on.
  actionTable.add({ name: "go", keys: ["ArrowDown"], run() {} });
  actionTable.add({ name: "clear", keys: ["Delete", "Mod+Minus"], edits: true, run() {} });
  begin();
  const heard = vi.fn();
  documentFocus.input!.addEventListener("keydown", heard);
  receive(deleteRow);
  await vi.advanceTimersByTimeAsync(1000);
  if (key.length === 1) type(key);
  else {
    const code = key.replace("Mod+", "");
    const init = { key: code, code, ctrlKey: code !== key, bubbles: true, cancelable: true };
    const press = new KeyboardEvent("keydown", init);
    // The browser would zoom the page.
    if (init.ctrlKey) press.preventDefault();
    document.activeElement!.dispatchEvent(press);
  }
  expect([toastStore.toasts.map(({ title }) => title), document.activeElement!.tagName]).toEqual([told, focused]);
  expect(heard).toHaveBeenCalledTimes(passedOn);
});

/** A user who begins to write in A3. */
function enter(run: <Result>(work: () => Result) => Result, model: SpreadsheetModel) {
  // Each user's services live in the zone that `run` enters, so everything done for a user has to
  // go through it. Otherwise, it would affect the other one's workbook.
  const exchange = run(() => {
    commandManager.load(model);
    appStore.appLoadingState = AppLoadingState.Complete;
    selectionStore.selectCell([2, 0]);
    return new WorkbookExchange(() => {});
  });
  const write = (text: string) => {
    for (const key of text) {
      if (key !== "\n") {
        formulaBarStore.setEditMode("textComponent", { isProxy: true });
        formulaBarStore.insertText(key);
        continue;
      }
      // The active row is read after each entry is completed, so rows that others have inserted
      // meanwhile are taken into account.
      formulaBarStore.completeEdit();
      selectionStore.selectCell([selectionStore.current.activeCell[0] + 1, 0]);
    }
  };
  return {
    write: (text: string) => run(() => write(text)),
    sendTo(receive: (bundle: readonly unknown[]) => void) {
      // The sender's edits are confirmed before the other user receives them, as if the server had
      // accepted them first. The JSON round trip keeps the two models from sharing objects. With
      // nothing to send, an empty bundle is passed on.
      const { transmissionId = "", bundle = [] } = run(() => exchange.takeTransmission()) ?? {};
      run(() => exchange.confirm(transmissionId, bundle));
      receive(JSON.parse(JSON.stringify(bundle)));
    },
    receive(bundle: readonly unknown[]) {
      const edit = { sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle };
      run(() => NumberedExchange.prototype.receiveBundles.call(exchange, [edit], () => {}));
    },
    // Returns the texts of A3 to A6, followed by the index of the active row.
    look: () =>
      run(() => [
        ...[2, 3, 4, 5].map((row) => getCellEditText(commandManager.model, [0, row, 0], "en")),
        selectionStore.current.activeCell[0],
      ]),
    told: () => run(offered),
  };
}

// Three lists with four states of typing make twelve cases. A3 lies directly below the list,
// except in "A1:A3", where it is the table's empty last row.
it.each(
  [
    ["table", "A1:A2"],
    ["table", "A1:A3"],
    ["filter", "A1:A2"],
  ].flatMap(([list, ref]) => ["", "Bor", "Boris 1\n", "Boris 1\nBo"].map((typed) => [typed, list, ref] as const)),
)(
  "who has typed %j below A2 of a %s in %s goes on there when another user adds rows to it",
  async (typed, list, ref) => {
    const rows = [1, 2].map((row) => `<row r="${row}"><c r="A${row}" t="str"><v>${row}</v></c></row>`).join("");
    const filter = `<autoFilter ref="${ref}"/>`;
    const content = `<table id="1" displayName="Names" ref="${ref}">${filter}<tableColumns><tableColumn id="1" name="1"/></tableColumns></table>`;
    const table = { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } as const;
    // A table needs its own part and a reference from the sheet. A filter is just an element of
    // the sheet, so `parts` stays undefined.
    const [after, parts] =
      list === "table"
        ? [`<tableParts><tablePart r:id="rId1"/></tableParts>`, { "xl/tables/table1.xml": table }]
        : [filter];
    const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>${after}` }, parts });
    // Boris works outside the isolated zone, so services that the test uses directly, such as
    // `documentFocus`, are his.
    const [anna, boris] = [enter(createZone().isolate, model), enter((work) => work(), model)];
    boris.write(typed);
    anna.write("Anna 1\n");
    anna.sendTo(boris.receive);
    boris.sendTo(anna.receive);
    anna.write("Anna 2\n");
    anna.sendTo(boris.receive);
    await vi.advanceTimersByTimeAsync(100);
    expect(document.activeElement).toBe(documentFocus.input);
    // Continues where he stopped: after "Bor", the rest is "is 1", a line break and the second
    // entry.
    boris.write("Boris 1\nBoris 2\n".slice(typed.length));
    boris.sendTo(anna.receive);
    const seen = boris.look();
    // Four entries fill rows 2 to 5, which leaves the active row at 6; sorting compares as strings
    // and puts it first. The order of the names is left open, but both users must see the same
    // one.
    expect(seen.toSorted()).toEqual([6, "Anna 1", "Anna 2", "Boris 1", "Boris 2"]);
    expect(anna.look()).toEqual(seen);
  },
);

it.each([
  ["typing there", "Bo", 0, ["Anna"]],
  ["on the cell", "", 0, ["Anna"]],
  ["just about to go to the cell", undefined, 900, ["Anna"]],
  ["elsewhere", undefined, 1100, []],
])(
  "who was %s when another user's text came replaces that, and it is offered to its author: %j, %i ms, %j",
  async (_, typed, pause, told) => {
    const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
    const [anna, boris] = [enter(createZone().isolate, model), enter((work) => work(), model)];
    boris.write(typed ?? "");
    anna.write("Anna\n");
    anna.sendTo(boris.receive);
    await vi.advanceTimersByTimeAsync(pause);
    // At 900 ms after Anna's text came, his entry still counts as written without having seen
    // hers, so she is offered it back. At 1100 ms, it counts as a deliberate replacement.
    if (typed === undefined) selectionStore.selectCell([2, 0]);
    boris.write("Boris\n".slice(typed?.length));
    boris.sendTo(anna.receive);
    expect([anna.look()[0], anna.told()]).toEqual(["Boris", told]);
    // This undoes Boris's entry. Anna's text returns to the cell, so the offer to her has to
    // vanish.
    commandManager.undo();
    boris.sendTo(anna.receive);
    expect([anna.look()[0], anna.told()]).toEqual(["Anna", []]);
  },
);
