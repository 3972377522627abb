import { transaction } from "mobx";
import type { AccessorDecorator } from "./decorators.ts";
import { createReactivityInitializer } from "./fixReactivity.ts";
import { hasReactivity } from "./LazyMember.ts";
import { MemberAtom } from "./MemberAtom.ts";

const defaultGroup = Symbol("defaultAtom");

/** The signal of each group key. Classes can share them, because each object has its own atoms. */
const groups = new Map<PropertyKey, MemberAtom>();

/** Changes with every group of an object. Reading an object from a grouped field depends on it. */
const anyGroup = new MemberAtom("anyGroup");

/**
 * Members that are observed together: reading one depends on all members of its group and, if its value is an object,
 * on all groups of that object. For records of many small fields, for which separate signals would be too expensive.
 */
export function group(key: PropertyKey): AccessorDecorator;
export function group<This extends object, Value>(
  target: ClassAccessorDecoratorTarget<This, Value>,
  context: ClassAccessorDecoratorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> | undefined;
export function group(
  subject: PropertyKey | ClassAccessorDecoratorTarget<any, any>,
  context?: ClassAccessorDecoratorContext<any, any>,
) {
  return typeof subject === "object" ? groupWith(defaultGroup)(subject, context!) : groupWith(subject);
}

function groupWith(key: PropertyKey): AccessorDecorator {
  let atom = groups.get(key);
  if (!atom) groups.set(key, (atom = new MemberAtom(key)));
  return (target, context) => {
    // Wrong use of the decorator is reported to the developer, but doesn't break the program.
    if (context.static) return console.error("property should not be static") as undefined;
    if (context.kind !== "accessor") return console.error("property should be accessor") as undefined;
    const { get, set } = target;
    return {
      init: createReactivityInitializer(context),
      get() {
        const value = get.call(this);
        atom.reportObserved(this);
        if (hasReactivity(value)) anyGroup.reportObserved(value);
        return value;
      },
      set(value) {
        const previous = get.call(this);
        set.call(this, value);
        if (Object.is(previous, get.call(this))) return;
        transaction(() => {
          atom.reportChanged(this);
          anyGroup.reportChanged(this);
        });
      },
    };
  };
}
