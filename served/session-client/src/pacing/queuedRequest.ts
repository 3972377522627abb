/*
 * Turns each call of a decorated method into a queue entry and hands the caller a promise that the
 * queue settles. The arguments yield the group id and the abort signal, and the options fill in
 * the limits. The method itself runs only when the queue calls `run`, possibly several times.
 */
import { withResolvers } from "@zorvy/utils";
import type { RequestAccess } from "./PageState.ts";
import type { QueuedCall, QueueStrategy, RequestQueue } from "./RequestQueue.ts";

export interface QueuedRequestOptions<Args extends unknown[]> {
  strategy?: QueueStrategy;
  /**
   * Merged over the defaults, so giving only one field keeps the other.
   */
  access?: Partial<RequestAccess>;
  retryCount?: number;
  timeout?: number;
  /**
   * Counts only the delays between attempts, not the time the attempts take.
   */
  maxElapsedMs?: number;
  /** Returns an id that groups calls. By default, all calls of the method form one group. */
  queueIdBy?: (...args: Args) => string;
  /** Returns the signal that cancels the call. */
  signalBy?: (...args: Args) => AbortSignal | undefined;
}

/**
 * A decorator for methods whose calls go through the queue:
 *
 *     @queuedRequest(requestQueue, { retryCount: 3 })
 *     downloadSnapshot(request: SnapshotRequest) { … }
 */
export function queuedRequest<Args extends unknown[]>(queue: RequestQueue, options: QueuedRequestOptions<Args> = {}) {
  return <This, Result>(
    method: (this: This, ...args: Args) => Promise<Result>,
    context: ClassMethodDecoratorContext<This, (this: This, ...args: Args) => Promise<Result>>,
  ) => {
    const name = String(context.name);
    return function (this: This, ...args: Args): Promise<Result> {
      const { promise, resolve, reject } = withResolvers<Result>();
      const signal = options.signalBy?.(...args);
      const call: QueuedCall = {
        name,
        queueId: options.queueIdBy?.(...args) ?? name,
        strategy: options.strategy ?? "sequential",
        access: { minLifecyclePhase: "actualize", allowedRestrictions: 0, ...options.access },
        signal,
        // Each retry calls the method again with the same `this` and arguments.
        run: async () => method.apply(this, args),
        resolve: resolve as QueuedCall["resolve"],
        reject,
        retryCount: options.retryCount ?? 5,
        timeout: options.timeout ?? 300,
        maxElapsedMs: options.maxElapsedMs ?? Number.POSITIVE_INFINITY,
      };
      const cancel = () => queue.cancelRequest(call);
      signal?.addEventListener("abort", cancel, { once: true });
      queue.addRequest(call);
      // A signal can outlive many calls, so the listener is removed once the call settles.
      return promise.finally(() => signal?.removeEventListener("abort", cancel));
    };
  };
}
