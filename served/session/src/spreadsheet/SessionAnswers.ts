import { action } from "@zorvy/signals";
import {
  answerOverServer,
  type CalculatedWorkbook,
  OutsideAnswers,
  type WorkbookAnswers,
} from "@zorvy/spreadsheet-editor/shared";
import { ImportedRanges } from "./ImportedRanges.ts";
import { SessionFormulaServer } from "./SessionFormulaServer.ts";

/** Answers formulas over the session's server. */
export class SessionAnswers extends OutsideAnswers {
  /** What others import from the workbook that is open. */
  importedRanges: ImportedRanges | undefined;
  readonly #server = new SessionFormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookAnswers {
    this.importedRanges = new ImportedRanges();
    return (this.current = answerOverServer(workbook, this.#server, this.importedRanges));
  }
}
