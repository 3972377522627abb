/*
 * Tests imports between workbooks against a fake server, from a typed IMPORTRANGE formula to the
 * values and error types in cells, and the sending of edits to workbooks that import from this
 * one. A test describes the server by its routes, edits cells through `book`, and refreshes
 * through the store. Answers arrive later than the edit that asks for them, so expectations are
 * polled with `vi.waitFor` or follow `calculationStore.finish()`. The server and the services are
 * shared by the whole module, so they are torn down after each test.
 */
import { appStore } from "@zorvy/editor-shared";
import { toA1Text } from "@zorvy/ranges";
import { insertRows } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { cellsWithErrors } from "../cellErrors/cellsWithErrors.ts";
import { findCellError } from "../cellErrors/findCellError.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { openWithServer } from "../formulaServer/testing/openWithServer.ts";
import { type FakeServer, type Routes, startFakeServer } from "../formulaServer/testing/startFakeServer.ts";
import { explainImportError } from "./explainImportError.ts";
import { isImportRangeReferenceText } from "./isImportRangeReferenceText.ts";
import { linkedFilesStore } from "./LinkedFilesStore.ts";
import type { SourceRequester } from "./SourceRequester.ts";

/**
 * Taken from the requester's own signature, so the fake route is type-checked against what is
 * really sent.
 */
type SentEdit = Parameters<SourceRequester["sendRangeBundles"]>[0];

let server: FakeServer;

afterEach(() => {
  server.stop();
  service.destroy();
});

/**
 * The server has to run before the workbook opens, because opening already asks it for
 * `incomingRanges`. `rows` is sheet XML for tests that need formulas with saved values.
 */
async function open(routes: Routes, rows?: string) {
  server = await startFakeServer(routes);
  return openWithServer(server, rows);
}

/**
 * Keyed by the range as the formula spells it. At A1 this fills A1 with the text, B1 with 45000,
 * A2 with nothing and B2 with a boolean. The number format of B1 comes along to check that formats
 * are imported too.
 */
const prices = {
  "Лист1!A1:B2": {
    cells: [
      [
        { value: "Хлеб", valueType: "str" },
        { value: "45000", valueType: "n", numFmt: "dd.mm.yyyy" },
      ],
      [{}, { value: "1", valueType: "b" }],
    ],
  },
};
const formula = '=IMPORTRANGE("prices","Лист1!A1:B2")';

it("grants access to a range, imports and updates it, and handles its loss and return", async () => {
  let updates: unknown[] = [];
  const { importRanges: store, ...book } = await open({
    rangeStatus: () => ({ status: "awaiting-access", url: "https://files/1" }),
    getToken: () => ({ isOk: true }),
    downloadRanges: () => prices,
    getUpdates: () => updates,
  });
  await book.set({ A1: formula, D1: "=B1+1" });
  await vi.waitFor(() => expect(book.cell("A1")!.errorType).toBe("no-file-access"));
  // The address from the server replaces `prices` even before access is granted.
  expect(book.cell("A1")!.f!.v_).toBe('IMPORTRANGE("https://files/1", "Лист1!A1:B2")');

  await store.grantAccessAndRecalculate([0, 0, 0]);
  expect(book.values("A1", "B1", "A2", "B2", "D1")).toEqual(["Хлеб", "45000", "", "1", "45001"]);
  // Style 0 is the default, so a higher index shows that B1 received the imported number format.
  expect(book.cell("B1")!.s).toBeGreaterThan(0);

  const update = { url: "https://files/1", range: "Лист1!A1:B2", cells: [] as unknown[] };
  // Rows and columns count from zero, so this changes B1 alone: it becomes 7, D1 becomes 7 + 1 =
  // 8, and A1 keeps its text.
  updates = [{ ...update, cells: [{ row: 0, col: 1, value: "7", cellType: "n" }] }];
  await store.fetchAndApplyUpdates();
  expect(book.values("A1", "B1", "D1")).toEqual(["Хлеб", "7", "8"]);
  // A range can return with an explicit flag, or with an update that no longer calls it missing.
  // Neither brings any cells, and a download would give 45000 again, so the 7 below proves that
  // the last values were kept during the loss.
  for (const recovery of [{ isRangeRecovered: true }, {}]) {
    updates = [{ ...update, isRangeMissing: true }];
    await store.fetchAndApplyUpdates();
    expect([book.cell("A1")!.errorType, ...book.values("A1", "B1")]).toEqual(["range-missing", "#REF!", undefined]);
    updates = [{ ...update, ...recovery }];
    await store.fetchAndApplyUpdates();
    expect(book.values("A1", "B1")).toEqual(["Хлеб", "7"]);
  }

  // This was the last formula that used the file, so the server must be told to drop it.
  await book.set({ A1: "" });
  await vi.waitFor(() => expect(server.asked.at(-1)).toBe("removeFile"));
  expect(store.linkedFiles).toEqual([]);
});

