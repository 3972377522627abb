/*
 * Checks that users who edit one workbook at the same time end up with the same content, and that
 * an edit that can't be applied is skipped, offered as text or stops the exchange. A test loads a
 * workbook into the command manager, edits it through commands and passes the resulting bundles to
 * an exchange as if a server had delivered them. Several users fit into one test because each
 * isolated zone has its own services. Bundles go through JSON on their way, as they would between
 * web pages. The services are destroyed after each test, so none of their state may be expected in
 * the next.
 */
import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore, DeadlockReason } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { applyBundle } from "@zorvy/instructions";
import { ShiftAxis } from "@zorvy/ranges";
import { NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import {
  addSheet,
  copySheet,
  deleteRows,
  getCellEditText,
  type InstructionContext,
  insertRows,
  setCellValues,
  setNote,
  writeCellText,
} from "@zorvy/sheet-operations";
import { createZone, service } from "@zorvy/signals";
import { type CommittedChange, commandManager, selectionStore, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import { openInPage } from "@zorvy/spreadsheet-editor/testing";
import { isPlainObject, unwrap } from "@zorvy/utils";
import { SeededRandom } from "@zorvy/utils/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { editWorkbookAtRandom } from "../testing/editWorkbookAtRandom.ts";
import { shareWorkbookAtRandom } from "../testing/shareWorkbookAtRandom.ts";
import { shareWorkbook } from "./shareWorkbook.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

beforeEach(shareWorkbook);
afterEach(() => service.destroy());

it.each([1, 2, 3])(
  "all users have the same workbook after editing over an unreliable network (seed %i)",
  async (seed) => {
    await shareWorkbookAtRandom(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }), seed);
  },
);

// Only the form of a step counts here, so the first one is valid although no workbook has been
// loaded. `constructor` is a name that plain objects inherit, and must not pass for a known type
// of instruction. The other invalid ones have an object as a key in the path, no type at all, or
// are a mere string.
it.each([
  [{ t: "dw", path: [0] }, true],
  [{ t: "ue", path: ["workbook", { length: 1 }], prop: "name" }, false],
  [{ t: "constructor", path: [0] }, false],
  [{ frontier: [], values: [] }, false],
  ["dw", false],
])("the validity of %j as an edit of a workbook is %s", (step, isValid) => {
  const exchange = new WorkbookExchange(() => {});
  expect(exchange.isValidBundle({ sessionId: "", bundleId: 1, userId: 1, timeline: 1, bundle: [step] })).toBe(isValid);
  exchange.destroy();
});

// The exchange replaces such a step by an empty change, either because its form is wrong or
// because applying it gives an `InvalidValueError`. Another error would stop the exchange, as the
// document counts as loaded. The sheet name `a` is among the cases because it differs from the
// existing `A` only in case.
it.each<object>([
  { t: "dw", path: [0] },
  { t: "de", path: ["worksheet", 0] },
  { t: "ue", path: ["workbook"], prop: "sheets" },
  { t: "ue", path: ["workbook"], prop: "sheets", v: 5 },
  { t: "ue", path: ["worksheet", 0], prop: "cols", v: "x" },
  { t: "ue", path: ["workbook", "sheets", "sheet", 0], prop: "name", v: 5 },
  { t: "ue", path: [], prop: "zorvyRichData", v: { richData: 5 } },
  { t: "ue", path: ["worksheet", 0], prop: "unsupported_", v: { children_: [{ __tag: "a b" }] } },
  { t: "ue", path: ["worksheet", 0], prop: "sheetFormatPr", v: { defaultRowHeight: "x" } },
  { t: "ie", path: ["styleSheet", "fonts", "font", 0], content: { sz: [1] } },
  { t: "aw", path: [1], name: 5 },
  { t: "aw", path: [1], name: "a" },
  { t: "urowp", path: [0, 0, -1, 2, -1], props: [["ht", {}]] },
  { t: "urowp", path: [0, -2, -1, 2, -1], props: [["ht", 5]] },
  { t: "urowp", path: [0, 0, -1, 2, -1] },
  { t: "uc", path: [0, 0, 0, 0, 0], rows: [{ r: 1, c: [{ r: "A1", f: { v_: [] } }] }] },
  { t: "uc", path: [0, 0, 0, 0, 0], rows: [{ r: 1, c: [{ r: "A1", v: { v_: {} } }] }] },
  { t: "uc", path: [0, 0, 0, 0, 0], rows: [], cutOptions: {} },
  { t: "ac", path: [0, 0, -1, 0, -1], md: "Y", cols: 5 },
])("the instruction %j, which would corrupt the workbook, is rejected, and later ones are applied", async (step) => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  const { worksheet, styleSheet } = commandManager.model;
  // Each instruction gets a bundle of its own, because a malformed step makes the exchange skip
  // the whole bundle that contains it.
  const edits = [step, { t: "aw", path: [1], name: "B" }].map((instruction, at) => ({
    sessionId: "",
    bundleId: at + 1,
    userId: 1,
    timeline: 1,
    bundle: [instruction],
  }));
  vi.spyOn(console, "error").mockReturnValue();
  await exchange.receiveBundles(edits, () => {});
  expect(commandManager.model.workbook.sheets.sheet.map(({ name }) => name)).toEqual(["A", "B"]);
  // Compares identities, not contents: a skipped step must leave the very same objects behind, and
  // adding sheet B must not copy sheet A.
  expect(commandManager.model.worksheet[0]).toBe(worksheet[0]);
  expect(commandManager.model.styleSheet).toBe(styleSheet);
});

