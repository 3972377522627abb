import { FormulaError, type FormulaRequest, type PlainValue } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import { Initable, logger, service } from "@zorvy/signals";
import { type Resolvers, startTimer, toError, withResolvers } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";

/**
 * In milliseconds. Requests within `BATCH_DELAY` are evaluated together. The first one after a pause of `PAUSE` waits
 * only `FIRST_DELAY`.
 */
const BATCH_DELAY = 50;
const FIRST_DELAY = 5;
const PAUSE = 200;

interface Queued extends Resolvers<PlainValue> {
  readonly request: FormulaRequest;
  readonly cacheKey: string;
}

/**
 * Evaluates the formulas of conditional formats, without their "=", relative to the formatted cell. Errors become
 * `null`. Results are cached until the workbook changes.
 */
export class CfFormulaEvaluator extends Initable {
  readonly #cache = new Map<string, PlainValue>();
  readonly #pendingEvaluations = new Map<string, Promise<PlainValue>>();
  #batchQueue: Queued[] = [];
  #endWait: (() => void) | undefined;
  #lastBatchFlushTime = 0;
  #running = new AbortController();
  readonly #loggedErrorKeys = new Set<string>();

  override init(): void {
    super.init();
    const forget = () => {
      this.#cache.clear();
      this.#pendingEvaluations.clear();
    };
    commandManager.emitter.subscribe("afterLoad", forget);
    commandManager.emitter.subscribe("afterModelChange", forget);
    this.onDestroy(() => this.cancelPendingEvaluations());
  }

  /** Evaluates synchronously, for cells that are painted now. */
  evaluateSync(formula: string, cellPath: CellPath): PlainValue {
    const key = keyOf(formula, cellPath);
    let value = this.#cache.get(key);
    if (value === undefined) this.#cache.set(key, (value = this.getEvaluationResultSync(formula, cellPath)));
    return value;
  }

  /** Like `evaluateSync`, but without the cache. */
  getEvaluationResultSync(formula: string, cellPath: CellPath): PlainValue {
    try {
      const value = calculationStore.evaluate(formula, cellPath) ?? null;
      return value instanceof FormulaError ? null : value;
    } catch (thrown) {
      this.#logOnce("CF formula evaluation error (sync)", thrown, { formula, cellPath: cellPath.join() });
      return null;
    }
  }

  /** Evaluates without blocking the renderer, for a cell that needn't be painted now. */
  async evaluateAsync(formula: string, cellPath: CellPath): Promise<PlainValue> {
    const key = keyOf(formula, cellPath);
    const known = this.#cache.get(key);
    if (known !== undefined) return known;
    const { signal } = this.#running;
    const { model } = calculationStore;
    let value: PlainValue = null;
    try {
      const values = await calculationStore.evaluateAll([{ formula, cellPath }], signal);
      if (values) [value = null] = values;
    } catch (thrown) {
      this.#logOnce("CF formula evaluation error (async)", thrown, { formula, cellPath: cellPath.join() });
    }
    if (!signal.aborted && model === calculationStore.model) this.#cache.set(key, value);
    return value;
  }

  /** Evaluates many cells in batches without blocking the renderer, for cells that needn't be painted now. */
  addToBatchEvaluation(formula: string, cellPath: CellPath): Promise<PlainValue> {
    const cacheKey = keyOf(formula, cellPath);
    const known = this.#cache.get(cacheKey);
    if (known !== undefined) return Promise.resolve(known);
    const pending = this.#pendingEvaluations.get(cacheKey);
    if (pending) return pending;
    const answer = withResolvers<PlainValue>();
    this.#pendingEvaluations.set(cacheKey, answer.promise);
    this.#batchQueue.push({ ...answer, request: { formula, cellPath }, cacheKey });
    const delay = Date.now() - this.#lastBatchFlushTime > PAUSE ? FIRST_DELAY : BATCH_DELAY;
    this.#endWait ??= startTimer(() => void this.#flush(), delay);
    return answer.promise;
  }

  /** Resolves all pending requests with `null`. */
  cancelPendingEvaluations(): void {
    this.#running.abort();
    this.#running = new AbortController();
    this.#endWait?.();
    this.#endWait = undefined;
    this.#lastBatchFlushTime = 0;
    this.#pendingEvaluations.clear();
    for (const { resolve } of this.#batchQueue.splice(0)) resolve(null);
  }

  async #flush(): Promise<void> {
    this.#endWait = undefined;
    this.#lastBatchFlushTime = Date.now();
    const queue = this.#batchQueue;
    this.#batchQueue = [];
    const { signal } = this.#running;
    try {
      const values = await calculationStore.evaluateAll(
        queue.map(({ request }) => request),
        signal,
      );
      queue.forEach(({ cacheKey, resolve, promise }, at) => {
        const value = values ? values[at]! : null;
        // The workbook may have changed since, and the same formula may have been requested again.
        if (this.#pendingEvaluations.get(cacheKey) === promise) {
          this.#pendingEvaluations.delete(cacheKey);
          this.#cache.set(cacheKey, value);
        }
        resolve(value);
      });
    } catch (thrown) {
      this.#logOnce("CF batch queue flush error", thrown, { queueLength: queue.length });
      for (const { cacheKey, promise, reject } of queue) {
        if (this.#pendingEvaluations.get(cacheKey) === promise) this.#pendingEvaluations.delete(cacheKey);
        reject(toError(thrown));
      }
    }
  }

  /** Logs each failure once per cell. */
  #logOnce(
    message: string,
    thrown: unknown,
    additional: { formula?: string; cellPath?: string; queueLength?: number },
  ) {
    const error = toError(thrown);
    const key = [message, error.message, additional.cellPath].join("|");
    if (this.#loggedErrorKeys.has(key)) return;
    this.#loggedErrorKeys.add(key);
    logger.error(message, "conditional-formatting", { error, additional });
  }
}

function keyOf(formula: string, cellPath: CellPath): string {
  return `${cellPath.join()} ${formula}`;
}

export const cfFormulaEvaluator = service(CfFormulaEvaluator);
