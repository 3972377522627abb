export { CellStore } from "./cells/CellStore.ts";
export { columnRecordAt, inheritedStyleAt, rowStyleOf } from "./cells/inheritedStyleAt.ts";
export { hasSameRows, walkChanges } from "./cells/walkChanges.ts";
export { CellKind, type Cells, type RowProperties, type WritableCells } from "./model/Cells.ts";
export { InvalidValueError } from "./model/InvalidValueError.ts";
export type {
  AnchorNode,
  CellNode,
  ColumnNode,
  DefinedNameNode,
  FontNode,
  FormulaNode,
  NodeRecord,
  PartNode,
  RichTextNode,
  RowNode,
  SheetNode,
  StyleSheetNode,
  ThemeNode,
  WorksheetNode,
  XfNode,
} from "./model/PartNode.ts";
export { richTextAt } from "./model/richTextAt.ts";
export type { SecuredSection, SpreadsheetModel } from "./model/SpreadsheetModel.ts";
export { StringList } from "./model/StringList.ts";
export { type SharedString, textOfRichText } from "./model/sharedStrings.ts";
export { cloneFromPart } from "./nodes/cloneFromPart.ts";
export { createFromObject } from "./nodes/createFromObject.ts";
export { cloneFrom } from "./nodes/nodeFunctions.ts";
export {
  pathKey,
  pruneTransientKeys,
  stringifyTypedProperty,
  toPlainBEFormat,
  toPlainDeepCopy,
} from "./nodes/plainCopies.ts";
export { createEmptySpreadsheet } from "./package/createEmptySpreadsheet.ts";
export { readSpreadsheetPackage } from "./package/readSpreadsheetPackage.ts";
export { SpreadsheetPackage } from "./package/SpreadsheetPackage.ts";
export { packModel, packWorkbook, unpackWorkbook, type WorkbookPiece } from "./packing/packWorkbook.ts";
export { type ModelPath, memoizeByObject, toModelValueAt, valueAt, WorkbookDraft } from "./WorkbookDraft.ts";
