/*
 * Checks what is derived from applied instructions: the changed range of each sheet by its present
 * index, and the flags that name the kind of change.
 */
import { ShiftAxis } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { changedRangesOfUpdates, DocumentUpdatesCollector } from "./DocumentUpdatesCollector.ts";
import type { EditInstruction } from "./instruction/EditInstruction.ts";
import { pathOf } from "./testing/workbookOf.ts";

const write = (range: string, sheet: number, sideEffect = false): EditInstruction => ({
  t: "uc",
  path: pathOf(range, sheet),
  rows: [],
  sideEffect,
});
const updatesOf = (...bundle: EditInstruction[]) => [{ cmd: { bundle } }];

test("changed cells are bounded sheet by sheet, and follow their sheets", () => {
  // Sheet 0 moves to 2, so 1 becomes 0 and 2 becomes 1. Deleting sheet 0 then drops D4, and leaves
  // the first sheet at 1 and the third at 0.
  const writes = [write("A1", 0), write("C3", 0), write("B:B", 2), write("D4", 1), write("E5", 0, true)];
  const { ranges, sideEffectRanges, movedSheets } = changedRangesOfUpdates(
    updatesOf(
      ...writes,
      { t: "uwid", path: [0], newId: 2 },
      { t: "dw", path: [0] },
      { t: "de", path: ["persons", "person", 0] },
    ),
  );
  expect(ranges).toEqual(
    new Map([
      [1, pathOf("A1:C3", 1)],
      [0, pathOf("B:B", 0)],
    ]),
  );
  expect(sideEffectRanges).toEqual(new Map([[1, pathOf("E5", 1)]]));
  // The third sheet has a new index too, but only sheets that were themselves moved are listed.
  expect(movedSheets).toEqual(new Map([[0, 1]]));
  // Column properties aren't tracked by range, so this one step makes the result null despite the
  // known writes.
  expect(
    changedRangesOfUpdates(updatesOf(...writes, { t: "ucolp", path: pathOf("A:A"), props: [] })).ranges,
  ).toBeNull();
});

test("the first info is of a new document, and later ones tell what kind of thing has changed", () => {
  const collector = new DocumentUpdatesCollector();
  const flagsAfter = (...bundle: EditInstruction[]) => {
    collector.clearUpdates();
    collector.addUpdates(updatesOf(...bundle));
    // Keeps just the names whose value is true, in the order in which the info is built.
    return Object.entries(collector.getUpdateInfo()).flatMap(([name, value]) => (value === true ? name : []));
  };
  expect(flagsAfter(write("A1", 0, true))).toEqual(["cellsUpdated", "isNewDocument"]);
  // The second call returns the cached info, so it still describes a new document.
  expect(collector.getUpdateInfo()).toMatchObject({ isNewDocument: true, ranges: null });
  // Inserting a shared string doesn't count as the user's own edit, so the bundle remains a side
  // effect.
  expect(flagsAfter({ t: "ie", path: ["sst", "si", 0], content: "" }, write("A1", 0, true))).toEqual([
    "cellsUpdated",
    "sideEffect",
  ]);
  expect(flagsAfter({ t: "ue", path: ["worksheet", 0], prop: "autoFilter" })).toEqual(["autoFilterUpdated"]);
  // A shift along Y sets no column flags, but any shift may affect merged cells.
  expect(flagsAfter({ t: "dc", path: pathOf("1:1"), md: ShiftAxis.Y })).toEqual([
    "cellsUpdated",
    "rowsCellsUpdated",
    "rowsPropertiesUpdated",
    "mergedCellsUpdated",
  ]);
});