it("checks a file once for all cells that import from it, and keeps their values if it can't be read", async () => {
  // A1 comes from the file with the saved value `old`, which must survive the failed check.
  const row = `<row><c t="str"><f>IMPORTRANGE("gone","A1")</f><v>old</v></c></row>`;
  const { importRanges: store, ...book } = await open(
    { rangeStatus: () => ({ status: "failed", error: "link-has-expired" }) },
    row,
  );
  // B1 shares the file of A1, while the range in C1 is malformed and gives `#VALUE!`.
  await book.set({ B1: '=IMPORTRANGE("gone","A1")', C1: '=IMPORTRANGE("gone","A1:B2:C3")' });
  await vi.waitFor(() => expect(book.cell("B1")!.errorType).toBe("link-has-expired"));
  expect(book.values("A1", "B1", "C1")).toEqual(["old", "#N/A", "#VALUE!"]);
  // One `rangeStatus` serves both A1 and B1.
  expect(server.asked).toEqual(["incomingRanges", "rangeStatus"]);
  expect(cellsWithErrors(commandManager.model, 0, [0, 0, 5, 5]).map(toA1Text).toSorted()).toEqual(["A1", "B1", "C1"]);
  expect(findCellError(commandManager.model, 0, [0, 0, 0, 0])).toEqual({ outsideError: "link-has-expired" });
  // Unlinking turns A1 into its plain value. B1 has only an error to show, so its formula stays.
  linkedFilesStore.unlink(store.linkedFiles);
  expect([book.values("A1")[0], !!book.cell("A1")!.f, !!book.cell("B1")!.f]).toEqual(["old", false, true]);
});

it.each(["A1", "D1", "refresh", "update"])(
  "checks an unreadable file again when it is imported once more, and with each refresh and update (%s)",
  async (chance) => {
    // The route reads this variable at each call, so the file can become readable in the middle of
    // the test.
    let status = { status: "failed", error: "link-has-expired" } as object;
    const rangeStatus = vi.fn(() => status);
    const { importRanges: store, ...book } = await open({ rangeStatus, downloadRanges: () => prices });
    await book.set({ A1: formula });
    await vi.waitFor(() => expect(book.cell("A1")!.errorType).toBe("link-has-expired"));
    // An edit that has nothing to do with the import must not cause another check.
    await book.set({ F1: "1" });
    expect(rangeStatus).toHaveBeenCalledOnce();
    status = { status: "available" };
    // With D1 the same import is typed into a second cell, and the success there must also fill
    // A1. In the other cases both places in the comparison are A1.
    const cell = chance === "D1" ? chance : "A1";
    if (chance === "refresh") await store.fetchAndApplyUpdates();
    else if (chance === "update") await store.forceUpdate();
    else await book.set({ [cell]: formula });
    await vi.waitFor(() => expect(book.values("A1", cell)).toEqual(["Хлеб", "Хлеб"]));
    expect(store.unreadCells).toEqual([]);
  },
);

