/*
 * Checks that a draft copies what it changes and leaves the rest shared, and that plain data takes
 * the form its path requires. The tests use one small model with two sheets and never change it,
 * since a draft copies each object on the path before handing it out.
 */
import { expect, test } from "vitest";
import type { SpreadsheetModel } from "./model/SpreadsheetModel.ts";
import { createFromObject } from "./nodes/createFromObject.ts";
import { memoizeByObject, toModelValueAt, WorkbookDraft } from "./WorkbookDraft.ts";

const sheet = () => createFromObject("s:CT_Worksheet", { mergeCells: { mergeCell: [{ ref: "A1:B1" }] } });
const model = { worksheet: [sheet(), sheet()], sst: createFromObject("s:CT_Sst") } as unknown as SpreadsheetModel;
const MERGES = ["worksheet", 0, "mergeCells", "mergeCell"];

test("a draft changes neither the original workbook nor a finished one, and shares unchanged parts with both", () => {
  const draft = new WorkbookDraft(model);
  draft.writable([...MERGES, 0])!.ref = "C1:D1";
  // Finishing gives the draft a new owner, so the next `writable` copies the path again and `pop`
  // can't reach `first`.
  const first = draft.finish();
  draft.writable(MERGES)!.pop();
  const refs = [model, first, draft.finish()].map(({ worksheet }) => worksheet[0]!.mergeCells.mergeCell[0]?.ref);
  expect(refs).toEqual(["A1:B1", "C1:D1", undefined]);
  expect(first.worksheet[1]).toBe(model.worksheet[1]);
  // Only own properties are followed, so inherited names lead nowhere and a path can't reach a
  // prototype.
  expect(draft.writable(["worksheet", "__proto__"])).toBeUndefined();
  expect(draft.writable(["worksheet", 0, "constructor", "prototype"])).toBeUndefined();
});

test("values derived from a list are updated when a draft changes its items", () => {
  const refsOf = memoizeByObject((list: readonly { ref?: string }[]) => list.map(({ ref }) => ref));
  const draft = new WorkbookDraft(model);
  for (const ref of ["C1:D1", "E1:F1"]) {
    draft.writable([...MERGES, 0])!.ref = ref;
    // Reading through the cache takes the list away from the draft, so the second round copies it.
    // Otherwise it would change in place and the cached "C1:D1" would return.
    expect(refsOf(draft.model.worksheet[0]!.mergeCells.mergeCell)).toEqual([ref]);
  }
});

test("plain data is converted to the type of its path, without the default values of new nodes", () => {
  // No such item exists yet. The empty list is still filled in, because a node needs its lists
  // even when default values are left out.
  expect(toModelValueAt(model, ["worksheet", 0, "conditionalFormatting", 0], {})).toEqual({ ruleList: [] });
  expect(toModelValueAt(model, ["worksheet", 0, "sheetViews"], { sheetView: [{ pane: {} }] })).toEqual({
    sheetView: [{ pane: {}, selection: [], pivotSelection: [] }],
  });
  // A shared string with nothing but text is reduced to a plain string.
  expect(toModelValueAt(model, ["sst", "si", 0], { t: { v_: "a" } })).toBe("a");
  expect(toModelValueAt(model, [...MERGES, 0, "ref"], "A1:C1")).toBe("A1:C1");
  expect(toModelValueAt(model, ["worksheet", 0, "__proto__"], {})).toBeUndefined();
});
