import { VError, type VErrorOptions } from "../errors/VError.ts";
import { sleep } from "../timers/sleep.ts";
import { type Resolvers, withResolvers } from "../timers/withResolvers.ts";
import type { Task } from "./Task.ts";

export class FlowCanceledError extends VError {
  override name = "FlowCanceledError";
}

export class FlowClearedError extends VError {
  override name = "FlowClearedError";
}

export class FlowStartedError extends VError {
  override name = "FlowStartedError";
}

/** How long one step of a task took, and what came of it. */
export type SliceReport = {
  durationMilliseconds: number;
  outcome: "completed" | "yielded" | "failed";
};

/** A task that runs in slices; made by `createFlow`, and usable again when its task has ended. */
export type Flow = {
  /** The time budget of one slice, in milliseconds. */
  readonly duration: number;
  /** The pause between two slices, in milliseconds. */
  readonly delay: number;
  /** What is left of the current slice. */
  delta: number;
  readonly observeSlice: ((report: SliceReport) => void) | undefined;
  forced: boolean;
  returned: boolean;
  generator: Task<unknown> | undefined;
  /** The task while one of its steps runs, which may itself force or cancel the flow. */
  stepping: Task<unknown> | undefined;
  promise: Resolvers<any> | undefined;
  controller: AbortController | undefined;
};

/** Runs long tasks in short slices, with pauses that keep the thread responsive. */
export class FlowScheduler {
  readonly flows = new Set<Flow>();

  createFlow(duration: number, delay: number, observeSlice?: Flow["observeSlice"]): Flow {
    const flow: Flow = {
      duration,
      delay,
      delta: duration,
      observeSlice,
      forced: false,
      returned: false,
      generator: undefined,
      stepping: undefined,
      promise: undefined,
      controller: new AbortController(),
    };
    this.flows.add(flow);
    return flow;
  }

  /** Starts a task; its first slice runs before this returns. */
  add<T>(flow: Flow, task: Task<T> | (() => Task<T>)): Promise<T> {
    if (flow.generator) throw new FlowStartedError("Flow already has started");
    const resolvers = withResolvers<T>();
    flow.generator = typeof task === "function" ? task() : task;
    flow.promise = resolvers;
    flow.controller = new AbortController();
    flow.returned = false;
    this.flows.add(flow);
    this.run(flow);
    return resolvers.promise;
  }

  /** Runs the rest of the task at once, without pauses. */
  force(flow: Flow): void {
    flow.controller?.abort();
    flow.forced = true;
    this.run(flow);
  }

  /** Stops the task; what waits for its result gets a `FlowCanceledError`. */
  cancel(flow: Flow): void {
    this.stop(flow, (options) => new FlowCanceledError("Flow canceled", options));
  }

  /** Stops the task as `cancel` does, with a `FlowClearedError`. */
  clearFlow(flow: Flow): void {
    this.stop(flow, (options) => new FlowClearedError("Flow cleared", options));
  }

  destroy(): void {
    for (const flow of this.flows) this.clearFlow(flow);
  }

  private async run(flow: Flow): Promise<void> {
    const { generator } = flow;
    // During a pause the task may be forced to its end, or the flow may be given another one.
    while (generator && flow.generator === generator && flow.stepping !== generator) {
      if (!flow.forced && flow.delta < 0) {
        flow.delta = flow.duration;
        try {
          await sleep(flow.delay, flow.controller?.signal);
        } catch {
          return;
        }
      } else this.step(flow, generator);
    }
  }

  private step(flow: Flow, generator: Task<unknown>): void {
    let result: IteratorResult<void, unknown>;
    const start = performance.now();
    flow.stepping = generator;
    try {
      result = generator.next();
    } catch (error) {
      report(flow, performance.now() - start, "failed");
      if (flow.generator === generator) this.release(flow)?.reject(error);
      return;
    } finally {
      flow.stepping = undefined;
    }
    report(flow, performance.now() - start, result.done ? "completed" : "yielded");
    if (flow.generator !== generator) generator.return(undefined);
    else if (result.done) this.release(flow)?.resolve(result.value);
  }

  private stop(flow: Flow, makeError: (options: VErrorOptions) => VError): void {
    const { generator, stepping } = flow;
    const promise = this.release(flow);
    let cause: unknown;
    try {
      // A task cannot be closed by its own step; that is done when the step has ended.
      if (generator !== stepping) generator?.return(undefined);
    } catch (error) {
      cause = error;
    }
    promise?.reject(makeError({ cause }));
  }

  private release(flow: Flow): Flow["promise"] {
    const { promise } = flow;
    flow.controller?.abort();
    flow.generator = flow.promise = flow.controller = undefined;
    flow.returned = true;
    this.flows.delete(flow);
    return promise;
  }
}

function report(flow: Flow, durationMilliseconds: number, outcome: SliceReport["outcome"]): void {
  flow.delta -= durationMilliseconds;
  try {
    flow.observeSlice?.({ durationMilliseconds, outcome });
  } catch {
    // An observer only watches; its failure is not the task's.
  }
}
