import type {
  Calculation,
  FormulaRequest,
  PlainValue,
  WorkerEvent,
  WorkerFunctionName,
  WorkerFunctions,
  WorkerRequest,
} from "@zorvy/calculation";
import { runInSlices } from "@zorvy/editor-shared";
import { localeTag } from "@zorvy/i18n";
import { KeptCommand } from "@zorvy/instructions";
import { err, ok, PendingRequests, type Result, unwrap } from "@zorvy/utils";
import { packModel } from "@zorvy/workbook";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { formulaWorkerBuilder } from "./FormulaWorkerBuilder.ts";

/**
 * Continues a calculation in a worker, which has a copy of the workbook. If the worker dies, pending calls are
 * rejected.
 */
export class BackgroundCalculation {
  /** Whether the worker has calculated all changes sent to it, and returned all results. */
  isDone = false;
  /** The number of edits sent to the worker. Results from before the latest edit are outdated. */
  edits = 0;
  readonly #worker = formulaWorkerBuilder.buildWorker();
  readonly #questions = new PendingRequests<Result<any, Error>>();
  #calculationId = 0;
  #failure: Error | undefined;
  /** The changes made while the workbook is being serialized for the worker. */
  #early: [command: string, isResult: boolean][] | undefined = [];
  readonly #opening: Promise<void>;

  constructor(calculation: Calculation) {
    this.#worker.onmessage = ({ data }: MessageEvent<WorkerEvent>) => this.#take(data);
    this.#worker.onerror = (event) => {
      event.preventDefault();
      this.stop(event.message || "The calculation's worker has ended");
    };
    this.#opening = this.#open(calculation);
  }

  update({ cmd, before }: CommittedChange, isResult: boolean): void {
    const command = JSON.stringify(KeptCommand.of(cmd, before));
    if (!isResult) {
      this.edits++;
      this.isDone = false;
      if (this.#calculationId) this.#worker.postMessage({ cancelledId: this.#calculationId } satisfies WorkerRequest);
    }
    if (this.#early) this.#early.push([command, isResult]);
    else this.#ask("update", command, isResult);
  }

  /** Returns whether everything is calculated. An edit in the meantime interrupts the calculation. */
  async calculate(): Promise<boolean> {
    await this.#opening;
    const { id, answer } = this.#ask("calculate");
    this.#calculationId = id;
    const isDone = await answer;
    this.#calculationId = 0;
    return isDone;
  }

  /** Returns `false` if `signal` is aborted first. */
  async evaluate(requests: readonly FormulaRequest[], signal: AbortSignal): Promise<readonly PlainValue[] | false> {
    await this.#opening;
    const { id: cancelledId, answer } = this.#ask("evaluate", requests);
    signal.addEventListener("abort", () => this.#worker.postMessage({ cancelledId } satisfies WorkerRequest));
    return answer;
  }

  takeResults(most: number): Promise<ReturnType<WorkerFunctions["takeResults"]>> {
    return this.#ask("takeResults", most).answer;
  }

  stop(reason = "The calculation was stopped"): void {
    this.#worker.terminate();
    this.#failure ??= new Error(reason);
    this.#questions.resolveAll(err(this.#failure));
  }

  async #open(calculation: Calculation): Promise<void> {
    const { progress } = calculation;
    const pieces = await runInSlices(packModel(calculation.model));
    this.#ask("open", pieces, localeTag(), progress);
    for (const change of this.#early!) this.#ask("update", ...change);
    this.#early = undefined;
  }

  #ask<Name extends WorkerFunctionName>(
    funcName: Name,
    ...args: Parameters<WorkerFunctions[Name]>
  ): { id: number; answer: Promise<ReturnType<WorkerFunctions[Name]>> } {
    const { id, answer } = this.#questions.add();
    if (this.#failure) this.#questions.resolve(id, err(this.#failure));
    else this.#worker.postMessage({ eventId: id, funcName, args } satisfies WorkerRequest);
    const unwrapped = answer.then((result) => unwrap(result, (error) => error));
    // Some callers ignore the response. A failure would then be reported as an unhandled rejection.
    unwrapped.catch(() => {});
    return { id, answer: unwrapped };
  }

  #take(event: WorkerEvent): void {
    if (event.eventType === "worker-func-result") this.#questions.resolve(event.eventId, ok(event.eventData));
    else if (event.eventType === "worker-func-error") this.stop(event.eventData);
  }
}