it.each(["an update of the whole file", "a refresh", "the formula typed again"])(
  "keeps and updates the imported ranges of a file while another one can't be read, until %s imports that",
  async (chance) => {
    // `first` is what a download gives for A1, and `isBroken` decides whether downloads of `Total`
    // fail.
    let [first, isBroken] = ["1", true];
    const { importRanges: store, ...book } = await open({
      rangeStatus: () => ({ status: "available" }),
      downloadRanges({ ranges }) {
        // The whole request fails if it includes `Total`, so A1 can get its value only from a
        // request without it.
        if (isBroken && ranges.includes("Total")) throw new Error("broken");
        return { A1: { cells: [[{ value: first }]] }, Total: { cells: [[{ value: "9" }]] } };
      },
      // Updates answer 2 for each range, while downloads answer `first` or 9, so a value in a cell
      // shows which way it came.
      getUpdates: ([{ url, ranges }]) =>
        ranges.map((range: string) => ({ url, range, cells: [{ row: 0, col: 0, value: "2", cellType: "n" }] })),
    });
    const total = '=IMPORTRANGE("prices","Total")';
    await book.set({ A1: '=IMPORTRANGE("prices","A1")', B1: total });
    await vi.waitFor(() => expect(book.cell("B1")!.errorType).toBe("error-while-fetching"));
    expect(book.values("A1")).toEqual(["1"]);
    await store.fetchAndApplyUpdates();
    await calculationStore.finish();
    expect(book.values("A1")).toEqual(["2"]);
    first = "3";
    expect(await store.forceUpdate()).toEqual(new Set(["prices"]));
    await calculationStore.finish();
    expect([...book.values("A1"), book.cell("B1")!.errorType]).toEqual(["3", "error-while-fetching"]);

    isBroken = false;
    if (chance === "a refresh") await store.fetchAndApplyUpdates();
    else await (chance === "the formula typed again" ? book.set({ B1: total }) : store.forceUpdate());
    // A refresh also imports other changes.
    const values = chance === "a refresh" ? ["2", "2"] : ["3", "9"];
    // 3 and 9 are downloaded values: A1 has kept or fetched `first`, and B1 has its first
    // successful import. After a refresh both cells show the 2 from `getUpdates`.
    await vi.waitFor(() => expect(book.values("A1", "B1")).toEqual(values));
  },
);

it("uses one file for all its addresses, and replaces a temporary address in formulas with the permanent one", async () => {
  // Whatever address is asked for, the answer names the same file.
  const rangeStatus = vi.fn(() => ({ status: "available", url: "https://files/1" }));
  const { importRanges: store, ...book } = await open({ rangeStatus, downloadRanges: () => prices });
  await book.set({ F1: "prices", F2: "Лист1!A1:B2", A1: "=IMPORTRANGE(F1,F2)" });
  await vi.waitFor(() => expect(book.values("A1", "B1")).toEqual(["Хлеб", "45000"]));
  // The address comes from a reference here, so there is no text in the formula to replace.
  expect(book.cell("A1")!.f!.v_).toBe("IMPORTRANGE(F1,F2)");
  // Three rows apart, so that the imported ranges of two rows don't overlap.
  for (const cell of ["A4", "A7"]) {
    await book.set({ [cell]: formula });
    await vi.waitFor(() => expect(book.cell(cell)!.f!.v_).toContain("https://files/1"));
    await vi.waitFor(() => expect(book.values(cell)).toEqual(["Хлеб"]));
  }
  await book.set({ A10: formula.replace("prices", "copy of the address") });
  await vi.waitFor(() => expect(book.values("A10", "B10")).toEqual(["Хлеб", "45000"]));
  // Four formulas need two checks, one for `prices` and one for the other address. A4 and A7 reuse
  // what is known about `prices`.
  expect(rangeStatus).toHaveBeenCalledTimes(2);
  expect(store.linkedFiles).toMatchObject([{ url: "https://files/1", status: "loaded", cells: { length: 4 } }]);
  // A single undo has to remove the formula together with the address and values that arrived
  // after it, without touching the import in A7.
  commandManager.undo();
  await calculationStore.finish();
  expect([book.cell("A10"), book.values("A7")]).toEqual([undefined, ["Хлеб"]]);
});