// The first case fails while the bundle is being applied, as the workbook has no sheet 7. The
// second fails only when the merged workbook is announced. Both errors have to reach the same
// handler, which blocks the document and throws the error again.
it.each<[string, object, () => void]>([
  ["doesn't fit the workbook", { t: "dw", path: [7] }, () => {}],
  [
    "makes a listener throw, as a retry would apply it twice",
    { t: "aw", path: [1], name: "B" },
    () =>
      commandManager.emitter.subscribe("afterModelChange", () => {
        throw new Error("a listener");
      }),
  ],
])("the exchange of edits stops at a bundle that %s", async (_, step, prepare) => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  // Subscribes only after the workbook is open, so that nothing in `open` can reach the listener
  // that throws.
  prepare();
  const edit = { sessionId: "", bundleId: 1, userId: 1, timeline: 1, bundle: [step] };
  await expect(exchange.receiveBundles([edit], () => {})).rejects.toThrow();
  expect(appStore.deadlockReason).toBe(DeadlockReason.INCONSISTENCY);
  exchange.destroy();
});

it("when a workbook is opened, instructions that don't fit it are skipped", async () => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  // Replaces the state that `open` has set, so that the document no longer counts as loaded. The
  // step for sheet 7, which stops the exchange in the test above, then becomes an empty change,
  // and sheet B is still added after it.
  appStore.appLoadingState = AppLoadingState.Chunks;
  const edits = [
    { t: "dw", path: [7] },
    { t: "aw", path: [1], name: "B" },
  ].map((step, at) => ({ sessionId: "", bundleId: at + 1, userId: 1, timeline: 1, bundle: [step] }));
  await exchange.receiveBundles(edits, () => {});
  expect(commandManager.model.workbook.sheets.sheet.map(({ name }) => name)).toEqual(["A", "B"]);
});

it("if the server has received the later edits of two closed web pages first, their new order is reported as a single change", async () => {
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  const exchange = new WorkbookExchange(() => {});
  const sent = [{ t: "aw", path: [1], name: "B" }];
  // The queue restored second goes below the first one: A becomes CA, and the edit that adds B is
  // moved along to give CAB. Confirming `sent` then puts B before C, which gives CAB again by
  // another route.
  exchange.restore([["sent", [sent]]]);
  exchange.restore([[null, [[{ t: "aw", path: [0], name: "C" }]]]]);
  const changes: CommittedChange[] = [];
  // Subscribes after both calls of `restore`, so that the first change in the list is the one that
  // the confirmation causes.
  commandManager.emitter.subscribe("afterModelChange", (change) => void changes.push(change));
  exchange.confirm("sent", sent);
  const [{ before, cmd, model }] = changes as [CommittedChange];
  const namesOf = ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet.map(({ name }) => name).join("");
  // Listeners may follow the command instead of taking the new workbook, so the command applied to
  // `before` has to lead to the same sheets as `model`.
  expect([namesOf(model), namesOf(unwrap(applyBundle(before, cmd)).model)]).toEqual(["CAB", "CAB"]);
  exchange.destroy();
});

