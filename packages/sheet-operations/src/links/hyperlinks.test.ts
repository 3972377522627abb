/*
 * Runs one operation at a time on a sheet that already has two links, then compares the links and
 * the underlines of A1:D1 after saving and reopening. Each case gives a name, the operation, the
 * expected links and the expected underlines. The links on B1 and C1:D1 are set before the
 * operation, so cases depend on them but not on each other.
 */
import { ShiftAxis } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { clearContents, clearFormats } from "../clearing/clearCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { insertCells } from "../shifts/shiftCells.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { at, edit, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { removeHyperlinksInPath, setHyperlink } from "./hyperlinks.ts";

/**
 * The "&" has to be escaped in XML, so a comparison after reopening also covers that.
 */
const SITE = "https://example.com/?a=1&b=2";

const linksOf = ({ worksheet }: SpreadsheetModel) =>
  worksheet[0]!.hyperlinks.hyperlink.map(({ ref, target, location }) => `${ref} ${target ?? location}`);

// The last text has one mark for each cell from A1 to D1. When C1 moves down, its format goes with
// it to C2, which leaves ". u . u".
test.each<[string, (context: InstructionContext) => unknown, string[], string]>([
  ["links are saved", () => {}, [`B1 ${SITE}`, "C1:D1 Data!A9"], ". u u u"],
  [
    "a link on a part of another one replaces it there",
    (c) => setHyperlink(c, at("D1"), { location: "Total" }),
    [`B1 ${SITE}`, "C1 Data!A9", "D1 Total"],
    ". u u u",
  ],
  [
    "removing a part of a link keeps the rest",
    (c) => removeHyperlinksInPath(c, at("D:D")),
    [`B1 ${SITE}`, "C1 Data!A9"],
    ". u u .",
  ],
  ["clearing contents removes links", (c) => clearContents(c, [at("B1")]), ["C1:D1 Data!A9"], ". . u u"],
  [
    "clearing formats keeps links and their format",
    (c) => clearFormats(c, [at("A1:C1")]),
    [`B1 ${SITE}`, "C1:D1 Data!A9"],
    ". u u u",
  ],
  [
    "a link is split if only some of its cells move",
    (c) => insertCells(c, at("C1"), ShiftAxis.Y),
    [`B1 ${SITE}`, "C2 Data!A9", "D1 Data!A9"],
    ". u . u",
  ],
  [
    "merging cells keeps the link of the kept value",
    (c) => mergeSelections(c, 0, [[0, 0, 0, 3]]),
    [`A1 ${SITE}`],
    "u u u u",
  ],
])("%s", async (_, operate, links, underlines) => {
  const edited = edit(
    await openSheet(),
    (context) => setHyperlink(context, at("B1"), { target: SITE }, "site"),
    (context) => setHyperlink(context, at("C1:D1"), { location: "Data!A9" }),
    operate,
  );
  const model = await saveAndReopen(edited);
  expect(linksOf(model)).toEqual(links);
  // Reduces any kind of underline to "u", as only its presence matters here.
  expect(mapCells("A1:D1", (cell) => cellFormatAt(model, cell).font.u && "u")).toEqual([underlines]);
});
