import type { Change, ChangeOfCells } from "./Change.ts";
import type { EditedField } from "./EditedField.ts";
import { followAnchor, followRawAnchors, followShape } from "./followAnchors.ts";
import { followFilter, followSortState } from "./followFilters.ts";
import { followDrawing, followElement, followFormula, followLink, followName, followSource } from "./followFormulas.ts";
import {
  followBreaks,
  followInputCell,
  followPivotTable,
  followRange,
  followRanges,
  followThread,
} from "./followRanges.ts";
import { followRule, ruleForms } from "./followRule.ts";
import { followTable } from "./followTable.ts";
import { followPane, followSelection } from "./followViews.ts";
import { followLinkRange } from "./linkRanges.ts";

/**
 * The location of nodes or fields, as a pattern of `pathsIn`, and a function that updates one of them after a change.
 */
export type Place<Kind extends Change> = readonly [
  pattern: string,
  follow: (edited: EditedField, change: Kind) => void,
];

// This module lists every place that contains a reference or a formula, except for cell formulas and merged ranges.

const CACHE = "pivotCaches.pivotCache.*.definition.cacheSource";
const SPARKLINES = "extLst.ext.*.sparklineGroups.sparklineGroup.*";
const SHAPES = "legacyDrawing.vml.shapes.*";
/** Rounded boxes, lines, groups and other shapes that are raw XML elements. */
const OTHER_SHAPES = "legacyDrawing.vml.unsupported_.children_.*";
const CONTROLS = "controls.control.*";
const TABLES = "tableParts.tablePart.*";
const VIEWS = "customSheetViews.customSheetView.*";

/** References outside worksheets. The patterns begin at `workbook`. */
export const workbookFormulas: readonly Place<Change>[] = [
  ["definedNames.definedName.*", followName],
  ["sheets.sheet.*.chartsheet.drawing.wsDr", followDrawing],
  [`${CACHE}.worksheetSource`, followSource],
  [`${CACHE}.consolidation.rangeSets.rangeSet.*`, followSource],
];

/** References on a worksheet, which can refer to cells of any sheet. */
export const sheetFormulas: readonly Place<Change>[] = [
  ["drawing.wsDr", followDrawing],
  ["hyperlinks.hyperlink.*", followLink],
  ["dataConsolidate.dataRefs.dataRef.*", followSource],
  [`${SPARKLINES}.f.v_`, followFormula],
  [`${SPARKLINES}.sparklines.sparkline.*.f.v_`, followFormula],
  [`${SHAPES}.clientData.fmlaLink|fmlaRange.v_`, followFormula],
  [`${SHAPES}.clientData.FmlaGroup|FmlaPict|FmlaTxbx.*.v_`, followFormula],
  [OTHER_SHAPES, followElement],
  [`${CONTROLS}.controlPr.linkedCell|listFillRange`, followFormula],
  [`${CONTROLS}.formControlPr.fmlaLink|fmlaRange|fmlaGroup|fmlaTxbx`, followFormula],
  // These also have ranges, and their formulas are relative to them.
  ...Object.values(ruleForms).map((form): Place<Change> => [form.pattern, followRule(form)]),
  [TABLES, followTable],
];

/** Ranges of a worksheet that are adjusted when cells are inserted, deleted or cut. */
export const sheetRanges: readonly Place<ChangeOfCells>[] = [
  ["autoFilter", followFilter],
  ["sortState", followSortState],
  ["pivotTables.*", followPivotTable],
  ["drawing.wsDr.anchors.*", followAnchor],
  ["drawing.wsDr.anchors.*.source_", followRawAnchors],
  ["drawing.wsDr.unsupported_.children_.*.__source", followRawAnchors],
  [SHAPES, followShape],
  [OTHER_SHAPES, followShape],
  [`${CONTROLS}.controlPr.anchor`, followAnchor],
  ["oleObjects.oleObject.*.objectPr.anchor", followAnchor],
  ["controls|oleObjects.source_", followRawAnchors],
  ["controls|oleObjects.control|oleObject.*.source_", followRawAnchors],
  [`${SPARKLINES}.sparklines.sparkline.*`, followRanges("sqref", "v_")],
  ["singleXmlCells.singleXmlCell.*", followRange("r")],
  ["protectedRanges.protectedRange.*", followRanges("sqref")],
  ["ignoredErrors.ignoredError.*", followRanges("sqref")],
];

/**
 * Ranges of a worksheet that are adjusted when cells are inserted or deleted. A cut doesn't move them, or handles them
 * like a copy.
 */
export const shiftedRanges: readonly Place<ChangeOfCells>[] = [
  ["hyperlinks.hyperlink.*", followLinkRange],
  ["comments.commentList.comment.*", followRange("ref")],
  ["comments.commentList.comment.*.commentPr.anchor", followAnchor],
  ["threadedComments.threadedComment.*.ref", followThread],
  ["scenarios.scenario.*.inputCells.*", followInputCell],
  ["cellWatches.cellWatch.*", followRange("r")],
  ["smartTags.cellSmartTags.*", followRange("r")],
  ["rowBreaks|colBreaks", followBreaks],
  [`${VIEWS}.rowBreaks|colBreaks`, followBreaks],
  [`${VIEWS}.autoFilter`, followFilter],
  ["sheetViews.sheetView.*.selection.*", followSelection],
  ["sheetViews.sheetView.*", followPane],
];
