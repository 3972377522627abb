import { toastStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore, DeadlockReason } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { fromA1Text, type Range, ShiftAxis } from "@zorvy/ranges";
import { NumberedExchange, type OfflineQueue } from "@zorvy/session-client";
import {
  addCommentFromAuthor,
  addDefinedName,
  addSheet,
  buildClipboardRange,
  cellFormatAt,
  changeConditionalFormats,
  clearComments,
  clearContents,
  copySheet,
  deleteColumns,
  deleteRows,
  deleteSheet,
  getCellEditText,
  type InstructionContext,
  insertCells,
  insertRows,
  mergeSelections,
  processCalculationResult,
  renameSheet,
  rulesOf,
  setCellValues,
  setFont,
  setHyperlink,
  setNote,
  setPageSetup,
  setRowsColumnsVisibility,
  setSheetColor,
  sortRows,
  updateDataValidation,
  writeCellText,
} from "@zorvy/sheet-operations";
import { createZone, service } from "@zorvy/signals";
import { type CommittedChange, commandManager, selectionStore, sheetsStore } from "@zorvy/spreadsheet-editor/shared";
import { isPlainObject, unwrap } from "@zorvy/utils";
import { Dice } from "@zorvy/utils/testing";
import { columnAt, type SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { editWorkbookAtRandom } from "../testing/editWorkbookAtRandom.ts";
import { shareWorkbookAtRandom } from "../testing/shareWorkbookAtRandom.ts";
import { shareWorkbook } from "./shareWorkbook.ts";
import { WorkbookExchange } from "./WorkbookExchange.ts";

beforeEach(shareWorkbook);
afterEach(() => service.destroy());

it.each([1, 2, 3])("users end with one workbook over a bad network (seed %i)", async (seed) => {
  await shareWorkbookAtRandom(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }), seed);
});

it("a user who has renamed a sheet goes on to hear of others who add one before it", async () => {
  await shareWorkbookAtRandom(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }), 1703872);
});

it.each([
  [{ t: "dw", path: [0] }, true],
  [{ t: "ue", path: ["workbook", { length: 1 }], prop: "name" }, false],
  [{ t: "constructor", path: [0] }, false],
  [{ frontier: [], values: [] }, false],
  ["dw", false],
])("tells whether %j can be an edit of a workbook", (step, isValid) => {
  const exchange = new WorkbookExchange(() => {});
  expect(exchange.isValidBundle({ sessionId: "", bundleId: 1, userId: 1, timeline: 1, bundle: [step] })).toBe(isValid);
  exchange.destroy();
});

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
])("refuses %j, which would leave the workbook unsound, and goes on", async (step) => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  const { worksheet, styleSheet } = commandManager.model;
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
  expect(commandManager.model.worksheet[0]).toBe(worksheet[0]);
  expect(commandManager.model.styleSheet).toBe(styleSheet);
});

it.each<[string, object, () => void]>([
  ["doesn't fit the workbook", { t: "dw", path: [7] }, () => {}],
  [
    "the page can't follow, which would apply it twice",
    { t: "aw", path: [1], name: "B" },
    () =>
      commandManager.emitter.subscribe("afterModelChange", () => {
        throw new Error("a listener");
      }),
  ],
])("stops at a bundle that %s", async (_, step, prepare) => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  prepare();
  const edit = { sessionId: "", bundleId: 1, userId: 1, timeline: 1, bundle: [step] };
  await expect(exchange.receiveBundles([edit], () => {})).rejects.toThrow();
  expect(appStore.deadlockReason).toBe(DeadlockReason.INCONSISTENCY);
  exchange.destroy();
});

it("opens a workbook without the edit that has stopped others because it doesn't fit", async () => {
  const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Chunks;
  const bundle = [
    { t: "dw", path: [7] },
    { t: "aw", path: [1], name: "B", mark: { id: "next" } },
  ];
  await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 1, timeline: 1, bundle }], () => {});
  expect(commandManager.model.workbook.sheets.sheet.map(({ name }) => name)).toEqual(["A", "B"]);
});

it("says all that changes when the server has got the later of two closed pages' edits first", async () => {
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  const exchange = new WorkbookExchange(() => {});
  const sent = [{ t: "aw", path: [1], name: "B" }];
  exchange.restore([["sent", [sent]]]);
  exchange.restore([[null, [[{ t: "aw", path: [0], name: "C" }]]]]);
  const changes: CommittedChange[] = [];
  commandManager.emitter.subscribe("afterModelChange", (change) => void changes.push(change));
  exchange.confirm("sent", sent);
  const [{ before, cmd, model }] = changes as [CommittedChange];
  const namesOf = ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet.map(({ name }) => name).join("");
  expect([namesOf(model), namesOf(unwrap(applyBundle(before, cmd)).model)]).toEqual(["CAB", "CAB"]);
  exchange.destroy();
});

it("tells what the user has written in edits that can't be put back", async () => {
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  const exchange = new WorkbookExchange(() => {});
  for (const [row, value] of ["Total", 5, "Total"].entries())
    commandManager.change({}, (context) => setCellValues(context, [{ path: [0, row, 0], value }]));
  commandManager.change({}, (context) => setNote(context, [0, 0, 0], "Why?"));
  expect(exchange.textOf(JSON.parse(JSON.stringify(exchange.captureQueue())))).toBe("Total\n5\nTotal\nWhy?");
  exchange.destroy();
});

