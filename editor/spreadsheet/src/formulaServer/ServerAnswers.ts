/*
 * Connects a workbook to the formula server through `answerOverServer` and keeps the result in
 * `current`. One requester is shared by the answers and the range sender, while the sender itself
 * is created anew for each connected workbook.
 */
import { action } from "@zorvy/signals";
import { RangeSender } from "../importRanges/RangeSender.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import { OutsideAnswers, type WorkbookAnswers } from "../outside/outsideAnswers.ts";
import { answerOverServer } from "./answerOverServer.ts";
import { FormulaServer } from "./FormulaServer.ts";

/** Provides values for formulas from the server that is configured in the build. */
export class ServerAnswers extends OutsideAnswers {
  readonly #requester = new FormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookAnswers {
    return (this.current = answerOverServer(workbook, this.#requester, new RangeSender(workbook, this.#requester)));
  }
}
