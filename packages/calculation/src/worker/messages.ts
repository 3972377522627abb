import type { CalculatedCell } from "@zorvy/sheet-operations";
import type { WorkbookPiece } from "@zorvy/workbook";
import type { CalculationProgress, FormulaRequest } from "../engine/Calculation.ts";
import type { PlainValue } from "../values/Value.ts";

/** What a page asks of the worker that calculates for it. Each call but "cancel" has an answer. */
export interface WorkerFunctions {
  /** Begins with a workbook, where the page has stopped. */
  open(workbook: readonly WorkbookPiece[], localeTag: string, progress: CalculationProgress): void;
  /**
   * Applies a `KeptCommand`, as JSON, that has changed the page's workbook. It may have brought the worker's own
   * results.
   */
  update(command: string, isResult: boolean): void;
  /** Returns whether all is done. It isn't if the call was cancelled. */
  calculate(): boolean;
  /** What formulas give that no cell has, with nothing for an error. It is `false` if the call was cancelled. */
  evaluate(requests: readonly FormulaRequest[]): readonly PlainValue[] | false;
  /** About so many results that the page doesn't have yet, and whether there was nothing that the worker lacks. */
  takeResults(most: number): { readonly cells: readonly CalculatedCell[]; readonly hasCalculatedAll: boolean };
}

export type WorkerFunctionName = keyof WorkerFunctions;

export type WorkerRequest =
  | { readonly eventId: number; readonly funcName: WorkerFunctionName; readonly args: readonly unknown[] }
  | { readonly cancelledId: number };

export type WorkerEvent =
  | { readonly eventType: "initialized"; readonly eventId: -1 }
  | { readonly eventType: "worker-func-result"; readonly eventId: number; readonly eventData: unknown }
  | { readonly eventType: "worker-func-error"; readonly eventId: number; readonly eventData: string };