it("the text of edits that can't be restored consists of the values and comments that the user has written", async () => {
  await openInPage({ sheets: { A: "<sheetData/>" } });
  const exchange = new WorkbookExchange(() => {});
  // `Total` is written twice to show that the text lists each cell that was written, not each
  // distinct value.
  for (const [row, value] of ["Total", 5, "Total"].entries())
    commandManager.change({}, (context) => setCellValues(context, [{ path: [0, row, 0], value }]));
  commandManager.change({}, (context) => setNote(context, [0, 0, 0], "Why?"));
  expect(exchange.textOf(JSON.parse(JSON.stringify(exchange.captureQueue())))).toBe("Total\n5\nTotal\nWhy?");
  exchange.destroy();
});

it("the user is offered the unsent text of a row that another user has deleted, and the workbook doesn't contain it", async () => {
  service.override(fontRuler, FileRuler);
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  for (const row of [1, 3]) commandManager.change({}, (context) => writeCellText(context, [0, row, 0], `Row ${row}`));
  // Deletes row 1 of the first sheet. The unsent `Row 1` has no place left and is offered as text,
  // while `Row 3` moves up to row 2.
  const bundle = [{ t: "dc", path: [0, 1, -1, 1, -1], md: ShiftAxis.Y }];
  await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(["Row 1"]);
  expect(getCellEditText(commandManager.model, [0, 2, 0], "en")).toBe("Row 3");
  // What is left to send is the edit of `Row 3`. The size counts instructions, not edits, so the
  // test doesn't insist on a number.
  expect(exchange.unconfirmedSize).toBeGreaterThan(0);
  exchange.destroy();
});

it("the unsent edits of closed web pages are restored, except for those that conflict with other users' edits", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
  // Hides the outer `open`. By default each call gets a new zone and so a user of his own, and all
  // of them can start from the same model because edits never modify an existing workbook.
  const open = (run = createZone().isolate) => {
    const exchange = run(() => {
      commandManager.load(model);
      appStore.appLoadingState = AppLoadingState.Complete;
      return new WorkbookExchange(() => {});
    });
    const change = (edit: (context: InstructionContext) => unknown) => run(() => void commandManager.change({}, edit));
    return {
      exchange,
      change,
      put: (row: number, value: number) => change((context) => setCellValues(context, [{ path: [0, row, 0], value }])),
      capture: (): OfflineQueue => JSON.parse(JSON.stringify(run(() => exchange.captureQueue()))),
      // Shows rows 0 to 4 of the first column as one character each, with a dot for an empty cell.
      column: () =>
        run(() => {
          const cells = commandManager.model.worksheet[0]!.sheetData;
          return [0, 1, 2, 3, 4].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join("");
        }),
    };
  };
  // Not isolated, because code after a pause in slices uses the services outside of all zones.
  const [first, second, next] = [open(), open(), open((work) => work())];
  // The first page ends with 1 and 2 in rows 0 and 1. In the second, 3 is written into row 2,
  // pushed to row 3 by the row inserted at the top, and 4 fills the new row. Together they give
  // `4123.`, because the inserted row also moves 1 and 2 down.
  first.put(0, 1);
  const sent = first.exchange.takeTransmission()!;
  first.put(1, 2);
  second.put(2, 3);
  second.change((context) => insertRows(context, 0, 0));
  second.put(0, 4);

  for (const { capture } of [first, second]) next.exchange.restore(capture());
  expect(next.column()).toBe("4123.");
  // The id has to survive the restoring, since only by it can a late confirmation be matched with
  // the edit that the closed page had already sent.
  expect(next.exchange.isUnconfirmed(sent.transmissionId)).toBe(true);
  expect(next.exchange.unconfirmedSize).toBe(5);

  const other = open();
  // This user doesn't know the inserted row, so his row 2 is the one into which 3 was written.
  // That edit is lost and its text offered. His 9 in row 4 is moved to row 5 by the inserted row,
  // just beyond what `column` shows.
  other.change((context) => deleteRows(context, 0, 2, 2));
  other.put(4, 9);
  const { bundle } = other.exchange.takeTransmission()!;
  const edit = { sessionId: "", bundleId: 1, bundle: JSON.parse(JSON.stringify(bundle)), userId: 2, timeline: 1 };
  await next.exchange.receiveBundles([edit], () => {});
  expect(next.column()).toBe("412..");
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(["3"]);
});

