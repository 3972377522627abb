import { FormulaError } from "@zorvy/calculation";
import { runInSlices } from "@zorvy/editor-shared";
import type { CellPath } from "@zorvy/ranges";
import { Initable, logger, service } from "@zorvy/signals";
import { type Task, toError, withResolvers } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";

/** What a rule can use of a formula's result. An error is none. */
export type RuleValue = number | string | boolean | null;

interface QueuedRequest {
  readonly formula: string;
  readonly cell: CellPath;
  readonly key: string;
  readonly resolve: (value: RuleValue) => void;
}

/** Requests that come together are answered together. After a quiet while the first one hardly waits. */
const BATCH_DELAY = 50;
const FIRST_DELAY = 5;
const QUIET = 200;

/**
 * Works out the formulas of conditional formats, without their "=" and as they read from the cell that is formatted. It
 * remembers the answers until the workbook changes.
 */
export class CfFormulaEvaluator extends Initable {
  readonly #cache = new Map<string, RuleValue>();
  readonly #pendingEvaluations = new Map<string, Promise<RuleValue>>();
  #batchQueue: QueuedRequest[] = [];
  #batchTimeout: ReturnType<typeof setTimeout> | undefined;
  #lastBatchFlushTime = 0;
  readonly #loggedErrorKeys = new Set<string>();

  override init(): void {
    super.init();
    commandManager.onDocumentUpdated(() => this.#cache.clear());
    this.onDestroy(() => this.cancelPendingEvaluations());
  }

  evaluateSync(formula: string, cell: CellPath): RuleValue {
    const key = `${cell.join()} ${formula}`;
    let value = this.#cache.get(key);
    if (value === undefined) this.#cache.set(key, (value = this.getEvaluationResultSync(formula, cell)));
    return value;
  }

  /** The same without remembering. */
  getEvaluationResultSync(formula: string, cell: CellPath): RuleValue {
    try {
      const value = calculationStore.evaluate(formula, cell) ?? null;
      return value instanceof FormulaError ? null : value;
    } catch (thrown) {
      this.#logOnce(toError(thrown), formula, cell);
      return null;
    }
  }

  /** For many cells at once: the page goes on while they are worked out. */
  addToBatchEvaluation(formula: string, cell: CellPath): Promise<RuleValue> {
    const key = `${cell.join()} ${formula}`;
    const known = this.#cache.get(key);
    if (known !== undefined) return Promise.resolve(known);
    const pending = this.#pendingEvaluations.get(key);
    if (pending) return pending;
    const { promise, resolve } = withResolvers<RuleValue>();
    this.#pendingEvaluations.set(key, promise);
    this.#batchQueue.push({ formula, cell, key, resolve });
    const delay = performance.now() - this.#lastBatchFlushTime > QUIET ? FIRST_DELAY : BATCH_DELAY;
    this.#batchTimeout ??= setTimeout(() => void runInSlices(this.#flush()), delay);
    return promise;
  }

  /** Answers null to all who wait. */
  cancelPendingEvaluations(): void {
    clearTimeout(this.#batchTimeout);
    this.#batchTimeout = undefined;
    this.#lastBatchFlushTime = 0;
    this.#pendingEvaluations.clear();
    for (const { resolve } of this.#batchQueue.splice(0)) resolve(null);
  }

  *#flush(): Task<void> {
    this.#batchTimeout = undefined;
    this.#lastBatchFlushTime = performance.now();
    // What is cancelled in a pause is no longer in the queue.
    const queue = this.#batchQueue;
    this.#batchQueue = [];
    for (const { formula, cell, key, resolve } of queue) {
      if (this.#pendingEvaluations.delete(key)) resolve(this.evaluateSync(formula, cell));
      else resolve(null);
      yield;
    }
  }

  #logOnce(error: Error, formula: string, cell: CellPath): void {
    const key = `${error.message}|${formula}|${cell.join()}`;
    if (this.#loggedErrorKeys.has(key)) return;
    this.#loggedErrorKeys.add(key);
    const additional = { formula, cellPath: cell.join() };
    logger.error("CF formula evaluation error (sync)", "conditional-formatting", { error, additional });
  }
}

export const cfFormulaEvaluator = service(CfFormulaEvaluator);
