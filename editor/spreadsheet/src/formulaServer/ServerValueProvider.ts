/*
 * Connects a workbook to the formula server through `connectToFormulaServer` and keeps the
 * resulting values in `current`. The requester lives as long as the provider and serves both the
 * stores and the range sender, which is created anew on each `connect`.
 */
import { action } from "@zorvy/signals";
import { RangeSender } from "../importRanges/RangeSender.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import { ExternalValueProvider, type WorkbookExternalValues } from "../outside/externalValueProvider.ts";
import { connectToFormulaServer } from "./connectToFormulaServer.ts";
import { FormulaServer } from "./FormulaServer.ts";

/** Provides values for formulas from the server that is configured in the build. */
export class ServerValueProvider extends ExternalValueProvider {
  readonly #requester = new FormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookExternalValues {
    return (this.current = connectToFormulaServer(
      workbook,
      this.#requester,
      new RangeSender(workbook, this.#requester),
    ));
  }
}
