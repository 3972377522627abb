import type { ExternalAnswers } from "@zorvy/calculation";
import { service } from "@zorvy/signals";
import type { CalculatedWorkbook } from "./CalculatedWorkbook.ts";

/** Somebody who answers formulas and follows what becomes of them. */
export interface FollowingAnswers extends ExternalAnswers {
  /** The workbook has been opened or changed, and all its formulas are worked out. */
  afterCalculation(): void;
  /** Asks nobody any more, and forgets what is still to come. */
  destroy(): void;
}

/**
 * Who answers formulas from outside the workbook. Nobody does, so that cells keep what they have and nothing is ever sent, unless
 * the entry of a page with a server overrides it.
 */
export class OutsideAnswers {
  connect(_workbook: CalculatedWorkbook): FollowingAnswers | undefined {
    return undefined;
  }
}

export const outsideAnswers = service(OutsideAnswers);