it.each<[string, object, string[]]>([
  [
    "a row",
    { t: "dc", path: [0, 1, -1, 1, -1], md: ShiftAxis.Y },
    ["Plan\t=A1+1\nWhy?\nHow much?\nhttps://example.com#top"],
  ],
  ["a sheet", { t: "dw", path: [1] }, ["Facts"]],
  ["a row that was only coloured", { t: "dc", path: [0, 0, -1, 0, -1], md: ShiftAxis.Y }, []],
])("tells which part of an edit has no place any more when others delete %s", async (_, deletion, told) => {
  service.override(fontRuler, FileRuler);
  const old = `<sheetData><row r="1"><c r="A1" t="str"><v>Old</v></c></row></sheetData>`;
  commandManager.load(await openWorkbook({ sheets: { A: old, B: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  const exchange = new WorkbookExchange(() => {});
  commandManager.change({}, (context) => {
    setCellValues(context, [
      { path: [0, 1, 0], value: "Plan" },
      { path: [0, 1, 1], value: { formula: "=A1+1" } },
      { path: [0, 3, 0], value: "Plan" },
      { path: [1, 0, 0], value: "Facts" },
    ]);
    setNote(context, [0, 1, 0], "Why?");
    addCommentFromAuthor(context, [0, 1, 1], "How much?");
    setHyperlink(context, [0, 1, 2, 1, 2], { target: "https://example.com", location: "top" });
    setFont(context, [[0, 0, 0, 0, 0]], { b: true });
  });
  await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle: [deletion] }], () => {});
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(told);
  exchange.destroy();
});

type Operation = (context: InstructionContext) => unknown;

/** Which edits the user has been told of since the last time. */
function takeNotices(): string {
  const titles = toastStore.toasts.map(({ title }) => title);
  for (const { id } of toastStore.toasts) toastStore.close(id);
  return titles.join();
}

it.each<[string, Operation, string]>([
  ["a row", (context) => deleteRows(context, 0, 2, 2), "Строка 3 не удалена"],
  ["a column", (context) => deleteColumns(context, 0, 0), "Столбец A не удалён"],
  ["a sheet", (context) => deleteSheet(context, 0), "Лист «A» не удалён"],
])(
  "tells who deletes %s that others have just typed into, and undo and redo go on to what else he did",
  async (_, remove, told) => {
    service.override(fontRuler, FileRuler);
    const cells = `<sheetData><row r="3"><c r="A3"><v>3</v></c></row></sheetData>`;
    const model = await openWorkbook({ sheets: { A: cells, B: "<sheetData/>" } });
    const put = (path: [number, number, number], value: number) =>
      commandManager.change({}, (context) => setCellValues(context, [{ path, value }]));
    const bundle = createZone().isolate(() => {
      const other = open(model);
      put([0, 2, 0], 9);
      return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
    });
    const exchange = open(model);
    put([1, 0, 0], 1);
    commandManager.change({}, remove);
    const textOf = (name: string, row: number) => {
      const sheet = commandManager.model.workbook.sheets.sheet.findIndex((other) => other.name === name);
      return (sheet >= 0 && getCellEditText(commandManager.model, [sheet, row, 0], "en")) || ".";
    };
    const look = () => `${textOf("A", 2)}${textOf("B", 0)} ${takeNotices()}`;
    expect(look()).toBe(".1 ");
    await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
    const seen = [look()];
    for (const way of ["undo", "redo", "redo"] as const) {
      commandManager[way]();
      seen.push(look());
    }
    expect(seen).toEqual([`91 ${told}`, "9. ", "91 ", "91 "]);
    exchange.destroy();
  },
);

it("tells who inserts cells into a table that they aren't there, and not what the table would have written into them", async () => {
  service.override(fontRuler, FileRuler);
  const content = `<table id="1" displayName="Costs" ref="A1:B4"><tableColumns><tableColumn id="1" name="Cost"/>
    <tableColumn id="2" name="Twice"><calculatedColumnFormula>A2*2</calculatedColumnFormula></tableColumn></tableColumns></table>`;
  const row = (at: number) => `<row r="${at}"><c r="A${at}"><v>${at}</v></c></row>`;
  const model = await openWorkbook({
    sheets: {
      A: `<sheetData>${[2, 3, 4].map(row).join("")}</sheetData><tableParts><tablePart r:id="rId1"/></tableParts>`,
    },
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
  const bundle = createZone().isolate(() => {
    const other = open(model);
    commandManager.change({}, (context) => deleteRows(context, 0, 2));
    return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
  });
  const exchange = open(model);
  commandManager.change({}, (context) => insertCells(context, [0, 2, 0, 2, 1], ShiftAxis.Y));
  await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
  const told = toastStore.toasts.map(({ title, children }) => `${title}. ${children}`);
  expect(told).toEqual(["Ячейки A3:B3 не добавлены. Это нельзя совместить с изменениями другого пользователя."]);
  exchange.destroy();
});

const typeInA2 =
  (text: string): Operation =>
  (context) =>
    writeCellText(context, [0, 1, 0], text);

it.each<[string, Operation, string]>([
  ["deletes the same rows", (context) => deleteRows(context, 0, 1, 2), "Строки 2–3: удаление не удалось отменить"],
  [
    "empties the same cells",
    (context) => clearContents(context, [[0, 1, 0, 2, 0]]),
    "Ячейки A2:A3: изменение не удалось отменить",
  ],
  ["deletes the same sheet", (context) => deleteSheet(context, 0), "Лист «A»: удаление не удалось отменить"],
  ["types something else", typeInA2("8"), ""],
])("undo tells who sees nothing of it as another user %s, and goes on only if he does not", async (_, theirs, told) => {
  service.override(fontRuler, FileRuler);
  const cells = [2, 3].map((row) => `<row r="${row}"><c r="A${row}"><v>${row}</v></c></row>`).join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${cells}</sheetData>`, B: "<sheetData/>" } });
  const bundle = createZone().isolate(() => {
    const other = open(model);
    commandManager.change({}, theirs);
    return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
  });
  const exchange = open(model);
  commandManager.change({}, (context) => setCellValues(context, [{ path: [1, 0, 0], value: 1 }]));
  commandManager.change({}, told ? theirs : typeInA2("7"));
  await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
  const olderText = () => {
    const { model } = commandManager;
    return getCellEditText(model, [model.worksheet.length - 1, 0, 0], "en");
  };
  takeNotices();
  commandManager.undo();
  expect([takeNotices(), olderText()]).toEqual([told, "1"]);
  commandManager.undo();
  expect([takeNotices(), olderText()]).toEqual(["", ""]);
  exchange.destroy();
});

it("no longer tells who has deleted the same as another user once both have undone that at the same moment", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: `<sheetData><row r="2"><c r="A2"><v>2</v></c></row></sheetData>` } });
  const remove: Operation = (context) => deleteRows(context, 0, 1);
  const send = (exchange: WorkbookExchange) => {
    const { transmissionId, bundle } = exchange.takeTransmission()!;
    exchange.confirm(transmissionId, bundle);
    return JSON.parse(JSON.stringify(bundle));
  };
  const bundles = createZone().isolate(() => {
    const other = open(model);
    commandManager.change({}, remove);
    const deletion = send(other);
    commandManager.undo();
    return [deletion, send(other)];
  });
  const exchange = open(model);
  commandManager.change({}, remove);
  const seen: string[] = [];
  for (const [at, bundle] of bundles.entries()) {
    await exchange.receiveBundles([{ sessionId: "", bundleId: at + 1, userId: 2, timeline: 1, bundle }], () => {});
    if (!at) commandManager.undo();
    seen.push(
      `${getCellEditText(commandManager.model, [0, 1, 0], "en")} ${toastStore.toasts.map(({ title }) => title)}`,
    );
  }
  expect(seen).toEqual([" Строка 2: удаление не удалось отменить", "2 "]);
  exchange.destroy();
});

const rename =
  (sheet: number, name: string): Operation =>
  (context) =>
    renameSheet(context, sheet, name);

const colour =
  (rgb: string): Operation =>
  (context) =>
    setSheetColor(context, 0, { rgb });

const inVain = "Отмена ничего не изменила: это место правил и другой пользователь";

it.each<[string, Operation, Operation, readonly string[]]>([
  [
    "gives the same sheet another name",
    rename(0, "Theirs"),
    rename(0, "Own"),
    ["Theirs,B,C 1 Лист «Theirs» не переименован в «Own»", "Theirs,B,C . "],
  ],
  [
    "gives another sheet that name",
    rename(0, "Own"),
    rename(1, "Own"),
    ["Own,B,C 1 Лист «B» не переименован в «Own»", "Own,B,C . "],
  ],
  [
    "gives the sheet the same name",
    rename(0, "Own"),
    rename(0, "Own"),
    ["Own,B,C 1 ", `Own,B,C 1 ${inVain}`, "Own,B,C . "],
  ],
  [
    "colours the same sheet",
    colour("FFFF0000"),
    colour("FF00FF00"),
    ["A,B,C 1 Лист «A» не изменён", `A,B,C 1 ${inVain}`, "A,B,C . "],
  ],
  [
    "renames the sheet that one has added",
    rename(2, "Theirs"),
    rename(2, "Own"),
    [
      "A,B,Theirs 1 Лист «Theirs» не переименован в «Own»",
      "A,B,Theirs . ",
      "A,B,Theirs . Лист «Theirs»: добавление не удалось отменить",
    ],
  ],
])(
  "tells who names or colours a sheet while another user %s, and undo goes on to what he did before",
  async (_, theirs, own, expected) => {
    service.override(fontRuler, FileRuler);
    const change = (edit: Operation) => commandManager.change({}, edit);
    const exchange = open(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }));
    change((context) => {
      addSheet(context);
      renameSheet(context, 2, "C");
      setCellValues(context, [{ path: [1, 1, 0], value: { formula: "=A!A1+C!A1" } }]);
    });
    const { transmissionId, bundle: sent } = exchange.takeTransmission()!;
    exchange.confirm(transmissionId, sent);
    const { model } = commandManager;
    const bundle = createZone().isolate(() => {
      const other = open(model);
      change(theirs);
      return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
    });
    change((context) => setCellValues(context, [{ path: [1, 0, 0], value: 1 }]));
    change(own);
    await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
    const look = () => {
      const names = commandManager.model.workbook.sheets.sheet.map(({ name }) => name);
      return `${names} ${getCellEditText(commandManager.model, [1, 0, 0], "en") || "."} ${takeNotices()}`;
    };
    const seen = expected.map((_, step) => {
      if (step) commandManager.undo();
      return look();
    });
    expect(seen).toEqual(expected);
    exchange.destroy();
  },
);

it("takes up what closed pages have left, and leaves out only what can't be had with the others' edits", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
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
      column: () =>
        run(() => {
          const cells = commandManager.model.worksheet[0]!.sheetData;
          return [0, 1, 2, 3, 4].map((row) => cells.cell(row, 0)?.v?.v_ ?? ".").join("");
        }),
    };
  };
  // What goes on after a pause has the services outside of all zones.
  const [first, second, next] = [open(), open(), open((work) => work())];
  first.put(0, 1);
  const sent = first.exchange.takeTransmission()!;
  first.put(1, 2);
  second.put(2, 3);
  second.change((context) => insertRows(context, 0, 0));
  second.put(0, 4);

  for (const { capture } of [first, second]) next.exchange.restore(capture());
  expect(next.column()).toBe("4123.");
  expect(next.exchange.isUnconfirmed(sent.transmissionId)).toBe(true);
  expect(next.exchange.unconfirmedSize).toBe(5);

  const other = open();
  other.change((context) => deleteRows(context, 0, 2, 2));
  other.put(4, 9);
  const { bundle } = other.exchange.takeTransmission()!;
  const edit = { sessionId: "", bundleId: 1, bundle: JSON.parse(JSON.stringify(bundle)), userId: 2, timeline: 1 };
  await next.exchange.receiveBundles([edit], () => {});
  expect(next.column()).toBe("412..");
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(["3"]);
});

function open(model: SpreadsheetModel): WorkbookExchange {
  commandManager.load(model);
  appStore.appLoadingState = AppLoadingState.Complete;
  return new WorkbookExchange(() => {});
}

it.each([
  ["", "own", "own", "undo theirs, redo own, undo theirs"],
  ["", "own again", "again", "undo own, undo theirs, undo theirs, redo own, redo again"],
  ["", "own undo", "theirs", "redo theirs, undo theirs"],
  ["", "own again undo undo redo", "own", "redo again, undo own, undo theirs"],
  ["own", "again", "again", "undo theirs, undo theirs"],
  ["own", "undo", "theirs", "redo theirs"],
])(
  "after %j, others write into the cell while one does %j: it holds %j, and then %s",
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
    const { transmissionId = "", bundle: known = [] } = exchange.takeTransmission() ?? {};
    exchange.confirm(transmissionId, known);
    const { model } = commandManager;
    const bundle = createZone().isolate(() => {
      const other = open(model);
      for (const step of ["first", "theirs"]) take(step);
      return JSON.parse(JSON.stringify(other.takeTransmission()!.bundle));
    });
    for (const step of unsent.split(" ")) take(step);
    await exchange.receiveBundles([{ sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle }], () => {});
    expect(textNow()).toBe(text);
    const steps = then.split(", ").map((step) => step.split(" ")[0]!);
    expect(steps.map(take).join(", ")).toBe(then);
    exchange.destroy();
  },
);

it("gives who takes back a deletion what another user has typed there, whose page was closed before it could send that", async () => {
  service.override(fontRuler, FileRuler);
  const cells = [1, 2, 3].map((row) => `<row r="${row}"><c r="C${row}"><v>${row}</v></c></row>`).join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${cells}</sheetData>` } });
  const join = (...received: readonly unknown[][]) => {
    const run = createZone().isolate;
    const exchange = run(() => open(model));
    const receive = (bundle: readonly unknown[]) => {
      const edit = { sessionId: "", bundleId: 1, userId: 2, timeline: 1, bundle: JSON.parse(JSON.stringify(bundle)) };
      run(() => NumberedExchange.prototype.receiveBundles.call(exchange, [edit], () => {}));
    };
    received.forEach(receive);
    const change = (edit: (context: InstructionContext) => unknown) => run(() => void commandManager.change({}, edit));
    const send = () => run(() => exchange.takeTransmission()!);
    const textOf = (row: number, col: number) => run(() => getCellEditText(commandManager.model, [0, row, col], "en"));
    return { run, exchange, receive, change, send, textOf };
  };
  const [anna, boris] = [join(), join()];
  anna.change((context) => deleteColumns(context, 0, 2));
  const { transmissionId, bundle: deletion } = anna.send();
  anna.run(() => anna.exchange.confirm(transmissionId, deletion));
  boris.change((context) => setCellValues(context, [{ path: [0, 2, 2], value: 131 }]));
  boris.change((context) => setCellValues(context, [{ path: [0, 0, 5], value: { formula: "=SUM(C1:C3)" } }]));
  boris.receive(deletion);
  const left = boris.run(() => JSON.parse(JSON.stringify(boris.exchange.captureQueue())) as OfflineQueue);
  const later = join(deletion as unknown[]);
  later.run(() => later.exchange.restore(left));
  expect(later.textOf(0, 4)).toBe("=SUM(#REF!)");
  anna.receive(later.send().bundle);
  anna.run(() => commandManager.undo());
  expect([anna.textOf(1, 2), anna.textOf(2, 2), anna.textOf(0, 5)]).toEqual(["2", "131", "=SUM(C1:C3)"]);
});

