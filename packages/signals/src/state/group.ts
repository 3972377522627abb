import { transaction } from "mobx";
import type { AccessorDecorator } from "./decorators.ts";
import { hasReactivity } from "./LazyMember.ts";
import { MemberAtom } from "./MemberAtom.ts";
import { settleReactivity } from "./settledReactivity.ts";

const defaultGroup = Symbol("defaultAtom");

/** The signal of each group key. Classes share them, as every object has atoms of its own. */
const groups = new Map<PropertyKey, MemberAtom>();

/** Changes with every group of an object: whoever reads the object out of a grouped field depends on all of it. */
const anyGroup = new MemberAtom("anyGroup");

/**
 * Members that are observed together: reading one makes the reader depend on all members of its group, and on all
 * groups of the object it reads. Right for records of many small fields, which would need a signal each.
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
    // A misplaced behaviour is for the developer to see, and no reason for the program to fail.
    if (context.static) return console.error("property should not be static") as undefined;
    if (context.kind !== "accessor") return console.error("property should be accessor") as undefined;
    const { get, set } = target;
    return {
      init: settleReactivity(context),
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
