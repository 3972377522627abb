import { compareStructural, configure, isObservable, observable as library } from "mobx";
import type { AccessorDecorator } from "./decorators.ts";
import { createReactivityInitializer } from "./fixReactivity.ts";
import { group } from "./group.ts";
import { reactivityOf } from "./LazyMember.ts";
import { MemberAtom } from "./MemberAtom.ts";
import { onMemberChange } from "./memberChanges.ts";

// State may change outside of actions, and properties of observable objects can be redefined.
configure({ enforceActions: "never", safeDescriptors: false });

const keep = (value: any): any => value;
const isObject = (value: unknown) => typeof value === "object" && value !== null;
const isRecord = (value: object) => [Object.prototype, null].includes(Object.getPrototypeOf(value));
const observeDeeply = (value: unknown) => (isObject(value) ? library(value as object) : value);
const observeEntries = (value: unknown) => {
  const options = { deep: false };
  if (!isObject(value) || isObservable(value)) return value;
  if (Array.isArray(value)) return library.array(value, options);
  if (value instanceof Map) return library.map(value, options);
  if (value instanceof Set) return library.set(value, options);
  return isRecord(value as object) ? library.object(value, undefined, options) : value;
};

/**
 * Creates a decorator for `accessor` fields. `convert` makes the stored value observable.
 *
 * The value stays in the accessor's own storage. The signal is created when the member is first observed on an object.
 * On plain objects, the member is ordinary.
 */
function observableMember(convert = keep, equals = Object.is): AccessorDecorator {
  return ({ get, set }, context) => {
    const atom = new MemberAtom(context.name);
    const convertInitial = function (this: object, value: any) {
      return reactivityOf(this).reactive ? convert(value) : value;
    };
    return {
      init: convert === keep ? createReactivityInitializer(context) : convertInitial,
      get() {
        atom.reportObserved(this);
        return get.call(this);
      },
      set(value) {
        if (!reactivityOf(this).reactive) return set.call(this, value);
        const previous = get.call(this);
        if (equals(previous, value)) return;
        set.call(this, convert(value));
        // A decorator closer to the field may have rejected the value.
        if (Object.is(previous, get.call(this))) return;
        onMemberChange?.(this, context.name, value, previous);
        atom.reportChanged(this);
      },
    };
  };
}

const deep = observableMember(observeDeeply);

interface Observable extends AccessorDecorator {
  /** Returns an observable copy of an array, a record, a map or a set. */
  <Value extends object>(value: Value): Value;
}

/**
 * Observable state. As a decorator of an `accessor` field, it tracks the field and the contents of an array, record,
 * map or set in it. The variants track less and are cheaper. Most fields are only replaced as a whole and use `ref`.
 *
 * - `ref`: only the field.
 * - `shallow`: the field and the entries of its container, but not their contents.
 * - `deep`: the same as `observable`.
 * - `struct`: only the field; a new value with an equal structure isn't a change.
 * - `group`: many small fields that are observed together.
 *
 * `observable.box`, `array`, `map`, `set` and `object` create separate containers.
 */
export const observable = Object.assign(
  ((value: any, context?: any) => (context ? deep(value, context) : library(value))) as Observable,
  {
    ref: observableMember(),
    shallow: observableMember(observeEntries),
    deep,
    struct: observableMember(keep, compareStructural),
    group,
    box: library.box,
    array: library.array,
    map: library.map,
    set: library.set,
    object: library.object,
  },
);
