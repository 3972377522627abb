import { currentReactivity, type Reactivity } from "../scopes/reactivity.ts";

/**
 * What an object keeps beside its values: whether it is reactive, and what was made for its members on demand.
 *
 * Plain objects and those of which nobody observes a member share the two empty records below: an object nobody looks
 * at costs one reference. Few members of one object are ever observed, so two short lists beat a map.
 */
class InstanceRecord implements Reactivity {
  readonly members: LazyMember<object>[] = [];
  readonly values: unknown[] = [];

  constructor(readonly reactive: boolean) {}
}

const untouchedReactive = new InstanceRecord(true);
const untouchedPlain = new InstanceRecord(false);

/** Its constructor returns the object it is given, so that a derived class puts its private field on that object. */
class Adopted {
  constructor(instance: object) {
    // biome-ignore lint/correctness/noConstructorReturn: this is how a private field gets onto an existing object.
    return instance;
  }
}

/** Keeps the record in a private field of the object itself, where spreading, comparing and listing don't see it. */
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

/** Whether the object is reactive or plain. The first question decides it for good, from the current reactivity. */
export const reactivityOf: (instance: object) => Reactivity = RecordHolder.recordOf;

/** Whether the value is an object that was asked already, as all that have decorated members are when they are made. */
export const hasReactivity: (value: unknown) => value is object = RecordHolder.isOn;

/** Something that a member needs once per object, made when it is first asked for: a signal, a cache, a bound copy. */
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

  /** What `of` has made for the object, if it was ever asked. */
  existing(instance: object): Value | undefined {
    const { members, values } = RecordHolder.recordOf(instance);
    const index = members.indexOf(this);
    return index < 0 ? undefined : (values[index] as Value);
  }
}
