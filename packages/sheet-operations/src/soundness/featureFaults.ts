/*
 * Compares records of a sheet that must agree or be unique: notes with their threads and drawn
 * boxes, validations and links with other ranges on the same cells, a filter with its hidden name.
 * Each rule returns a message, or false if nothing is wrong. The last two look only at the
 * workbook, so they give the same answer for whichever sheet they get.
 */
import { cellText, fromSqref } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { threadsOf } from "../comments/commentIndexOf.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { validationIndexOf, validationsOf } from "../validations/validationIndexOf.ts";

const repeats = (keys: readonly unknown[]) => new Set(keys).size < keys.length;

/** Rules for comments, validations and names that must hold after every edit. */
export const featureFaults: readonly ((sheet: WorksheetNode, model: SpreadsheetModel) => string | false)[] = [
  ({ comments }) => repeats(comments.commentList.comment.map(({ ref }) => ref)) && "a cell has two notes",
  (sheet) => {
    const noted = new Set(sheet.comments.commentList.comment.map(({ ref }) => ref));
    return threadsOf(sheet).some(({ root }) => root.ref && !noted.has(root.ref)) && "a thread has no note";
  },
  ({ comments, legacyDrawing }) => {
    // A box without a row or column counts as being at index 0. Shapes other than notes are left
    // out.
    const boxes = legacyDrawing.vml.shapes.flatMap(({ clientData: data }) =>
      data?.ObjectType === "Note" ? [cellText(data.row?.v_ ?? 0, data.column?.v_ ?? 0)] : [],
    );
    const notes = comments.commentList.comment.map(({ ref }) => ref);
    // Both lists are sorted because their orders may differ. They are new arrays, so the model
    // keeps its order, and a second box on one cell still counts as a difference.
    return `${boxes.sort()}` !== `${notes.sort()}` && "notes and their boxes are on different cells";
  },
  (sheet) => {
    // A search with a stored range also finds that range itself, so only a second result means an
    // overlap.
    const isShared = validationsOf(sheet).some(({ ranges }) =>
      ranges.some((range) => validationIndexOf(sheet).search(range).length > 1),
    );
    return isShared && "a cell has two validations";
  },
  (sheet) => {
    // One link can list several ranges, and each is searched separately.
    const links = sheet.hyperlinks.hyperlink.flatMap(({ ref }) => fromSqref(ref));
    return links.some((range) => linkIndexOf(sheet).search(range).length > 1) && "a cell has two links";
  },
  ({ autoFilter }) =>
    !autoFilter.ref &&
    (autoFilter.filterColumn?.length > 0 || !!autoFilter.sortState?.ref) &&
    "a filter without cells has conditions or a sorting",
  (sheet, model) => {
    const name = model.workbook.definedNames.definedName.find(
      ({ name, localSheetId }) => name === "_xlnm._FilterDatabase" && localSheetId === model.worksheet.indexOf(sheet),
    );
    // Turns `Sheet1!$A$1:$C$9` into `A1:C9`, the form in which the filter stores its cells.
    const cells = name?.v_.replace(/.*!/, "").replaceAll("$", "");
    return !!name && !!sheet.autoFilter.ref && cells !== sheet.autoFilter.ref && "a filter's name means other cells";
  },
  (_, { workbook }) =>
    repeats(
      workbook.definedNames.definedName.map(({ name, localSheetId }) => `${localSheetId}!${name?.toLowerCase()}`),
    ) && "a name is defined twice",
  (_, { workbook }) =>
    repeats(workbook.sheets.sheet.map(({ name }) => name?.toLowerCase())) && "two sheets have one name",
];
