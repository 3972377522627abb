import { createContextStore } from "./contextStore.ts";

/** Whether objects are reactive (their decorated state can be observed) or plain (ordinary fields and methods). */
export interface Reactivity {
  readonly reactive: boolean;
}

const scope = createContextStore<Reactivity>({ reactive: true });

/** Returns the reactivity of objects that are created now. It never changes for an object. */
export const currentReactivity: () => Reactivity = scope.get;

/** Calls `fn` so that the objects that it creates are reactive or plain. */
export function runInReactivity<Args extends unknown[], Result>(
  reactivity: Reactivity,
  fn: (...args: Args) => Result,
  ...args: Args
): Result {
  return reactivity.reactive === scope.get().reactive ? fn(...args) : scope.run(reactivity, fn, ...args);
}

/** Like `runInReactivity`, for a function that needs a receiver. `args` may be an `arguments` object. */
export function applyInReactivity(
  reactivity: Reactivity,
  fn: (...args: any[]) => any,
  receiver: unknown,
  args: ArrayLike<unknown>,
): any {
  return reactivity.reactive === scope.get().reactive
    ? Reflect.apply(fn, receiver, args)
    : scope.run(reactivity, Reflect.apply, fn, receiver, args);
}
