import type { Resolvers } from "./withResolvers.ts";

type AbortableExecutor<T> = (
  resolve: Resolvers<T>["resolve"],
  reject: Resolvers<T>["reject"],
) => ((reason: unknown) => void) | void;

/**
 * A promise whose work can be aborted, directly or through a signal.
 *
 * The executor may return a function that stops the work. Promises derived with `then`, `catch` and `finally` are
 * abortable, too: aborting one rejects the first pending promise of its chain, and the rejection propagates from there.
 */
export class AbortablePromise<T> extends Promise<T> {
  readonly resolve: Resolvers<T>["resolve"];
  readonly reject: Resolvers<T>["reject"];
  readonly abort: (reason?: unknown) => void;
  private settled = false;
  private parent: AbortablePromise<any> | undefined;
  private readonly fail: Resolvers<T>["reject"];

  /** Returns a promise that a signal can abort, and the functions that settle it. */
  static override withResolvers<T>(signal?: AbortSignal): Resolvers<T, AbortablePromise<T>> {
    const promise = new AbortablePromise<T>(() => {}, signal);
    return { promise, resolve: promise.resolve, reject: promise.reject };
  }

  constructor(executor: AbortableExecutor<T>, signal?: AbortSignal) {
    let fulfil!: Resolvers<T>["resolve"];
    let fail!: Resolvers<T>["reject"];
    super((resolve, reject) => {
      fulfil = resolve;
      fail = reject;
    });
    let stop: ReturnType<AbortableExecutor<T>>;
    const onAbort = () => this.abort(signal?.reason);
    const settle = () => {
      if (this.settled) return false;
      this.settled = true;
      signal?.removeEventListener("abort", onAbort);
      return true;
    };
    this.fail = fail;
    this.resolve = (value) => {
      if (settle()) fulfil(value);
    };
    this.reject = (reason) => {
      if (settle()) fail(reason);
    };
    this.abort = (reason) => {
      if (this.settled) return;
      stop?.(reason);
      let first: AbortablePromise<any> = this;
      while (first.parent && !first.parent.settled) first = first.parent;
      first.fail(reason);
    };
    if (signal?.aborted) {
      this.reject(signal.reason);
      return;
    }
    signal?.addEventListener("abort", onAbort, { once: true });
    try {
      stop = executor(this.resolve, this.reject);
    } catch (error) {
      this.reject(error);
    }
  }

  // biome-ignore lint/suspicious/noThenProperty: a derived promise must know its parent to abort it.
  override then<A = T, B = never>(
    onFulfilled?: ((value: T) => A | PromiseLike<A>) | null,
    onRejected?: ((reason: any) => B | PromiseLike<B>) | null,
  ): AbortablePromise<A | B> {
    const derived = super.then(onFulfilled, onRejected) as AbortablePromise<A | B>;
    derived.parent = this;
    return derived;
  }

  // The built-in `catch` and `finally` call `then`, so only their types are overridden here.
  override catch<B = never>(onRejected?: ((reason: any) => B | PromiseLike<B>) | null): AbortablePromise<T | B> {
    return super.catch(onRejected) as AbortablePromise<T | B>;
  }

  override finally(onFinally?: (() => void) | null): AbortablePromise<T> {
    return super.finally(onFinally) as AbortablePromise<T>;
  }
}
