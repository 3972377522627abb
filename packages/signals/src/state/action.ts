import { action as batched, runInAction } from "mobx";
import { applyInReactivity } from "../scopes/reactivity.ts";
import { bound } from "./bound.ts";
import type { AnyFunction, Method } from "./decorators.ts";
import { fixReactivityOfMethods } from "./fixReactivity.ts";
import { reactivityOf } from "./LazyMember.ts";

/** Calls `fn` as an action. */
export { runInAction };

type FunctionField<This, Fn> = (this: This, fn: Fn) => Fn;

/**
 * Marks a method whose changes are reported to observers together, when it returns: `@action` on a method or on a field
 * with a function, or `action(fn)` for a function. On plain objects, it is an ordinary method.
 */
export function action<This extends object, Args extends unknown[], Result>(
  method: Method<This, Args, Result>,
  context: ClassMethodDecoratorContext<This, Method<This, Args, Result>>,
): Method<This, Args, Result>;
export function action<This extends object, Fn extends AnyFunction>(
  noValue: undefined,
  context: ClassFieldDecoratorContext<This, Fn>,
): FunctionField<This, Fn>;
export function action<Fn extends AnyFunction>(fn: Fn): Fn;
export function action(
  method: AnyFunction | undefined,
  context?: ClassMethodDecoratorContext | ClassFieldDecoratorContext,
): AnyFunction {
  if (!method) return fieldAction(context as ClassFieldDecoratorContext);
  if (!context) return batched(method);
  fixReactivityOfMethods(context as ClassMethodDecoratorContext);
  const reactiveMethod = batched(String(context.name), method);
  return function (this: object, ...args: unknown[]) {
    const reactivity = reactivityOf(this);
    return applyInReactivity(reactivity, reactivity.reactive ? reactiveMethod : method, this, args);
  };
}

/** An action that is bound to its object, so that it can be passed as a callback. */
action.bound = boundAction;

function boundAction<This extends object, Args extends unknown[], Result>(
  method: Method<This, Args, Result>,
  context: ClassMethodDecoratorContext<This, Method<This, Args, Result>>,
): Method<This, Args, Result>;
function boundAction<This extends object, Fn extends AnyFunction>(
  noValue: undefined,
  context: ClassFieldDecoratorContext<This, Fn>,
): FunctionField<This, Fn>;
function boundAction(method: AnyFunction | undefined, context: any): AnyFunction {
  if (!method) return fieldAction(context, (fn, instance) => fn.bind(instance));
  bound(method, context);
  return action(method, context);
}

function fieldAction(
  { name }: ClassFieldDecoratorContext,
  prepare: (fn: AnyFunction, instance: object) => AnyFunction = (fn) => fn,
): FunctionField<object, AnyFunction> {
  return function (fn) {
    const prepared = prepare(fn, this);
    return reactivityOf(this).reactive ? batched(String(name), prepared) : prepared;
  };
}
