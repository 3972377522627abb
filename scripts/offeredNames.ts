/**
 * Names that a package shows although no other uses them yet, because they belong to what it is there for: whoever
 * builds on it may count on them. Everything else that nobody uses is refused by `npm run check`.
 */
export const OFFERED_NAMES: Record<string, string> = {
  // What a name of a file may not hold everywhere.
  "packages/utils": "hasControlChars",

  // One object that stands for whichever is current; stores that belong to a component; and what measures a piece of a
  // running program.
  "packages/signals": `
    ComputedReadCache tuple createInstanceHook ArgumentCell createMeasureRun printMeasurements`,

  // To find the field of an element, and to say which kind it is.
  "packages/xsd-types": `
    getConfigForField getFieldFromRecordByTag getEntryFromRecordByTag getKeyFromRecordByTag ensureIdentedByConfig
    ensureIdentedByTag`,

  // To read a package where there is no conversion worker, its relationships in the order in which they are needed, and
  // all values of a part.
  "packages/core-contracts": `
    ooxmlFileToJson PackageReadingOptions readOoxmlPackage sortRelationshipsForImport visitAttributes`,

  // Work that begins where the user looks, and long lists of ranges without a pause for the page.
  "packages/ranges": "groupPathsBySheetDeferred iterateNeighbourTiles ProcessedArea",

  // To hand nodes on as plain data, and to name their fields in paths.
  "packages/workbook": "pathKey pruneTransientKeys stringifyTypedProperty toPlainBEFormat toPlainDeepCopy",

  // For who reads formulas cell by cell, and for who needs a format without its named style.
  "packages/sheet-operations": "buildSheetCellsUpdate rewriteWorkbookFormulas completeCellXf",

  // The parts of a reference by itself.
  "packages/formulas": "parseReferenceText",

  // A font for just some characters, loaded when the first of them is needed.
  "packages/graphics": "ExactFontLoader ExactFontDefinition ExactFontStatus FontCoverage",

  // To walk through a document, or through several selections of it, to choose nodes and records by their kind, and to
  // wait until nodes can tell their digests.
  "packages/zizove": `
    modelHasher
    BorderStyleIdentity FontIdentity PageBorderStyle PageBorderStyleIdentity ShadingStyleIdentity UnderlineStyleIdentity
    Visitor VisitorKind createChildGuard NodeRange RangeSet MapperCursorWithEdges arrangeCursors
    compareRanges RangeRelation`,

  // To find a paragraph that is no more than a field, and the text that the window shows, and to tell gestures of
  // several fingers.
  "editor/document": "fieldOnlyParagraphRange viewportTextRange TouchPointerGroup",

  // To report faults of what an operator adds to the menu, and to open the form in which users say what they think.
  "served/services-menu": "flushCounterLines logBarError feedbackForm",

  // To show something only where the marker of an error is.
  "editor/spreadsheet": "isOverErrorMarker",

  // To place something beside a selection, and to fit its size to its anchor and its room.
  "ui/design-system": "VirtualAnchor applyMinWidth applyMaxHeight",
};
