/**
 * Exports that no other package uses yet but that belong to the public API of a package. `npm run check` rejects all
 * other unused exports.
 */
export const OFFERED_NAMES: Record<string, string> = {
  // A check for names that are invalid on every system.
  "packages/utils": "hasControlChars",

  // Proxies for a changing object, stores that belong to a component, and measurements of running code.
  "packages/signals": `
    ComputedReadCache tuple createInstanceHook ArgumentCell createMeasureRun printMeasurements`,

  // Functions for finding the field of an element and for setting its type.
  "packages/xsd-types": `
    getConfigForField getFieldFromRecordByTag getEntryFromRecordByTag getKeyFromRecordByTag ensureIdentedByConfig
    ensureIdentedByTag`,

  // Reading a package without a conversion worker, sorting its relationships, and visiting all values of a part.
  "packages/core-contracts": `
    ooxmlFileToJson PackageReadingOptions readOoxmlPackage sortRelationshipsForImport visitAttributes`,

  // Background work that begins near the visible cells, and merging long lists of ranges with pauses.
  "packages/ranges": "groupPathsBySheetDeferred iterateNeighbourTiles ProcessedArea",

  // Converting nodes to plain data, and formatting the paths of their fields.
  "packages/workbook": "pathKey pruneTransientKeys stringifyTypedProperty toPlainBEFormat toPlainDeepCopy",

  // Reading formulas cell by cell, and completing a format without its named style.
  "packages/sheet-operations": "buildSheetCellsUpdate rewriteWorkbookFormulas completeCellXf",

  // Parsing a single reference.
  "packages/formulas": "parseReferenceText",

  // A font for certain characters, which is loaded on demand.
  "packages/graphics": "ExactFontLoader ExactFontDefinition ExactFontStatus FontCoverage",

  // Traversing a document or several selections, selecting nodes and records by kind, and waiting for the digests of
  // nodes.
  "packages/zizove": `
    modelHasher
    BorderStyleIdentity FontIdentity PageBorderStyle PageBorderStyleIdentity ShadingStyleIdentity UnderlineStyleIdentity
    Visitor VisitorKind createChildGuard NodeRange RangeSet MapperCursorWithEdges arrangeCursors
    compareRanges RangeRelation`,

  // Finding a paragraph that only consists of a field, finding the visible text, and detecting multi-touch gestures.
  "editor/document": "fieldOnlyParagraphRange viewportTextRange TouchPointerGroup",

  // Reporting errors in an operator's menu entries, and opening the feedback form.
  "served/services-menu": "flushCounterLines logBarError findFeedbackFormId",

  // Checking whether the pointer is over an error marker.
  "editor/spreadsheet": "isOverErrorMarker",

  // Placing a box next to a selection, and limiting its size.
  "ui/design-system": "VirtualAnchor applyMinWidth applyMaxHeight",
};
