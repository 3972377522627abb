export { CellStore } from "./cells/CellStore.ts";
export { hasSameRows, walkChanges } from "./cells/walkChanges.ts";
export { CellKind, type Cells, type RowProperties, type WalkOptions, type WritableCells } from "./model/Cells.ts";
export type {
  AnchorNode,
  CellNode,
  ColumnNode,
  DefinedNameNode,
  FontNode,
  FormulaNode,
  NodeRecord,
  NodeTypeName,
  PartNode,
  RichTextNode,
  RowNode,
  SheetNode,
  StyleSheetNode,
  TextNode,
  ThemeNode,
  WorkbookNode,
  WorksheetNode,
  XfNode,
} from "./model/PartNode.ts";
export type { CellPicture, SecuredSection, SpreadsheetModel } from "./model/SpreadsheetModel.ts";
export { StringList } from "./model/StringList.ts";
export { type SharedString, textOfRichText } from "./model/sharedStrings.ts";
export { createFromObject } from "./nodes/createFromObject.ts";
export { cloneFrom, isEmpty } from "./nodes/nodeFunctions.ts";
export { emptySpreadsheet } from "./package/emptySpreadsheet.ts";
export type { WrittenParts } from "./package/PackageWriter.ts";
export { type OpenedWorkbook, readSpreadsheetPackage } from "./package/readSpreadsheetPackage.ts";
export { SpreadsheetPackage } from "./package/SpreadsheetPackage.ts";
export type { SpreadsheetSource } from "./package/SpreadsheetSource.ts";
export { packModel, packWorkbook, unpackWorkbook, type WorkbookPiece } from "./packing/packWorkbook.ts";
export { derived, type ModelPath, toValueAt, valueAt, WorkbookDraft } from "./WorkbookDraft.ts";
