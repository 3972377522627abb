/*
 * Tests AI formulas from the typed text to the displayed values, against a fake server whose
 * routes each test supplies. A test calls open, which starts the server and a workbook connected
 * to it, then edits cells through book.set. Replies arrive asynchronously, so values that depend
 * on them are awaited with vi.waitFor, while checks without it describe the state right after an
 * edit. The server is shared through a variable that the hook after each test reads in order to
 * stop it.
 */
import { actionTable } from "@zorvy/editor-shared";
import { SheetOp } from "@zorvy/instructions";
import { buildClipboardRange } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { afterEach, expect, it, vi } from "vitest";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { openWithServer } from "../formulaServer/testing/openWithServer.ts";
import { type FakeServer, type Routes, startFakeServer } from "../formulaServer/testing/startFakeServer.ts";
import type { AiRequest } from "./AiRequester.ts";

/**
 * Assigned by open, so a test has to call that before it ends: the hook below stops whatever
 * server is stored here.
 */
let server: FakeServer;

afterEach(() => {
  service.destroy();
  server.stop();
});

async function open(routes: Routes, rows?: string) {
  server = await startFakeServer(routes);
  return openWithServer(server, rows);
}

/**
 * The reply repeats the id of the request, because the store ignores replies whose id isn't that
 * of the running request. A pending reply leaves the cell loading and makes the store poll.
 */
const pending = ({ id }: AiRequest) => ({ id, status: "pending" });

it("fills cells with the response of the AI service, and sends a new request only when the user runs the formula again", async () => {
  let rows = [["a", "b"], ["c"]];
  const requests: AiRequest[] = [];
  const book = await open({
    // push returns the new length, so subtracting 1 gives the index of the request just stored:
    // the first push returns 1, and requests[0] is answered.
    aiFormulaSend: (request: AiRequest) => pending(requests[requests.push(request) - 1]!),
    aiFormulaPoll: (ids: string[]) => ids.map((id) => ({ id, status: "done", rows })),
  });
  await book.set({ A1: "x", A2: 5, C1: '=AI("Sort",A1:A2)', E1: "=C2&D1" });
  // The path [0, 0, 2] is sheet 0, row 0, column 2, which is C1.
  expect([book.cell("C1")!.errorType, book.aiCells.loadingCells]).toEqual(["loading", [[0, 0, 2]]]);
  // E1 joins C2 and D1, both filled by the response rather than typed: "c" and "b" give "cb". The
  // short second row leaves D2 without a text of its own.
  await vi.waitFor(() => expect(book.values("C1", "D1", "C2", "E1")).toEqual(["a", "b", "c", "cb"]));
  expect(requests).toMatchObject([{ prompt: "Sort", ranges: [[["x"], ["5"]]] }]);
  expect(book.cell("C1")).toMatchObject({ ai: "done", f: { aiSpill: rows } });

  // The changed argument makes a different question, but C1 wasn't typed anew, so it keeps the old
  // response.
  await book.set({ A2: 6 });
  expect(book.values("C1", "D1")).toEqual(["a", "b"]);
  // The poll route reads this variable when it is called, so the next request gets the single
  // cell. D1 and C2 are then emptied, which turns E1 into an empty text.
  rows = [["new"]];
  book.aiCells.calculate([[0, 0, 2]]);
  await vi.waitFor(() => expect(book.values("C1", "D1", "E1")).toEqual(["new", undefined, ""]));
  expect(requests).toHaveLength(2);
});

// With 3 and 4 in A1:A2, the first case is 7 * 2 = 14. The second has a Russian name, a semicolon
// and a decimal comma, and gives 7 + 0.5 = 7.5 once translated. An error such as a division by
// zero counts as a result, whereas text that merely starts with "=" stays text.
it.each([
  ["=SUM(A1:A2)*2", "14"],
  ["=СУММ(A1:A2;0,5)", "7.5"],
  ["=1/0", "#DIV/0!"],
  ["= so it is", "= so it is"],
])("calculates a response that is a formula: %s", async (answer, value) => {
  const book = await open({
    aiFormulaSend: ({ id }: AiRequest) => ({ id, status: "done", rows: [[answer]] }),
  });
  await book.set({ A1: 3, A2: 4, B1: '=AI("Twice the sum",A1:A2)' });
  await vi.waitFor(() => expect(book.values("B1")).toEqual([value]));
  // The cell still holds the AI formula with its prompt; the formula in the response only supplies
  // the value.
  expect(book.cell("B1")?.f?.v_).toContain("Twice");
});

it("resolves a column name in a response within the table of the cell", async () => {
  const book = await open({
    aiFormulaSend: ({ id }: AiRequest) => ({ id, status: "done", rows: [["=[@Net]*2"]] }),
  });
  // The ids are 1 and 2. In row 2 of the table, Net is A2, so the response gives 3 * 2 = 6.
  const columns = ["Net", "Gross"].map((name, at) => ({ id: at + 1, name }));
  const table = { id: 1, displayName: "Costs", ref: "A1:B2", tableColumns: { tableColumn: columns } };
  const path = ["worksheet", 0, "tableParts", "tablePart", 0];
  commandManager.applyInstructions([{ t: SheetOp.InsertElement, path, content: { table } }]);
  await book.set({ A1: "Net", B1: "Gross", A2: 3, B2: '=AI("Twice the net")' });
  await vi.waitFor(() => expect(book.values("B2")).toEqual(["6"]));
});

