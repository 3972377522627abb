export {
  type FixturePart,
  openWorkbook,
  readWorkbook,
  saveAndReopen,
  savedPartTexts,
  saveWorkbook,
  type WorkbookFixture,
  workbookFile,
} from "./openWorkbook.ts";
