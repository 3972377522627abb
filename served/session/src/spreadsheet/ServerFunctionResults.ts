import { action } from "@zorvy/signals";
import {
  answerOverServer,
  type CalculatedWorkbook,
  OutsideAnswers,
  type WorkbookAnswers,
} from "@zorvy/spreadsheet-editor/shared";
import { ImportedRanges } from "./ImportedRanges.ts";
import { SessionFormulaServer } from "./SessionFormulaServer.ts";

/** Gets the results of functions that need a server from the session's server. */
export class ServerFunctionResults extends OutsideAnswers {
  /** The ranges that other workbooks import from the open workbook. */
  importedRanges: ImportedRanges | undefined;
  readonly #server = new SessionFormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookAnswers {
    this.importedRanges = new ImportedRanges();
    return (this.current = answerOverServer(workbook, this.#server, this.importedRanges));
  }
}
