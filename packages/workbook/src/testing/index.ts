export {
  type FixturePart,
  openWorkbook,
  readWorkbook,
  saveAndReopen,
  savedParts,
  saveWorkbook,
  type WorkbookFixture,
  workbookFile,
} from "./openWorkbook.ts";
