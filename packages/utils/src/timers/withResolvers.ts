export type Resolvers<T, P extends PromiseLike<T> = Promise<T>> = {
  promise: P;
  resolve: (value: T | PromiseLike<T>) => void;
  reject: (reason?: unknown) => void;
};

/** Returns a promise together with the functions that settle it. Node.js 20 has no `Promise.withResolvers`. */
export function withResolvers<T = void>(): Resolvers<T> {
  let resolve!: Resolvers<T>["resolve"];
  let reject!: Resolvers<T>["reject"];
  const promise = new Promise<T>((fulfil, fail) => {
    resolve = fulfil;
    reject = fail;
  });
  return { promise, resolve, reject };
}