it("offers who has typed into a sheet that another user deletes his text, until that one takes it back", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  const [deletion, undo] = createZone().isolate(() => {
    const exchange = open(model);
    const send = (bundleId: number) => {
      const { transmissionId, bundle } = exchange.takeTransmission()!;
      exchange.confirm(transmissionId, bundle);
      return { sessionId: "", bundleId, userId: 2, timeline: 1, bundle: JSON.parse(JSON.stringify(bundle)) };
    };
    commandManager.change({}, (context) => deleteSheet(context, 0));
    const sent = send(1);
    commandManager.undo();
    return [sent, send(2)] as const;
  });
  const result: EditInstruction = {
    t: SheetOp.UpdateCells,
    path: [0, 1, 0, 1, 0],
    rows: [{ r: 2, c: [{ r: "A2", t: "str", f: { v_: "A1" }, v: { v_: "Plan" } }] }],
    sparse: true,
    sideEffect: true,
  };
  const parts = [
    { received: [[deletion], [undo]], expected: ["Plan\n=A1", ""] },
    { received: [[deletion, undo]], expected: [""] },
  ];
  for (const { received, expected } of parts) {
    const exchange = open(model);
    commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 0, 0], value: "Plan" }]));
    commandManager.change({}, (context) => setCellValues(context, [{ path: [0, 1, 0], value: { formula: "=A1" } }]));
    commandManager.applyInstructions([result], { skipAddToUndoManager: true });
    const told: unknown[] = [];
    for (const edits of received) {
      await exchange.receiveBundles(edits, () => {});
      told.push(toastStore.toasts.map(({ children }) => children).join());
    }
    expect(told).toEqual(expected);
    expect(getCellEditText(commandManager.model, [0, 0, 0], "en")).toBe("Plan");
    exchange.destroy();
  }
});

