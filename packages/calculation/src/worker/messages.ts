import type { CalculatedCell } from "@zorvy/sheet-operations";
import type { WorkbookPiece } from "@zorvy/workbook";
import type { CalculationProgress, FormulaRequest } from "../engine/Calculation.ts";
import type { PlainValue } from "../values/Value.ts";

/** The requests of a renderer to its calculation worker. Each except "cancel" has a response. */
export interface WorkerFunctions {
  /** Loads a workbook and continues the renderer's calculation. */
  open(workbook: readonly WorkbookPiece[], localeTag: string, progress: CalculationProgress): void;
  /**
   * Applies a `KeptCommand`, as JSON, that has changed the renderer's workbook. `isResult` means that it has written
   * the worker's own results.
   */
  update(command: string, isResult: boolean): void;
  /** Returns whether everything is calculated. `false` if the call was cancelled. */
  calculate(): boolean;
  /**
   * Returns the results of formulas that aren't in a cell, with `null` for errors, or `false` if the call was
   * cancelled.
   */
  evaluate(requests: readonly FormulaRequest[]): readonly PlainValue[] | false;
  /**
   * Returns approximately `most` results that the renderer doesn't have yet, and whether all formulas could be
   * calculated.
   */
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
