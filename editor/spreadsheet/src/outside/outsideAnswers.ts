import type { ExternalValues } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import { observable, service } from "@zorvy/signals";
import type { CalculatedWorkbook } from "./CalculatedWorkbook.ts";

/** Gives formulas answers from a server, and follows what becomes of these formulas. */
export interface FollowingAnswers extends ExternalValues {
  /** The workbook has been opened or changed, and all its formulas are worked out. */
  afterCalculation(): void;
  /** Asks nobody any more, and forgets what is still to come. */
  destroy(): void;
}

/** A cell whose formula has no answer, and why. It may show the one that it had before. */
export interface UnansweredCell {
  readonly cell: CellPath;
  readonly missing: string;
}

/** The answers for one workbook. */
export interface WorkbookAnswers extends FollowingAnswers {
  /** Those that can't be had now. */
  readonly unanswered: readonly UnansweredCell[];
  /** The workbook has changed: by an edit, or by the results of one. */
  follow(isEdit: boolean): void;
}

/**
 * Who answers formulas from outside the workbook. Nobody does, so that cells keep what they have and nothing is ever
 * sent, unless the build names a server: then `ServerAnswers` takes this place.
 */
export class OutsideAnswers {
  /** Those for the workbook that is open. */
  @observable.ref accessor current: WorkbookAnswers | undefined;

  connect(_workbook: CalculatedWorkbook): WorkbookAnswers | undefined {
    return undefined;
  }
}

export const outsideAnswers = service(OutsideAnswers);
