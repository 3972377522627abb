import type { ExternalValues } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import { observable, service } from "@zorvy/signals";
import type { CalculatedWorkbook } from "./CalculatedWorkbook.ts";

/** Provides values from a server for formulas, and tracks these formulas. */
export interface ExternalValueSource extends ExternalValues {
  /** Called when the workbook has been opened or changed, and all its formulas are calculated. */
  afterCalculation(): void;
  /** Sends no further requests, and ignores pending responses. */
  destroy(): void;
}

/** A cell whose formula has no value, and the reason. The cell may still show its previous value. */
export interface CellWithoutValue {
  readonly cell: CellPath;
  readonly missing: string;
}

/** The values from outside for one workbook. */
export interface WorkbookExternalValues extends ExternalValueSource {
  /** The cells whose values are currently not available. */
  readonly cellsWithoutValue: readonly CellWithoutValue[];
  /** Called when the workbook has changed: by an edit, or by the results of a calculation. */
  follow(isEdit: boolean): void;
}

/**
 * Provides values from outside the workbook for formulas. This class provides none, so cells keep their values and no
 * requests are sent. If the build is configured with a server, `ServerValueProvider` replaces it.
 */
export class ExternalValueProvider {
  /** The values for the open workbook. */
  @observable.ref accessor current: WorkbookExternalValues | undefined;

  connect(_workbook: CalculatedWorkbook): WorkbookExternalValues | undefined {
    return undefined;
  }
}

export const externalValueProvider = service(ExternalValueProvider);