/**
 * The exchange is created last, so that nothing that happens during loading is taken for an edit
 * of the user. With the state `Complete`, a bundle that doesn't fit is an error and isn't skipped.
 */
function open(model: SpreadsheetModel): WorkbookExchange {
  commandManager.load(model);
  appStore.appLoadingState = AppLoadingState.Complete;
  return new WorkbookExchange(() => {});
}

// The last column lists each further step with the text that the cell has after it. In the first
// case, undoing `own` uncovers `theirs`, not the empty cell that this user had seen before. In the
// last one, `own` was confirmed and then overwritten, so neither undoing nor redoing it may touch
// `theirs`.
it.each([
  ["", "own", "own", "undo theirs, redo own, undo theirs"],
  ["", "own again", "again", "undo own, undo theirs, undo theirs, redo own, redo again"],
  ["", "own undo", "theirs", "redo own, undo theirs"],
  ["", "own again undo undo redo", "own", "redo again, undo own, undo theirs"],
  ["own", "again", "again", "undo theirs, undo theirs"],
  ["own", "undo", "theirs", "redo theirs"],
])(
  "after %j, another user writes into the cell while this user does %j: it contains %j, and further steps give %s",
  async (sent, unsent, text, then) => {
    service.override(fontRuler, FileRuler);
    const textNow = () => getCellEditText(commandManager.model, [0, 0, 0], "en");
    const take = (step: string) => {
      if (step === "undo" || step === "redo") commandManager[step]();
      else if (step) commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 0, 0], value: step }]));
      return `${step} ${textNow()}`;
    };
    const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
    take(sent);
    // The defaults are for the cases in which nothing has been sent and there is no transmission
    // to take.
    const { transmissionId = "", bundle: known = [] } = exchange.takeTransmission() ?? {};
    exchange.confirm(transmissionId, known);
    const { model } = commandManager;
    const bundle = createZone().isolate(() => {
      const other = open(model);
      // Writes twice, so that an undo that went back only one step of the other user would show up
      // as `first`.
      for (const step of ["first", "theirs"]) take(step);
      return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
    });
    for (const step of unsent.split(" ")) take(step);
    await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
    expect(textNow()).toBe(text);
    // Only the first word is carried out. `take` adds the text that it finds in the cell, so the
    // comparison with `then` checks both.
    const steps = then.split(", ").map((step) => step.split(" ")[0]!);
    expect(steps.map(take).join(", ")).toBe(then);
    exchange.destroy();
  },
);

type Operation = (context: InstructionContext) => unknown;

/** Opens the workbook for a user whose edits the server accepts immediately. */
function enter(model: SpreadsheetModel) {
  const run = createZone().isolate;
  const exchange = run(() => open(model));
  return {
    run,
    exchange,
    change: (edit: Operation) => run(() => void commandManager.change({}, edit)),
    send: () =>
      run((): readonly unknown[] => {
        const { transmissionId = "", bundle = [] } = exchange.takeTransmission() ?? {};
        exchange.confirm(transmissionId, bundle);
        return JSON.parse(JSON.stringify(bundle));
      }),
    // Calls the method of the base class, because the exchange's own one works in slices and would
    // continue outside this user's zone after a pause. This way everything is done when the call
    // returns.
    receive(bundle: readonly unknown[]) {
      const edit = { sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle };
      run(() => NumberedExchange.prototype.receiveBundles.call(exchange, [edit], () => {}));
    },
  };
}

