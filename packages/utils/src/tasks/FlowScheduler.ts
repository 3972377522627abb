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

/** The duration and outcome of one step of a task. */
export type SliceReport = {
  durationMilliseconds: number;
  outcome: "completed" | "yielded" | "failed";
};

/** A slot for a task that runs in slices. Created by `createFlow`, and reusable after its task has ended. */
export type Flow = {
  /** The time budget of one slice, in milliseconds. */
  readonly duration: number;
  /** The pause between two slices, in milliseconds. */
  readonly delay: number;
  /** The remaining time of the current slice, in milliseconds. */
  delta: number;
  readonly observeSlice: ((report: SliceReport) => void) | undefined;
  forced: boolean;
  returned: boolean;
  generator: Task<unknown> | undefined;
  /** The task while one of its steps runs. The step itself may force or cancel the flow. */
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

  /** Starts a task. Its first slice runs before this method returns. */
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

  /** Stops the task. Its promise rejects with a `FlowCanceledError`. */
  cancel(flow: Flow): void {
    this.stop(flow, (options) => new FlowCanceledError("Flow canceled", options));
  }

  /** Like `cancel`, but rejects with a `FlowClearedError`. */
  clearFlow(flow: Flow): void {
    this.stop(flow, (options) => new FlowClearedError("Flow cleared", options));
  }

  destroy(): void {
    for (const flow of this.flows) this.clearFlow(flow);
  }

  private async run(flow: Flow): Promise<void> {
    const { generator } = flow;
    // During a pause the task may have been forced to its end, or replaced by another.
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
      // A generator can't be closed during its own step. `step` closes it afterwards.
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
    // An error of the observer must not fail the task.
  }
}
