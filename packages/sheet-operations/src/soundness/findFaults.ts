/*
 * Applies one list of rules to each sheet and collects their messages in a set. The rules for
 * merged ranges and for indexes into shared lists are defined here, the others are spread in from
 * two modules. Rules also get the whole model, so a fault of the workbook turns up once per sheet,
 * and the set keeps it once.
 */
import { WHOLE_SHEET } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { featureFaults } from "./featureFaults.ts";
import { structureFaults } from "./structureFaults.ts";

/**
 * Each rule returns what is wrong with a sheet. The messages contain no positions, so that faults that were already in
 * the file can be ignored.
 */
const rules: readonly ((sheet: WorksheetNode, model: SpreadsheetModel) => string | false | undefined)[] = [
  (sheet) => {
    const merges = mergeIndexOf(sheet);
    // Each range finds itself, so a second result is another merged range on the same cells.
    const overlaps = merges.search(WHOLE_SHEET).some(({ range }) => merges.search(range).length > 1);
    return overlaps && "merged ranges overlap";
  },
  ...structureFaults,
  ...featureFaults,
  ({ sheetData, cols, comments, conditionalFormatting }, { sst, styleSheet, workbook }) => {
    const { cellXfs, fonts, fills, borders, dxfs } = styleSheet;
    const sheets = workbook.sheets.sheet;
    // Maps the word for the message to a list and the indexes that point into it. For cells, the
    // highest index is enough, because lower ones fit if it does.
    const lists: Record<string, [readonly unknown[], (number | undefined)[]]> = {
      string: [[...sst.si], [sheetData.highestString]],
      format: [cellXfs.xf, [sheetData.highestStyle, ...cols.col.map(({ style }) => style)]],
      font: [fonts.font, cellXfs.xf.map(({ fontId }) => fontId)],
      fill: [fills.fill, cellXfs.xf.map(({ fillId }) => fillId)],
      border: [borders.border, cellXfs.xf.map(({ borderId }) => borderId)],
      "rule's format": [dxfs.dxf, conditionalFormatting.flatMap(({ ruleList }) => ruleList.map(({ dxfId }) => dxfId))],
      author: [comments.authors.author, comments.commentList.comment.map(({ authorId }) => authorId)],
      "name's sheet": [sheets, workbook.definedNames.definedName.map(({ localSheetId }) => localSheetId)],
      "active sheet": [sheets, [workbook.bookViews?.workbookView[0]?.activeTab]],
    };
    // A list of 3 items allows 0 to 2. A missing index passes, because comparing `undefined` with
    // a number gives false.
    const past = Object.entries(lists).filter(([, [list, indexes]]) => indexes.some((index) => index! >= list.length));
    // Names only the first list at fault, in the order above.
    return past.length > 0 && `the index of a ${past[0]![0]} is past its list`;
  },
];

/** Returns what is wrong with a workbook. No edit may add a fault. */
export function findFaults(model: SpreadsheetModel): Set<string> {
  // The list of worksheets can have gaps, which are skipped.
  const faults = model.worksheet.flatMap((sheet) => (sheet ? rules.map((rule) => rule(sheet, model)) : []));
  return new Set(faults.filter((fault) => typeof fault === "string"));
}