/** Opens the workbook for a user. What one sends, the server takes at once. */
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

it.each(["typing", "merging"])(
  "offers who types into cells while another user merges them his text, until that is taken back (%s comes first)",
  async (first) => {
    service.override(fontRuler, FileRuler);
    const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
    const [anna, boris] = [enter(model), enter(model)];
    const told = () =>
      [anna, boris].map(({ run }) => run(() => toastStore.toasts.map(({ children }) => children).join()));
    anna.change(write([0, 0, 0], "Root"));
    anna.change(write([0, 1, 1], "Plan"));
    anna.change(write([0, 5, 0], "Beside"));
    boris.change((context) => mergeSelections(context, 0, [[0, 0, 2, 1]]));
    const [one, other] = first === "typing" ? [anna, boris] : [boris, anna];
    other.receive(one.send());
    one.receive(other.send());
    expect(told()).toEqual(["Plan", ""]);

    boris.run(() => commandManager.undo());
    anna.receive(boris.send());
    expect(told()).toEqual(["", ""]);
    expect(anna.run(() => getCellEditText(commandManager.model, [0, 1, 1], "en"))).toBe("Plan");

    // By now he sees what he merges.
    boris.change((context) => mergeSelections(context, 0, [[0, 0, 2, 1]]));
    anna.receive(boris.send());
    expect(told()).toEqual(["", ""]);
  },
);

it("offers a user his text that another one has replaced, whose page was closed before it could send that", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
  const [anna, boris, later] = [enter(model), enter(model), enter(model)];
  for (const row of [0, 1]) anna.change(write([0, row, 0], `Anna ${row}`));
  boris.change(fill(0, 0, "Boris"));
  const typed = anna.send();
  for (const user of [boris, later]) user.receive(typed);
  const left = boris.run(() => JSON.stringify(boris.exchange.captureQueue()));
  later.run(() => later.exchange.restore(JSON.parse(left)));
  expect(later.run(() => JSON.stringify(later.exchange.captureQueue()))).toBe(left);
  anna.receive(later.send());
  expect(anna.run(() => toastStore.toasts.map(({ children }) => children))).toEqual(["Anna 0\nAnna 1"]);
});

const fill =
  (row: number, col: number, text: string, sheet = 0): Operation =>
  (context) =>
    setCellValues(
      context,
      [0, 1, 2, 3].map((at) => ({ path: [sheet, row + (at >> 1), col + (at & 1)], value: `${text}${at}` })),
    );
const merge =
  (...range: Range): Operation =>
  (context) =>
    mergeSelections(context, 0, [range]);
const cut =
  (from: Range, to: Range): Operation =>
  (context) =>
    buildClipboardRange(context, [0, ...from], [0, ...to], { cut: true });
const sort: Operation = (context) =>
  void sortRows(context, { area: [0, 0, 2, 3, 2], column: 2, order: { descending: false } });
const comment =
  (text: string): Operation =>
  (context) =>
    addCommentFromAuthor(context, [0, 5, 0], text);