const write =
  (path: [number, number, number], value: string | number): Operation =>
  (context) =>
    setCellValues(context, [{ path, value }]);

it.each<[string, Operation]>([
  ["duplicate a sheet", (context) => copySheet(context, 0)],
  ["add a sheet", (context) => addSheet(context, 1)],
])("both users stay on their own sheet and cells when they %s at the same time", async (_, add) => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  // Both users insert at the same time and then write their number into the sheet at index 1, the
  // first into cell [1, 1] and the second into [2, 2]. Once the edits are exchanged, an index can
  // mean another sheet than before, so active sheet and cell have to move along.
  const users = [1, 2].map((row) => {
    const user = enter(model);
    user.run(() => sheetsStore.setActiveSheetByIndex(0));
    user.change(add);
    user.run(() => sheetsStore.setActiveSheetByIndex(1));
    user.run(() => selectionStore.selectCell([row, row]));
    user.change(write([1, row, row], `${row}`));
    return user;
  });
  const [anna, boris] = users as [(typeof users)[0], (typeof users)[0]];
  // The order matters: the second user sends only after receiving, so that his bundle already
  // builds on that of the first, whose edits are confirmed by then.
  boris.receive(anna.send());
  anna.receive(boris.send());
  const seen = users.map(({ run }) =>
    run(() => {
      const [row, column] = selectionStore.current.activeCell;
      return getCellEditText(commandManager.model, [sheetsStore.activeSheetIndex, row, column], "en");
    }),
  );
  expect(seen).toEqual(["1", "2"]);
});

/** Returns the contents of a workbook without empty cells and rows. */
function contentOf({ workbook, worksheet }: SpreadsheetModel): unknown {
  const saysMore = ([key, value]: [string, unknown]) => key !== "r" && !(Array.isArray(value) && !value.length);
  const isFilled = (item: unknown) => !isPlainObject(item) || Object.entries(item).some(saysMore);
  // The function given to `JSON.parse` sees inner values first, so emptiness spreads outwards: in
  // `{ r: 3, c: [{ r: "A3" }] }` the cell is dropped because it has nothing but its position, then
  // the row because its list of cells is empty.
  return JSON.parse(JSON.stringify({ workbook, worksheet }), (_, value) =>
    Array.isArray(value) ? value.filter(isFilled) : value,
  );
}

it("undoing all unsent edits leaves exactly the edits of the other users", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  for (let seed = 0; seed < 30; seed++) {
    const dice = new SeededRandom(seed);
    // Edits the workbook of whichever zone calls it. Both users draw from the same dice, the
    // others first, so a seed determines the whole course of events.
    const edit = (count: number) => {
      for (let step = 0; step < count; step++) editWorkbookAtRandom(dice);
    };
    const others = createZone().isolate(() => {
      const exchange = open(model);
      const edits = [1, 2].map((bundleId) => {
        edit(6);
        const { transmissionId = "", bundle = [] } = exchange.takeTransmission() ?? {};
        exchange.confirm(transmissionId, bundle);
        return { sessionId: "", bundleId, userId: 2, timeline: 1, bundle: JSON.parse(JSON.stringify(bundle)) };
      });
      return { edits, model: commandManager.model };
    });
    const exchange = open(model);
    for (const received of others.edits) {
      edit(6);
      // Comes between two rounds of this user's edits, so that the first bundle meets 6 unsent
      // edits and the second meets 12. Nothing is ever taken for sending, hence all of them can
      // still be undone as unsent.
      await exchange.receiveBundles([received], () => {});
    }
    while (commandManager.canUndo) commandManager.undo();
    expect(contentOf(commandManager.model), `seed ${seed}`).toEqual(contentOf(others.model));
    // The next seed loads its workbook into the same command manager, where this exchange would
    // otherwise go on following the changes.
    exchange.destroy();
  }
});