it("keeps a response that doesn't fit when the file is reopened, and shows it once there are enough empty cells", async () => {
  const book = await open({ aiFormulaSend: ({ id }: AiRequest) => ({ id, status: "done", rows: [["a", "b"]] }) });
  const counted: string[] = [];
  actionTable.defaultPath = ({ name }) => [name];
  actionTable.counted((path) => counted.push(path.join()));
  await book.set({ B1: 7, A1: '=AI("Sort")' });
  // The response needs A1:B1, but B1 holds 7. The cell shows the error while its formula keeps the
  // complete response.
  await vi.waitFor(() => expect(book.cell("A1")).toMatchObject({ v: { v_: "#SPILL!" }, f: { aiSpill: [["a", "b"]] } }));
  expect(counted).toEqual(["AIFunctionError,App_action,spill-non-empty"]);
  commandManager.load(await saveAndReopen(commandManager.model));
  await calculationStore.finish();
  // D1 is neither read by the formula nor in the way of its response, so this edit must leave the
  // stored response as it was.
  await book.set({ D1: 1 });
  for (const [typed, shown] of [
    ["", ["a", "b"]],
    [7, ["#SPILL!", "7"]],
    ["", ["a", "b"]],
  ] as const) {
    // Checked before each edit, so it covers the state after reopening as well as after the
    // response was shown or blocked again.
    expect(book.cell("A1")).toMatchObject({ ai: "done", f: { aiSpill: [["a", "b"]] } });
    await book.set({ B1: typed });
    expect(book.values("A1", "B1")).toEqual(shown);
  }
});

it("sends a new request for a copied formula that reads another cell, without showing the old response first", async () => {
  const asked: string[][][][] = [];
  const book = await open({
    aiFormulaSend: ({ id, ranges }: AiRequest) => {
      asked.push(ranges as string[][][]);
      return { id, status: "done", rows: [[`${ranges[0]![0]![0]}!`]] };
    },
  });
  // Copied one row down, A1 becomes A2 in B2, but A$1 stays the same in C2. C2 therefore asks what
  // C1 has asked and can share its response.
  await book.set({ A1: "one", A2: "two", B1: '=AI("Cry",A1)', C1: '=AI("Cry",A$1)' });
  await vi.waitFor(() => expect(book.values("B1", "C1")).toEqual(["one!", "one!"]));
  commandManager.change({}, (context) => buildClipboardRange(context, [0, 0, 1, 0, 2], [0, 1, 1, 1, 2]));
  // B2 must not show "one!" even briefly, since that answers another question. C2 has its value at
  // once, without a request.
  expect(book.values("B2", "C2")).toEqual([undefined, "one!"]);
  await vi.waitFor(() => expect(book.values("B2", "C2")).toEqual(["two!", "one!"]));
  // Four formulas lead to two requests: "one" serves B1, C1 and C2, and "two" serves B2.
  expect(asked).toEqual([[[["one"]]], [[["two"]]]]);
});

it("cancels requests that no cell needs any more", async () => {
  const cancelled: string[] = [];
  const book = await open({
    aiFormulaSend: pending,
    // No reply ever comes, so both requests keep running until they are cancelled.
    aiFormulaPoll: () => [],
    aiFormulaCancel: (ids: string[]) => void cancelled.push(...ids),
  });
  await book.set({ A1: '=AI("One")', A2: '=AI("Two")' });
  const isLoading = (row: number) => book.aiCells.isLoadingFor([[0, row, 0]]);
  // The range covers row 0, column 0 only, so the request of A2 must go on.
  await book.aiCells.cancelCalculation([[0, 0, 0, 0, 0]]);
  expect([cancelled.length, isLoading(0), isLoading(1), book.cell("A1")!.errorType]).toEqual([
    1,
    false,
    true,
    "outdated",
  ]);
  // Without its formula, no cell asks the second question, and the calculation that follows
  // cancels its request: the count goes from 1 to 2.
  await book.set({ A2: "" });
  await vi.waitFor(() => expect([cancelled.length, isLoading(1)]).toEqual([2, false]));
});

it("reports that the request limit is reached, and when it resets", async () => {
  const book = await open({
    aiFormulaSend: ({ id }: AiRequest) => ({ id, status: "failed", code: 402 }),
    aiFormulaLimits: () => ({ resetAt: 123 }),
  });
  await book.set({ A1: '=AI("One")' });
  // The reset time comes from a second call, made after the refusal, so both values are awaited
  // together.
  await vi.waitFor(() =>
    expect([book.cell("A1")!.errorType, book.aiCells.limitResetAt]).toEqual(["no-free-requests", 123]),
  );
});

it("sends no request when a file is opened or its cells change", async () => {
  // A1 has a saved value and reads B1; C1 has a formula without a saved value.
  const row = `<row><c t="str"><f>ELVANIPRO("Sum up",B1)</f><v>one</v></c><c><v>1</v></c><c><f>ELVANIPRO("New")</f></c></row>`;
  const book = await open({}, row);
  await book.set({ B1: 2 });
  // A1 keeps its saved value although its argument has changed. C1 has nothing to keep, so it
  // shows an error instead of asking.
  expect(book.values("A1", "C1")).toEqual(["one", "#N/A"]);
  expect(server.asked.filter((name) => name.startsWith("ai"))).toEqual([]);
});