const uncomment: Operation = (context) => clearComments(context, [[0, 5, 0, 5, 0]]);
const link =
  (target: string): Operation =>
  (context) =>
    setHyperlink(context, [0, 0, 0, 0, 0], { target });

const allow =
  (values: string): Operation =>
  (context) =>
    updateDataValidation(context, { id: "0-H1", sheetIndex: 0, value: `"${values}"` });
const deleteLast: Operation = (context) => deleteColumns(context, 0, 7);
const copyList =
  (row: number): Operation =>
  (context) =>
    buildClipboardRange(context, [0, 0, 7, 0, 7], [0, row, 7, row, 7]);
const ask =
  (formula: string): Operation =>
  (context) => {
    const rule = { type: "expression", formulaList: [{ v_: formula }] } as const;
    changeConditionalFormats(context, 0, { update: [{ location: rulesOf(context.worksheet(0))[0]!, rule }] });
  };
const askNothing: Operation = (context) =>
  changeConditionalFormats(context, 0, { remove: rulesOf(context.worksheet(0)) });
const turn =
  (orientation: "landscape" | "portrait"): Operation =>
  (context) =>
    setPageSetup(context, 0, { orientation });
const RULES = `<conditionalFormatting sqref="H1"><cfRule type="expression" priority="1"><formula>0</formula></cfRule></conditionalFormatting><dataValidations><dataValidation type="list" sqref="H1"><formula1>"a"</formula1></dataValidation></dataValidations>`;

