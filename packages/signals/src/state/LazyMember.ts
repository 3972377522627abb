import { currentReactivity, type Reactivity } from "../scopes/reactivity.ts";

/**
 * Reactive state of an object besides its values: whether it is reactive, and the lazily created signals, caches and
 * bound methods of its members.
 *
 * Plain objects and objects without observed members share the two empty records below, so they cost only one
 * reference. Few members of an object are ever observed, so two short arrays are smaller than a map.
 */
class InstanceRecord implements Reactivity {
  readonly members: LazyMember<object>[] = [];
  readonly values: unknown[] = [];

  constructor(readonly reactive: boolean) {}
}

const untouchedReactive = new InstanceRecord(true);
const untouchedPlain = new InstanceRecord(false);

/** The constructor returns its argument, so that a derived class adds its private field to that object. */
class Adopted {
  constructor(instance: object) {
    // biome-ignore lint/correctness/noConstructorReturn: required to add a private field to an existing object.
    return instance;
  }
}

/**
 * Stores the record in a private field of the object, which is invisible when the object is copied, compared or listed.
 */
class RecordHolder extends Adopted {
  #record = currentReactivity().reactive ? untouchedReactive : untouchedPlain;

  static isOn(value: unknown): value is RecordHolder {
    return typeof value === "object" && value !== null && #record in value;
  }

  static recordOf(instance: object): InstanceRecord {
    if (!(#record in instance)) new RecordHolder(instance);
    return (instance as RecordHolder).#record;
  }

  static ownRecordOf(instance: object): InstanceRecord {
    const record = RecordHolder.recordOf(instance);
    if (record !== untouchedReactive && record !== untouchedPlain) return record;
    return ((instance as RecordHolder).#record = new InstanceRecord(record.reactive));
  }
}

/** Returns the reactivity of an object. The first call fixes it, from the current reactivity. */
export const reactivityOf: (instance: object) => Reactivity = RecordHolder.recordOf;

/** Whether a value is an object whose reactivity is fixed, as for all objects with decorated members. */
export const hasReactivity: (value: unknown) => value is object = RecordHolder.isOn;

/** A value that a member needs once per object, such as a signal, a cache or a bound method. Created on first use. */
export class LazyMember<Value extends object> {
  readonly #create: (instance: any) => Value;

  constructor(create: (instance: any) => Value) {
    this.#create = create;
  }

  of(instance: object): Value {
    const existing = this.existing(instance);
    if (existing) return existing;
    const value = this.#create(instance);
    const record = RecordHolder.ownRecordOf(instance);
    record.members.push(this);
    record.values.push(value);
    return value;
  }

  /** Returns the value for an object if `of` has created it. */
  existing(instance: object): Value | undefined {
    const { members, values } = RecordHolder.recordOf(instance);
    const index = members.indexOf(this);
    return index < 0 ? undefined : (values[index] as Value);
  }
}