it("imports a range into a read-only workbook, and checks its file once", async () => {
  const { importRanges: store, ...book } = await open({
    rangeStatus: () => ({ status: "available", url: "https://files/1" }),
    downloadRanges: () => prices,
  });
  const isDenied = vi.fn();
  appStore.onEditingDenied(isDenied);
  await book.set({ A1: formula });
  // The formula is typed while editing is allowed, and the workbook becomes read-only afterwards.
  appStore.appMode = "View";
  await vi.waitFor(() => expect(book.values("A1", "B1")).toEqual(["Хлеб", "45000"]));
  await store.forceUpdate();
  await calculationStore.finish();
  // The second download belongs to `forceUpdate`, which doesn't check the file again.
  expect(server.asked.filter((name) => name !== "incomingRanges")).toEqual([
    "rangeStatus",
    "downloadRanges",
    "downloadRanges",
  ]);
  // Values are filled in, but the formula keeps its typed address although the server gave a
  // permanent one, and nobody is told that editing is denied.
  expect([isDenied.mock.calls, book.cell("A1")!.f!.v_]).toEqual([[], formula.slice(1)]);
});

it("shows a range that was missing at first, and one that grows", async () => {
  const { importRanges: store, ...book } = await open({
    rangeStatus: () => ({ status: "available" }),
    // An answer without the key `Total` means that the range is missing, hence `#REF!`.
    downloadRanges: () => ({}),
  });
  await book.set({ A1: '=IMPORTRANGE("prices","Total")' });
  await vi.waitFor(() => expect(book.values("A1")).toEqual(["#REF!"]));
  // Each update brings one cell, in rows 0, 1 and 2, so the range grows from nothing to A1:A3 and
  // must keep the earlier values.
  for (const [row, value] of ["7", "8", "9"].entries()) {
    const cells = [{ row, col: 0, value, cellType: "n" as const }];
    store.applyUpdate({ url: "prices", range: "Total", cells });
  }
  await calculationStore.finish();
  expect(book.values("A1", "A2", "A3")).toEqual(["7", "8", "9"]);
});

it("imports no more files and ranges than allowed, also when they are pasted at once", async () => {
  const { importRanges: _, ...book } = await open({
    rangeStatus: () => ({ status: "available" }),
    downloadRanges: ({ ranges }) =>
      Object.fromEntries(ranges.map((range: string) => [range, { cells: [[{ value: "1", valueType: "n" }]] }])),
  });
  const imported = (url: string, range: string) => `=IMPORTRANGE("${url}","${range}")`;
  // Two ranges for each file and two files are accepted here. A3 is the third range of `a`, and B2
  // brings in `c` as the third file, so both are refused.
  await book.set({ A1: imported("a", "A1"), A2: imported("a", "A2"), A3: imported("a", "A3") });
  await book.set({ B1: imported("b", "A1"), B2: imported("c", "A1") });
  await vi.waitFor(() => expect(book.values("A1", "A2", "B1")).toEqual(["1", "1", "1"]));
  expect([book.cell("A3")!.errorType, book.cell("B2")!.errorType]).toEqual([
    "limit-linked-file-ranges-exceeded",
    "limit-linked-file-exceeded",
  ]);
  // Clearing A1 frees a place among the ranges of `a`, and A3 must take it without being typed
  // again.
  await book.set({ A1: "" });
  await vi.waitFor(() => expect(book.values("A2", "A3")).toEqual(["1", "1"]));
});