/** Cell C3 holds a text, A6 has a comment, and H1 a list of values and a rule. */
it.each<[string, Operation, Operation, [first: string, second: string]]>([
  ["write into one cell", write([0, 0, 0], 1.5), write([0, 0, 0], "2"), ["1,5", ""]],
  ["write the same", write([0, 0, 0], 1.5), write([0, 0, 0], 1.5), ["", ""]],
  ["write and colour", write([0, 0, 0], 1.5), (context) => setFont(context, [[0, 0, 0, 0, 0]], { b: true }), ["", ""]],
  [
    "colour and write",
    (context) => setFont(context, [[0, 2, -1, 2, -1]], { b: true }),
    write([0, 2, 2], "Plan"),
    ["", ""],
  ],
  ["write and empty", write([0, 2, 2], "Plan"), (context) => clearContents(context, [[0, 2, 2, 2, 2]]), ["Plan", ""]],
  ["empty and write", (context) => clearContents(context, [[0, 2, 2, 2, 2]]), write([0, 2, 2], "Plan"), ["", ""]],
  ["fill ranges that meet", fill(0, 0, "a"), fill(0, 1, "b"), ["a1\na3", ""]],
  ["fill the same range", fill(0, 0, "a"), fill(0, 0, "b"), ["a0\ta1\na2\ta3", ""]],
  ["write and cut others there", write([0, 0, 0], "Plan"), cut([2, 2, 2, 2], [0, 0, 0, 0]), ["Plan", ""]],
  ["write and cut that", write([0, 2, 2], "Plan"), cut([2, 2, 2, 2], [0, 0, 0, 0]), ["", ""]],
  ["cut others there and write", cut([2, 2, 2, 2], [0, 0, 0, 0]), fill(0, 0, "b"), ["", "b0"]],
  ["cut others and write there", cut([2, 2, 2, 2], [0, 0, 0, 0]), write([0, 2, 2], "Plan"), ["", ""]],
  ["sort others and write there", sort, write([0, 2, 2], "Plan"), ["", ""]],
  ["delete a row and sort others into it", (context) => deleteRows(context, 0, 0, 0), sort, ["", ""]],
  [
    "merge cells and cut others there",
    merge(0, 0, 1, 0),
    cut([2, 2, 2, 2], [1, 0, 1, 0]),
    ["", "Ячейка C3 не перемещена"],
  ],
  [
    "cut others there and merge cells",
    cut([2, 2, 2, 2], [1, 0, 1, 0]),
    merge(0, 0, 1, 0),
    ["", "Ячейки A1:A2 не объединены"],
  ],
  ["merge ranges that meet", merge(0, 0, 2, 1), merge(1, 1, 3, 3), ["", "Ячейки B2:D4 не объединены"]],
  ["merge the same range", merge(0, 0, 2, 1), merge(0, 0, 2, 1), ["", ""]],
  ["link one cell", link("https://a"), link("https://b"), ["", "https://b"]],
  ["link one cell to the same", link("https://a"), link("https://a"), ["", ""]],
  ["answer a comment", comment("Yes"), comment("No"), ["", ""]],
  ["delete a comment and answer it", uncomment, comment("No"), ["", "No"]],
  ["change one list of values", allow("a,b"), allow("a,c"), ["", "Проверка данных не изменена"]],
  ["change one list in the same way", allow("a,b"), allow("a,b"), ["", ""]],
  ["change a list and insert a row", allow("a,b"), (context) => insertRows(context, 0, 0), ["", ""]],
  ["change a list and delete its cells", allow("a,b"), deleteLast, ["Проверка данных не изменена", ""]],
  ["copy a cell with a list", copyList(3), copyList(5), ["", ""]],
  ["change one rule", ask("1"), ask("2"), ["", "Правило не изменено"]],
  ["change a rule and delete it", ask("1"), askNothing, ["Правило не изменено", ""]],
  ["delete a rule and change it", askNothing, ask("1"), ["", "Правило не изменено"]],
  ["cut a cell and delete its rule", cut([0, 7, 0, 7], [3, 7, 3, 7]), askNothing, ["", ""]],
  ["delete one rule", askNothing, askNothing, ["", ""]],
  ["turn one sheet's paper", turn("landscape"), turn("portrait"), ["", "Лист «A» не изменён"]],
])("offers what is lost, and only that, when two users %s at once", async (_, first, second, expected) => {
  service.override(fontRuler, FileRuler);
  const rows = `<row r="3"><c r="C3" t="str"><v>Old</v></c></row>`;
  const author = enter(await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>${RULES}` } }));
  author.change(comment("Why?"));
  const model = author.run(() => commandManager.model);
  const [anna, boris] = [enter(model), enter(model)];
  anna.change(first);
  boris.change(second);
  boris.receive(anna.send());
  anna.receive(boris.send());
  const told = [anna, boris].map(({ run }) =>
    run(() => toastStore.toasts.map(({ title, children }) => (/^Это/.test(`${children}`) ? title : children)).join()),
  );
  expect(told).toEqual(expected);
  expect(textsOf(anna)).toEqual(textsOf(boris));
});

it.each<[string, Operation]>([
  ["typed", write([0, 0, 0], "Boris")],
  ["pasted", (context) => buildClipboardRange(context, [0, 2, 2, 2, 2], [0, 0, 0, 0, 0])],
])("offers a user his text whenever another one redoes what he has %s over it at the same moment", async (_, over) => {
  service.override(fontRuler, FileRuler);
  const rows = `<row r="3"><c r="C3" t="str"><v>Old</v></c></row>`;
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const [anna, boris] = [enter(model), enter(model)];
  anna.change(write([0, 0, 0], "Anna"));
  boris.change(over);
  boris.receive(anna.send());
  const told = () => {
    anna.receive(boris.send());
    return anna.run(() => toastStore.toasts.map(({ children }) => children).join());
  };
  const seen = [told()];
  for (const way of ["undo", "redo", "undo"] as const) {
    boris.run(() => commandManager[way]());
    seen.push(told());
  }
  expect(seen).toEqual(["Anna", "", "Anna", ""]);
  anna.change(write([0, 0, 0], "Better"));
  boris.receive(anna.send());
  boris.run(() => commandManager.redo());
  expect(told()).toBe("");
  expect(textsOf(anna)[0]).toBe("Better");
});

type Act = Operation | "undo" | "redo";

it.each<[string, Act[], Act[], string]>([
  ["has undone his typing", [write([0, 0, 0], "Anna"), "undo"], [write([0, 0, 0], "Boris")], ""],
  [
    "has undone a deletion",
    [(context) => clearContents(context, [[0, 0, 0, 0, 0]]), "undo"],
    [write([0, 0, 0], "B")],
    "",
  ],
  ["has redone his typing", [write([0, 0, 0], "Anna"), "undo", "redo"], [write([0, 0, 0], "Boris")], "Anna"],
  ["has sorted what he typed", [write([0, 2, 2], "Anna"), sort], [write([0, 2, 2], "Boris")], "Anna"],
  [
    "has typed where another types twice",
    [write([0, 0, 0], "Anna")],
    [1, 2].map((text) => write([0, 0, 0], text)),
    "Anna",
  ],
  [
    "has typed into cells that another one fills",
    ["00", "01", "10"].map((at) => write([0, Number(at[0]), Number(at[1])], `Anna ${at}`)),
    [fill(0, 0, "B")],
    "Anna 00\tAnna 01\nAnna 10",
  ],
  ["has typed where another undoes that", [write([0, 0, 0], "Anna")], [write([0, 0, 0], "Boris"), "undo"], ""],
  ["has typed where another redoes that", [write([0, 0, 0], "Anna")], [write([0, 0, 0], "B"), "undo", "redo"], "Anna"],
])("offers a user who %s only his own text", async (_, first, second, expected) => {
  service.override(fontRuler, FileRuler);
  const rows = `<row r="1"><c r="A1" t="str"><v>Old</v></c></row>`;
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const [anna, boris] = [first, second].map((steps) => {
    const user = enter(model);
    for (const step of steps) typeof step === "string" ? user.run(() => commandManager[step]()) : user.change(step);
    return user;
  }) as [ReturnType<typeof enter>, ReturnType<typeof enter>];
  boris.receive(anna.send());
  anna.receive(boris.send());
  expect(anna.run(() => toastStore.toasts.map(({ children }) => children).join())).toBe(expected);
});

const [typeA, typeB] = ["A", "B"].map((text) => write([0, 0, 0], text)) as [Operation, Operation];
const [typeBeside, typeBesideAgain] = ["A", "B"].map((text) => write([0, 0, 1], text)) as [Operation, Operation];
const deleteRow: Operation = (context) => deleteRows(context, 0, 0);
const empty: Operation = (context) => clearContents(context, [[0, 0, 0, 0, 0]]);
const pasteOld: Operation = (context) => buildClipboardRange(context, [0, 2, 2, 2, 2], [0, 0, 0, 0, 0]);
const cutOld = cut([2, 2, 2, 2], [0, 0, 0, 0]);

/** Cell C3 holds a text. */
it.each<[did: string, theirs: string, expected: string, Act[], Operation]>([
  ["types and undoes that", "deletes the row", "", [typeA, "undo"], deleteRow],
  ["types, undoes and redoes", "deletes the row", "A", [typeA, "undo", "redo"], deleteRow],
  ["types twice", "deletes the row", "B", [typeA, typeB], deleteRow],
  ["types twice and undoes once", "deletes the row", "A", [typeA, typeB, "undo"], deleteRow],
  ["types and empties the cell", "deletes the row", "", [typeA, empty], deleteRow],
  ["fills cells and types into one", "deletes a row", "a0\nB", [fill(0, 0, "a"), typeBesideAgain], deleteRow],
  ["fills a block", "deletes the sheet", "a0\ta1\na2\ta3", [fill(0, 0, "a", 1)], (c) => deleteSheet(c, 1)],
  ["inserts a row above what he types", "deletes the row", "A", [typeA, (c) => insertRows(c, 0, 0), typeB], deleteRow],
  ["pastes over what he types", "deletes the row", "Old", [typeA, pasteOld], deleteRow],
  ["changes a rule and deletes it", "changes it, too", "", [ask("1"), askNothing], ask("2")],
  ["links twice", "deletes the row", "https://b", [link("https://a"), link("https://b")], deleteRow],
  ["types and undoes that", "deletes the sheet", "", [write([1, 0, 0], "A"), "undo"], (c) => deleteSheet(c, 1)],
  ["types and undoes that", "merges the cell", "", [typeBeside, "undo"], merge(0, 0, 0, 1)],
  ["types, undoes and redoes", "merges the cell", "A", [typeBeside, "undo", "redo"], merge(0, 0, 0, 1)],
  ["types twice", "merges the cell", "B", [typeBeside, typeBesideAgain], merge(0, 0, 0, 1)],
  ["types twice and undoes once", "merges the cell", "A", [typeBeside, typeBesideAgain, "undo"], merge(0, 0, 0, 1)],
  [
    "types into a new row",
    "merges it with others",
    "A",
    [(c) => insertRows(c, 0, 1, 1), write([0, 1, 0], "A")],
    merge(0, 0, 1, 0),
  ],
  ["types and undoes that", "cuts others there", "", [typeA, "undo"], cutOld],
  ["types twice", "cuts others there", "B", [typeA, typeB], cutOld],
  [
    "cuts a cell and types into the old place",
    "cuts it, too",
    "Это нельзя совместить с изменениями другого пользователя.,B",
    [cut([2, 2, 2, 2], [4, 4, 4, 4]), write([0, 2, 2], "B")],
    cutOld,
  ],
])("offers who %s while another user %s only what was there in the end: %j", async (_, __, expected, own, theirs) => {
  service.override(fontRuler, FileRuler);
  const rows = `<row r="3"><c r="C3" t="str"><v>Old</v></c></row>`;
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>${RULES}`, B: "<sheetData/>" } });
  const [anna, boris] = [enter(model), enter(model)];
  for (const act of own) typeof act === "string" ? anna.run(() => commandManager[act]()) : anna.change(act);
  boris.change(theirs);
  anna.receive(boris.send());
  expect(anna.run(() => toastStore.toasts.map(({ children }) => children).join())).toBe(expected);
});

