import { createContextStore } from "./contextStore.ts";

/** Whether objects are reactive (their decorated state can be observed) or plain (ordinary fields and methods). */
export interface Reactivity {
  readonly reactive: boolean;
}

const scope = createContextStore<Reactivity>({ reactive: true });

/** The reactivity that an object created now would take for its whole life. */
export const currentReactivity: () => Reactivity = scope.get;

/** Calls `fn` so that the objects it creates are reactive or plain, as `reactivity` says. */
export function runInReactivity<Args extends unknown[], Result>(
  reactivity: Reactivity,
  fn: (...args: Args) => Result,
  ...args: Args
): Result {
  return reactivity.reactive === scope.get().reactive ? fn(...args) : scope.run(reactivity, fn, ...args);
}

/** Does what `runInReactivity` does for a function that needs a receiver; `args` may be an `arguments` object. */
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
