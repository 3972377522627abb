/*
 * Runs a workbook's calculation in short slices, so that messages can arrive in between. `receive`
 * queues each request, the queue starts it when the previous one has ended, and `post` sends the
 * outcome with the same `eventId`. A cancellation bypasses the queue and stops a running task
 * through `#isInterrupted`. `open` must come first, because the other functions use the
 * `#calculation` that it creates.
 */
import { getLocale, setLocale } from "@zorvy/i18n";
import { KeptCommand } from "@zorvy/instructions";
import { runToEnd, sleep, type Task, unwrap } from "@zorvy/utils";
import { unpackWorkbook } from "@zorvy/workbook";
import { Calculation } from "../engine/Calculation.ts";
import { currentSerialNumber } from "../engine/currentSerialNumber.ts";
import { loadDistributionFunctions } from "../functions/implementationOf.ts";
import { FuncQueue } from "./FuncQueue.ts";
import type { WorkerEvent, WorkerFunctions, WorkerRequest } from "./messages.ts";

/** How long a worker calculates before it processes messages. */
const SLICE_MS = 30;

/** The calculation of an editor in its worker, which has its own copy of the workbook. */
export class CalculationServer {
  #calculation!: Calculation;
  #isInterrupted = false;
  /** Whether the renderer has results that it hasn't written yet. It discards them if another edit comes first. */
  #hasUnwrittenResults = false;
  readonly #queue = new FuncQueue({
    interruptor: () => (this.#isInterrupted = true),
    onError: (eventId, error) => this.post({ eventType: "worker-func-error", eventId, eventData: String(error) }),
  });

  readonly #functions: {
    readonly [Name in keyof WorkerFunctions]: (
      ...args: Parameters<WorkerFunctions[Name]>
    ) => ReturnType<WorkerFunctions[Name]> | Promise<ReturnType<WorkerFunctions[Name]>>;
  } = {
    open: async (pieces, localeTag, progress) => {
      await loadDistributionFunctions();
      setLocale(localeTag);
      const { model } = runToEnd(unpackWorkbook(pieces));
      this.#calculation = new Calculation(model, { locale: getLocale(), now: currentSerialNumber });
      this.#calculation.resume(progress);
    },
    update: (command, isResult) => {
      const { model } = unwrap(KeptCommand.parse(command).apply(this.#calculation.model), (error) => error);
      // An edit after `takeResults` means that the taken results were dropped, so they are
      // restored before the new model is passed on. Clearing the flag keeps the next edit from
      // restoring them again.
      if (!isResult && this.#hasUnwrittenResults) this.#calculation.restoreResults();
      this.#hasUnwrittenResults = false;
      if (isResult) this.#calculation.accept(model);
      else this.#calculation.update(model);
    },
    // A finished task counts as `true` even if it returns nothing, because `#run` reports an
    // interruption as `false`.
    calculate: async () => (await this.#run(this.#calculation.calculate())) !== false,
    evaluate: (requests) => this.#run(this.#calculation.evaluateAll(requests)),
    takeResults: (most) => {
      this.#hasUnwrittenResults = true;
      return {
        cells: this.#calculation.takeResults(most),
        hasCalculatedAll: this.#calculation.isDone && this.#calculation.hasCalculatedAll,
      };
    },
  };

  constructor(private readonly post: (event: WorkerEvent) => void) {
    post({ eventType: "initialized", eventId: -1 });
  }

  receive(request: WorkerRequest): void {
    if ("cancelledId" in request) {
      this.#queue.cancelFunc(request.cancelledId);
      return;
    }
    const { eventId, funcName, args } = request;
    // An exception in here reaches the queue's `onError`, so the request is answered with an error
    // event instead of a result.
    this.#queue.queueFunc(async (isCancelled) => {
      const run = this.#functions[funcName] as (...args: readonly unknown[]) => unknown;
      // Only calculations are ever cancelled. `false` means that they are unfinished.
      const eventData = isCancelled ? false : await run(...args);
      this.post({ eventType: "worker-func-result", eventId, eventData });
    }, eventId);
  }
  /** Returns the result of the task, or `false` if it was interrupted. */
  async #run<T>(task: Task<T>): Promise<T | false> {
    // A cancellation may have arrived while a function that doesn't check the flag was running. It
    // must not stop this task.
    this.#isInterrupted = false;
    let end = performance.now() + SLICE_MS;
    for (;;) {
      const { done, value } = task.next();
      if (done) return value;
      if (performance.now() < end) continue;
      // Lets the worker receive messages. Without this pause, a cancellation couldn't set the flag
      // before the task ends.
      await sleep(0);
      if (this.#isInterrupted) return false;
      end = performance.now() + SLICE_MS;
    }
  }
}
