import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { openAnswered } from "../outside/testing/openAnswered.ts";
import { type Routes, type StandIn, startStandIn } from "../outside/testing/startStandIn.ts";
import { isImportRangeReferenceText } from "./isImportRangeReferenceText.ts";

let server: StandIn;

afterEach(() => {
  server.stop();
  service.destroy();
});

async function open(routes: Routes, rows?: string) {
  server = await startStandIn(routes);
  return openAnswered(server, rows);
}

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

it("grants, fills, updates, loses and regains a range", async () => {
  let updates: unknown[] = [];
  const { importRanges: store, ...book } = await open({
    rangeStatus: () => ({ status: "awaiting-access", url: "https://files/1" }),
    getToken: () => ({ isOk: true }),
    downloadRanges: () => prices,
    getUpdates: () => updates,
  });
  await book.set({ A1: formula, D1: "=B1+1" });
  await vi.waitFor(() => expect(book.cell("A1")!.errorType).toBe("no-file-access"));
  expect(book.cell("A1")!.f!.v_).toBe('IMPORTRANGE("https://files/1", "Лист1!A1:B2")');

  await store.grantAccessAndRecalculate([0, 0, 0]);
  expect(book.values("A1", "B1", "A2", "B2", "D1")).toEqual(["Хлеб", "45000", "", "1", "45001"]);
  expect(book.cell("B1")!.s).toBeGreaterThan(0);

  const update = { url: "https://files/1", range: "Лист1!A1:B2", cells: [] as unknown[] };
  updates = [{ ...update, cells: [{ row: 0, col: 1, cell: { value: "7" } }] }];
  await store.fetchAndApplyUpdates();
  expect(book.values("A1", "B1", "D1")).toEqual(["Хлеб", "7", "8"]);
  updates = [{ ...update, isRangeMissing: true }];
  await store.fetchAndApplyUpdates();
  expect([book.cell("A1")!.errorType, ...book.values("A1", "B1")]).toEqual(["range-missing", "#REF!", undefined]);
  updates = [{ ...update, isRangeRecovered: true }];
  await store.fetchAndApplyUpdates();
  expect(book.values("A1", "B1")).toEqual(["Хлеб", "7"]);

  await book.set({ A1: "" });
  await vi.waitFor(() => expect(server.asked.at(-1)).toBe("removeFile"));
  expect(store.linkedFiles.size).toBe(0);
});

it("checks a file once for all cells that import from it, and keeps what they have if it can't be read", async () => {
  const row = `<row><c t="str"><f>IMPORTRANGE("gone","A1")</f><v>old</v></c></row>`;
  const { importRanges: store, ...book } = await open(
    { rangeStatus: () => ({ status: "failed", error: "link-has-expired" }) },
    row,
  );
  await book.set({ B1: '=IMPORTRANGE("gone","A1")', C1: '=IMPORTRANGE("gone","A1:B2:C3")' });
  await vi.waitFor(() => expect(book.cell("B1")!.errorType).toBe("link-has-expired"));
  expect(book.values("A1", "B1", "C1")).toEqual(["old", "#N/A", "#VALUE!"]);
  expect(server.asked).toEqual(["rangeStatus"]);
  expect(await store.forceUpdate()).toEqual(new Set());
});

it("tells ranges of other spreadsheets from other texts", () => {
  for (const text of ["A1", "A1:B2", "A:C", "Total", "Лист1!A1:B2", "'My Sheet'!C3", "x"]) {
    expect(isImportRangeReferenceText(text), text).toBe(true);
  }
  for (const text of ["", "1", "A1:B2:C3", "ZZZ9", "S!A1:", "S!Total"])
    expect(isImportRangeReferenceText(text), text).toBe(false);
});
