import { action as batched, runInAction } from "mobx";
import { applyInReactivity } from "../scopes/reactivity.ts";
import { bound } from "./bound.ts";
import type { AnyFunction, Method } from "./decorators.ts";
import { reactivityOf } from "./LazyMember.ts";

/** Calls `fn` as an action. */
export { runInAction };

/**
 * A method whose changes reach observers together, when it returns: `@action` on a method, or `action(fn)` for a
 * function. On plain objects it is an ordinary method.
 */
export function action<This extends object, Args extends unknown[], Result>(
  method: Method<This, Args, Result>,
  context: ClassMethodDecoratorContext<This, Method<This, Args, Result>>,
): Method<This, Args, Result>;
export function action<Fn extends AnyFunction>(fn: Fn): Fn;
export function action(method: AnyFunction, context?: ClassMethodDecoratorContext): AnyFunction {
  if (!context) return batched(method);
  const reactiveMethod = batched(String(context.name), method);
  return function (this: object, ...args: unknown[]) {
    const reactivity = reactivityOf(this);
    return applyInReactivity(reactivity, reactivity.reactive ? reactiveMethod : method, this, args);
  };
}

/** An action that can be handed around as a callback. */
action.bound = <This extends object, Args extends unknown[], Result>(
  method: Method<This, Args, Result>,
  context: ClassMethodDecoratorContext<This, Method<This, Args, Result>>,
): Method<This, Args, Result> => {
  bound(method, context);
  return action(method, context);
};