it("offers all lost text in one notice, but none that is back, or that its author or somebody else has replaced knowingly", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
  const [anna, boris, clara] = [enter(model), enter(model), enter(model)];
  const told = () => anna.run(() => toastStore.toasts.map(({ children }) => children).join());
  for (const row of [0, 1, 2, 3]) anna.change(write([0, row, 0], `Anna ${row}`));
  const typed = anna.send();
  clara.receive(typed);
  clara.change(write([0, 0, 0], "Clara"));
  const corrected = clara.send();
  for (const row of [0, 1, 2, 3]) boris.change(write([0, row, 0], `Boris ${row}`));
  boris.receive(typed);
  boris.receive(corrected);
  anna.receive(corrected);
  anna.run(() => commandManager.undo());
  anna.change(write([0, 1, 0], "Better"));
  anna.change((context) => insertRows(context, 0, 0));
  anna.receive(boris.send());
  expect(told()).toBe("Anna 2");
  expect(anna.run(() => toastStore.toasts[0]!.title)).toBe(
    "Ячейка A4 не изменена: в неё одновременно писал другой пользователь",
  );
  anna.run(() => commandManager.undo());

  anna.change(write([0, 4, 0], "More"));
  boris.change(write([0, 4, 0], "Less"));
  boris.receive(anna.send());
  anna.receive(boris.send());
  expect(told()).toBe("Anna 2\nMore");
  expect(anna.run(() => toastStore.toasts[0]!.title)).toBe(
    "Ячейки A4:A5 не изменены: мешают изменения другого пользователя",
  );

  boris.run(() => commandManager.undo());
  anna.receive(boris.send());
  expect(told()).toBe("Anna 2");
  boris.run(() => commandManager.undo());
  boris.run(() => commandManager.undo());
  anna.receive(boris.send());
  expect(told()).toBe("");
  expect(textsOf(anna)[2]).toBe("Anna 2");
});

function textsOf({ run }: ReturnType<typeof enter>): readonly string[] {
  return run(() => [0, 1, 2, 3].map((row) => getCellEditText(commandManager.model, [0, row, 0], "en")));
}

const sortDown =
  (last: number): Operation =>
  (context) =>
    void sortRows(context, { area: [0, 0, 0, last - 1, 1], column: 0, order: { descending: true } });
const deleteLine =
  (row: number): Operation =>
  (context) =>
    deleteRows(context, 0, row - 1);
const insertLine: Operation = (context) => insertRows(context, 0, 0);

const hideTwo: Operation = (context) => setRowsColumnsVisibility(context, 0, "rows", [1, 2], true);

/** In the beginning the rows are 3, 1, 4 and 2. */
it.each<[string, Act[], Act[], string]>([
  ["hides", [], [hideTwo], "23 1234 23 32 23"],
  ["hides, undoes and redoes", [], [hideTwo, "undo", "redo"], "23 1234 23 32 23"],
  ["shows", [hideTwo], ["undo"], "2143 23 2143 3142 2143"],
  ["hides again", [hideTwo, "undo"], ["redo"], "23 1234 23 32 23"],
])("hides the same records for both users when one %s rows and the other one sorts them at once", async (...acts) => {
  service.override(fontRuler, FileRuler);
  const [, known, own, expected] = acts;
  const rows = [3, 1, 4, 2].map((value) => `<row><c><v>${value}</v></c></row>`).join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  for (const first of [0, 1]) {
    const users = [enter(model), enter(model)] as const;
    const act = (user: 0 | 1, what: Act) =>
      typeof what === "string" ? users[user].run(() => commandManager[what]()) : users[user].change(what);
    const look = () => {
      for (const user of [first, 1 - first]) users[1 - user]!.receive(users[user]!.send());
      const [one, other] = users.map(({ run }) =>
        run(() => {
          const { sheetData } = commandManager.model.worksheet[0]!;
          const shown = [0, 1, 2, 3].filter((row) => !sheetData.rowProperties(row)?.hidden);
          return shown.map((row) => sheetData.numberAt(row, 0)).join("");
        }),
      );
      expect(one).toBe(other);
      return one;
    };
    for (const what of known) act(0, what);
    look();
    for (const what of own) act(0, what);
    act(1, (context) => sortRows(context, { area: [0, 0, 0, 3, 0], column: 0, order: { descending: false } }));
    const seen = [look()];
    for (const user of [0, 1] as const)
      for (const way of own.at(-1) === "undo" && !user ? (["redo", "undo"] as const) : (["undo", "redo"] as const)) {
        act(user, way);
        seen.push(look());
      }
    expect(seen.join(" "), `${first} first`).toBe(expected);
  }
});

it.each<[string, Operation[], Operation[], number]>([
  ["inserts one above", [write([0, 1, 1], 9)], [deleteLine(2), insertLine], 3],
  ["deletes the one above", [write([0, 1, 1], 9)], [deleteLine(2), deleteLine(1)], 1],
  ["sorts the others", [write([0, 1, 1], 9)], [deleteLine(2), sortDown(3)], 2],
  ["inserts one above sorted ones", [sortDown(4), write([0, 2, 1], 9)], [deleteLine(2), insertLine], 4],
])("names a row that another user has typed into where it is once its deleter %s", async (_, theirs, own, row) => {
  service.override(fontRuler, FileRuler);
  const rows = [1, 2, 3, 4].map((row) => `<row r="${row}"><c><v>${row}</v></c></row>`).join("");
  const model = await openWorkbook({ sheets: { A: `<sheetData>${rows}</sheetData>` } });
  const [anna, boris] = [enter(model), enter(model)];
  theirs.forEach(anna.change);
  own.forEach(boris.change);
  boris.receive(anna.send());
  expect(boris.run(() => getCellEditText(commandManager.model, [0, row - 1, 1], "en"))).toBe("9");
  expect(boris.run(() => toastStore.toasts.map(({ title }) => title))).toEqual([`Строка ${row} не удалена`]);
});