it("shows in a cell why it has no imported data", async () => {
  const book = await open({
    rangeStatus: (url) => (url === "bad" ? { status: "failed", error: "invalid-url" } : { status: "available" }),
    downloadRanges: ({ ranges }) =>
      Object.fromEntries(ranges.map((range: string) => [range, { cells: [[{}, {}, {}, {}, {}, {}, {}]] }])),
  });
  // A1:G1 has seven cells, which is over the size limit in this test.
  await book.set({ A1: '=IMPORTRANGE("a","A1:G1")', A2: '=IMPORTRANGE("bad","A1")' });
  await vi.waitFor(() =>
    expect([book.cell("A1")!.errorType, book.cell("A2")!.errorType]).toEqual(["limit-max-size", "invalid-url"]),
  );
  // Imports that failed still take up places: `a` and `bad` leave no room for the file `c`, and
  // A1:G1 and A2 leave none for the range A3.
  await book.set({ A3: '=IMPORTRANGE("c","A1")', A4: '=IMPORTRANGE("a","A2")', A5: '=IMPORTRANGE("a","A3")' });
  // Row 4 is left out because its range is the second of `a` and still allowed. Cell names count
  // rows from 1 and paths from 0, hence `row - 1`.
  const views = [1, 2, 3, 5].map((row) => explainImportError(book.cell(`A${row}`)!.errorType!, [0, row - 1, 0]).title);
  expect(views).toEqual([
    "Слишком большой диапазон",
    "Неверная ссылка",
    "Слишком много таблиц",
    "Слишком много диапазонов",
  ]);
});

it("tracks a formula that moves, and checks again why a formula in an opened file has no data", async () => {
  // The saved error type is only a general one, so the precise reason has to be asked from the
  // server after opening.
  const row = `<row><c t="e" xmlns:qix="https://lumoko.com/schemas/document/model" qix:errorType="common"><f>IMPORTRANGE("prices","A1")</f><v>#N/A</v></c></row>`;
  const { importRanges: store, ...book } = await open({ rangeStatus: () => ({ status: "awaiting-access" }) }, row);
  await vi.waitFor(() => expect(book.cell("A1")!.errorType).toBe("no-file-access"));
  commandManager.change({}, (context) => insertRows(context, 0, 0));
  await calculationStore.finish();
  // The new row moves the formula from A1 to A2, which is row 1 in the path.
  expect(store.linkedFiles).toMatchObject([{ url: "prices", cells: [[0, 1, 0]] }]);
  // A move must not look like the removal of the file's last formula, which would unlink it.
  expect(server.asked).not.toContain("removeFile");
});

it("sends edits and their results to importing workbooks, and repeats what has failed", async () => {
  const sent: SentEdit[] = [];
  let isAway = false;
  const book = await open({
    incomingRanges: () => ["Data!A1:B1"],
    sendRangeBundles(edit: SentEdit) {
      if (isAway) throw new Error("away");
      sent.push(edit);
    },
  });
  // The workbook must first learn which of its ranges others import, or it couldn't tell that the
  // next edit concerns them.
  await vi.waitFor(() => expect(server.asked).toEqual(["incomingRanges"]));
  await book.set({ A1: 2, B1: "=A1*2" });
  const cellsOf = (edit: SentEdit | undefined) => edit?.rangeBundles["Data!A1:B1"]?.[0]?.cells;
  // Both the typed 2 and the calculated 2 * 2 = 4 are sent, so sending has to wait for the
  // calculation.
  await vi.waitFor(() => expect(cellsOf(sent[0])).toMatchObject([{ value: "2" }, { value: "4" }]));
  isAway = true;
  await book.set({ A1: 3 });
  // The three requests are `incomingRanges`, the edit that was delivered and the one that fails.
  await vi.waitFor(() => expect(server.asked.length).toBe(3));
  isAway = false;
  // D1 is outside the imported range and only gives the occasion to send again. The failed edit
  // never reached `sent`, so `sent[1]` is its repetition, with 3 and 3 * 2 = 6.
  await book.set({ D1: 1 });
  await vi.waitFor(() => expect(cellsOf(sent[1])).toMatchObject([{ value: "3" }, { value: "6" }]));
});

it("distinguishes references to ranges in other workbooks from other text", () => {
  // A bare word such as `Total` or `x` counts as the name of a range.
  for (const text of ["A1", "A1:B2", "A:C", "Total", "Лист1!A1:B2", "'My Sheet'!C3", "x"]) {
    expect(isImportRangeReferenceText(text), text).toBe(true);
  }
  // `ZZZ9` has the form of a cell address but is accepted neither as one nor as a name. A name is
  // also refused after a sheet, as in `S!Total`.
  for (const text of ["", "1", "A1:B2:C3", "ZZZ9", "S!A1:", "S!Total"])
    expect(isImportRangeReferenceText(text), text).toBe(false);
});
