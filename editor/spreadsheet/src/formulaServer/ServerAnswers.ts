import { action } from "@zorvy/signals";
import { RangeSender } from "../importRanges/RangeSender.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import { OutsideAnswers, type WorkbookAnswers } from "../outside/outsideAnswers.ts";
import { answerOverServer } from "./answerOverServer.ts";
import { FormulaServer } from "./FormulaServer.ts";

/** Answers formulas over the server that the build names. */
export class ServerAnswers extends OutsideAnswers {
  readonly #requester = new FormulaServer();

  @action override connect(workbook: CalculatedWorkbook): WorkbookAnswers {
    return (this.current = answerOverServer(workbook, this.#requester, new RangeSender(workbook, this.#requester)));
  }
}
