import { action } from "@zorvy/signals";
import {
  type CalculatedWorkbook,
  connectToFormulaServer,
  ExternalValueProvider,
  type WorkbookExternalValues,
} from "@zorvy/spreadsheet-editor/shared";
import { ImportedRanges } from "./ImportedRanges.ts";
import { SessionFormulaServer } from "./SessionFormulaServer.ts";

/** Gets the results of functions that need a server from the session's server. */
export class ServerFunctionResults extends ExternalValueProvider {
  /** The ranges that other workbooks import from the open workbook. */
  importedRanges: ImportedRanges | undefined;
  readonly #server = new SessionFormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookExternalValues {
    this.importedRanges = new ImportedRanges();
    return (this.current = connectToFormulaServer(workbook, this.#server, this.importedRanges));
  }
}