it.each<[string, Operation]>([
  ["duplicate a sheet", (context) => copySheet(context, 0)],
  ["add one", (context) => addSheet(context, 1)],
])("leaves both users on their own sheet, at their cells, when they %s at once", async (_, add) => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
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

it("tells the author of a name once how it is called, since another user has just given the same one to other cells", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
  const [anna, boris] = [enter(model), enter(model)];
  const told = (user: typeof anna) => user.run(() => toastStore.toasts.map(({ title }) => title));
  for (const [column, user] of [anna, boris].entries()) {
    const ref = `A!$${"AB"[column]}$1`;
    user.change((context) => addDefinedName(context, { name: "Rate", ref }));
    user.change((context) => addDefinedName(context, { name: "Both", ref: "A!$C$1" }));
  }
  boris.receive(anna.send());
  anna.change(write([0, 0, 0], "5"));
  boris.receive(anna.send());
  anna.receive(boris.send());
  expect([told(anna), told(boris)]).toEqual([[], ["Имя «Rate» теперь «Rate_2»"]]);
});

it("gives a column the width for a date that another user makes bold at the same moment", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>" } });
  const edits: Operation[] = [
    (context) => setFont(context, [[0, 1, 0, 1, 0]], { b: true, sz: 20 }),
    (context) => writeCellText(context, [0, 1, 0], "12.03.2026"),
  ];
  const widthIn = ({ run }: ReturnType<typeof enter>) =>
    run(() => columnAt(commandManager.model.worksheet[0]!, 0)?.width);
  const alone = enter(model);
  edits.forEach(alone.change);
  for (const first of [0, 1]) {
    const users = edits.map((edit) => {
      const user = enter(model);
      user.change(edit);
      return user;
    });
    for (const at of [first, 1 - first]) users[1 - at]!.receive(users[at]!.send());
    expect(users.map(widthIn)).toEqual([widthIn(alone), widthIn(alone)]);
  }
});

it.each<[string, Operation]>([
  ["changes", write([0, 0, 0], 9)],
  ["deletes", (context) => deleteRows(context, 0, 2, 2)],
])(
  "a total gets the font of its row or column while another user %s what it reads, and so with undo and redo",
  async (_, edit) => {
    service.override(fontRuler, FileRuler);
    const rows = ["<v>1</v>", "<v>2</v>", "<v>3</v>", "<f>SUM(A1:A3)</f><v>6</v>"].map(
      (cell) => `<row><c>${cell}</c></row>`,
    );
    const model = await openWorkbook({ sheets: { A: `<sheetData>${rows.join("")}</sheetData>` } });
    for (const range of ["4:4", "A:A"])
      for (const first of [0, 1]) {
        const users = [enter(model), enter(model)] as const;
        const send = (user: number) => users[1 - user]!.receive(users[user]!.send());
        const fontOfTotal = ({ run }: ReturnType<typeof enter>) =>
          run(() => {
            let isBold: boolean | undefined;
            commandManager.model.worksheet[0]!.sheetData.walkFormulas((row, col) => {
              isBold = cellFormatAt(commandManager.model, [0, row, col]).font.b;
            });
            return isBold ? "bold" : "plain";
          });
        users[0].change((context) => setFont(context, [[0, ...fromA1Text(range)!]], { b: true }));
        users[1].change(edit);
        users[1].run(() =>
          commandManager.change({ skipAddToUndoManager: true }, (context) => {
            context.worksheet(0).sheetData.walkFormulas((row, col) => {
              processCalculationResult(context, [{ path: [0, row, col], value: "7" }]);
            });
          }),
        );
        for (const user of [first, 1 - first]) send(user);
        const seen = [users.map(fontOfTotal)];
        for (const way of ["undo", "redo"] as const)
          for (const user of [0, 1]) {
            users[user]!.run(() => commandManager[way]());
            send(user);
            seen.push(users.map(fontOfTotal));
          }
        expect(seen.map((fonts) => fonts.join())).toEqual(
          ["bold", "plain", "plain", "bold", "bold"].map((font) => `${font},${font}`),
        );
      }
  },
);

it("a table has no blank rows left once two users have undone at the same moment what they had typed below it", async () => {
  service.override(fontRuler, FileRuler);
  const content = `<table id="1" displayName="Costs" ref="A1:A2"><tableColumns><tableColumn id="1" name="Item"/></tableColumns></table>`;
  const rows = ["Item", "Rent"].map((text) => `<row><c t="str"><v>${text}</v></c></row>`).join("");
  const model = await openWorkbook({
    sheets: { A: `<sheetData>${rows}</sheetData><tableParts><tablePart r:id="rId1"/></tableParts>` },
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
  const users = [enter(model), enter(model)] as const;
  const exchange = () => {
    for (const user of [1, 0]) users[1 - user]!.receive(users[user]!.send());
    return users.map(({ run }) => run(() => commandManager.model.worksheet[0]!.tableParts.tablePart[0]!.table!.ref));
  };
  for (const [user, row] of [
    [0, 2],
    [0, 3],
    [1, 3],
  ] as const)
    users[user].change((context) => writeCellText(context, [0, row, 0], "New"));
  expect(exchange()).toEqual(["A1:A5", "A1:A5"]);
  for (const { run } of users)
    run(() => {
      while (commandManager.canUndo) commandManager.undo();
    });
  expect(exchange()).toEqual(["A1:A2", "A1:A2"]);
});

/** Without the cells and rows that say nothing. */
function contentOf({ workbook, worksheet }: SpreadsheetModel): unknown {
  const saysMore = ([key, value]: [string, unknown]) => key !== "r" && !(Array.isArray(value) && !value.length);
  const isFilled = (item: unknown) => !isPlainObject(item) || Object.entries(item).some(saysMore);
  return JSON.parse(JSON.stringify({ workbook, worksheet }), (_, value) =>
    Array.isArray(value) ? value.filter(isFilled) : value,
  );
}

it("undo of all that a page hasn't sent leaves just what the others have done", async () => {
  service.override(fontRuler, FileRuler);
  const model = await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  for (let seed = 0; seed < 30; seed++) {
    const dice = new Dice(seed);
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
      await exchange.receiveBundles([received], () => {});
    }
    while (commandManager.canUndo) commandManager.undo();
    expect(contentOf(commandManager.model), `seed ${seed}`).toEqual(contentOf(others.model));
    exchange.destroy();
  }
});
