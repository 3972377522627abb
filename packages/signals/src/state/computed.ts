import { compareStructural, type IComputedValue, type IComputedValueOptions, computed as libraryComputed } from "mobx";
import { applyInReactivity } from "../scopes/reactivity.ts";
import { fixReactivityOfMethods } from "./fixReactivity.ts";
import { LazyMember, reactivityOf } from "./LazyMember.ts";
import { isTracking } from "./tracking.ts";

type Getter<This, Value> = (this: This) => Value;
type GetterDecorator = <This extends object, Value>(
  getter: Getter<This, Value>,
  context: ClassGetterDecoratorContext<This, Value>,
) => Getter<This, Value>;

export type ComputedOptions = Pick<IComputedValueOptions<any>, "equals" | "keepAlive" | "name">;

/**
 * A getter that is only computed again after one of its dependencies has changed: `@computed` on a getter,
 * `@computed({…})` with options, or `computed(fn)` for a separate value with a `get` method.
 *
 * The cache is created when the getter is first observed. Until then, and on plain objects, it is an ordinary getter.
 */
export function computed<This extends object, Value>(
  getter: Getter<This, Value>,
  context: ClassGetterDecoratorContext<This, Value>,
): Getter<This, Value>;
export function computed<Value>(fn: () => Value, options?: ComputedOptions): IComputedValue<Value>;
export function computed(options: ComputedOptions): GetterDecorator;
export function computed(
  subject: Getter<any, any> | ComputedOptions,
  context?: ClassGetterDecoratorContext | ComputedOptions,
): unknown {
  if (typeof subject !== "function") return computedWith(subject);
  if (context && "kind" in context) return computedWith({})(subject, context);
  return libraryComputed(subject, context);
}

/** A computed getter whose observers run only if the new value is structurally different. */
computed.struct = computedWith({ equals: compareStructural });

function computedWith(options: ComputedOptions): GetterDecorator {
  return (getter, context) => {
    fixReactivityOfMethods(context);
    const name = options.name ?? String(context.name);
    const read = (instance: object) => applyInReactivity(reactivityOf(instance), getter, instance, []);
    const caches = new LazyMember((instance) => libraryComputed(() => read(instance), { ...options, name }));
    return function (this) {
      const observed = isTracking() && reactivityOf(this).reactive;
      const cache = observed ? caches.of(this) : caches.existing(this);
      return cache ? cache.get() : read(this);
    };
  };
}
