import { adjustAnchor, adjustRawAnchors, adjustShape } from "./adjustAnchors.ts";
import { adjustFilter, adjustSortState } from "./adjustFilters.ts";
import {
  adjustDefinedName,
  adjustDrawing,
  adjustElement,
  adjustFormula,
  adjustLink,
  adjustPivotCacheSource,
} from "./adjustFormulas.ts";
import {
  adjustInputCell,
  adjustPageBreaks,
  adjustPivotTable,
  adjustRange,
  adjustRanges,
  adjustThread,
} from "./adjustRanges.ts";
import { adjustRule, ruleFields } from "./adjustRule.ts";
import { adjustTable } from "./adjustTable.ts";
import { adjustPane, adjustSelection } from "./adjustViews.ts";
import type { EditedField } from "./EditedField.ts";
import { adjustLinkRange } from "./linkRanges.ts";
import type { CellMovementChange, ReferenceChange } from "./ReferenceChange.ts";

/**
 * The location of nodes or fields, as a pattern of `findMatchingPaths`, and a function that updates one of them after a
 * change.
 */
export type AdjustedField<Kind extends ReferenceChange> = readonly [
  pattern: string,
  follow: (edited: EditedField, change: Kind) => void,
];

// This module lists all nodes and fields that contain references or formulas, except for cell formulas and merged
// ranges.

const CACHE = "pivotCaches.pivotCache.*.definition.cacheSource";
const SPARKLINES = "extLst.ext.*.sparklineGroups.sparklineGroup.*";
const SHAPES = "legacyDrawing.vml.shapes.*";
/** Rounded boxes, lines, groups and other shapes that are raw XML elements. */
const OTHER_SHAPES = "legacyDrawing.vml.unsupported_.children_.*";
const CONTROLS = "controls.control.*";
const TABLES = "tableParts.tablePart.*";
const VIEWS = "customSheetViews.customSheetView.*";

/** References outside worksheets. The patterns begin at `workbook`. */
export const workbookFormulas: readonly AdjustedField<ReferenceChange>[] = [
  ["definedNames.definedName.*", adjustDefinedName],
  ["sheets.sheet.*.chartsheet.drawing.wsDr", adjustDrawing],
  [`${CACHE}.worksheetSource`, adjustPivotCacheSource],
  [`${CACHE}.consolidation.rangeSets.rangeSet.*`, adjustPivotCacheSource],
];

/** References on a worksheet, which can refer to cells of any sheet. */
export const sheetFormulas: readonly AdjustedField<ReferenceChange>[] = [
  ["drawing.wsDr", adjustDrawing],
  ["hyperlinks.hyperlink.*", adjustLink],
  ["dataConsolidate.dataRefs.dataRef.*", adjustPivotCacheSource],
  [`${SPARKLINES}.f.v_`, adjustFormula],
  [`${SPARKLINES}.sparklines.sparkline.*.f.v_`, adjustFormula],
  [`${SHAPES}.clientData.fmlaLink|fmlaRange.v_`, adjustFormula],
  [`${SHAPES}.clientData.FmlaGroup|FmlaPict|FmlaTxbx.*.v_`, adjustFormula],
  [OTHER_SHAPES, adjustElement],
  [`${CONTROLS}.controlPr.linkedCell|listFillRange`, adjustFormula],
  [`${CONTROLS}.formControlPr.fmlaLink|fmlaRange|fmlaGroup|fmlaTxbx`, adjustFormula],
  // Conditional formats and data validations: their formulas are relative to their ranges, which move as well.
  ...Object.values(ruleFields).map((form): AdjustedField<ReferenceChange> => [form.pattern, adjustRule(form)]),
  [TABLES, adjustTable],
];

/** Ranges of a worksheet that are adjusted when cells are inserted, deleted or cut. */
export const sheetRanges: readonly AdjustedField<CellMovementChange>[] = [
  ["autoFilter", adjustFilter],
  ["sortState", adjustSortState],
  ["pivotTables.*", adjustPivotTable],
  ["drawing.wsDr.anchors.*", adjustAnchor],
  ["drawing.wsDr.anchors.*.source_", adjustRawAnchors],
  ["drawing.wsDr.unsupported_.children_.*.__source", adjustRawAnchors],
  [SHAPES, adjustShape],
  [OTHER_SHAPES, adjustShape],
  [`${CONTROLS}.controlPr.anchor`, adjustAnchor],
  ["oleObjects.oleObject.*.objectPr.anchor", adjustAnchor],
  ["controls|oleObjects.source_", adjustRawAnchors],
  ["controls|oleObjects.control|oleObject.*.source_", adjustRawAnchors],
  [`${SPARKLINES}.sparklines.sparkline.*`, adjustRanges("sqref", "v_")],
  ["singleXmlCells.singleXmlCell.*", adjustRange("r")],
  ["protectedRanges.protectedRange.*", adjustRanges("sqref")],
  ["ignoredErrors.ignoredError.*", adjustRanges("sqref")],
];

/**
 * Ranges of a worksheet that are adjusted when cells are inserted or deleted. A cut doesn't move them, or handles them
 * like a copy.
 */
export const shiftedRanges: readonly AdjustedField<CellMovementChange>[] = [
  ["hyperlinks.hyperlink.*", adjustLinkRange],
  ["comments.commentList.comment.*", adjustRange("ref")],
  ["comments.commentList.comment.*.commentPr.anchor", adjustAnchor],
  ["threadedComments.threadedComment.*.ref", adjustThread],
  ["scenarios.scenario.*.inputCells.*", adjustInputCell],
  ["cellWatches.cellWatch.*", adjustRange("r")],
  ["smartTags.cellSmartTags.*", adjustRange("r")],
  ["rowBreaks|colBreaks", adjustPageBreaks],
  [`${VIEWS}.rowBreaks|colBreaks`, adjustPageBreaks],
  [`${VIEWS}.autoFilter`, adjustFilter],
  ["sheetViews.sheetView.*.selection.*", adjustSelection],
  ["sheetViews.sheetView.*", adjustPane],
];
