import { ServiceHandler } from "../services/ServiceHandler.ts";
import { untracked } from "../state/tracking.ts";

export interface Member {
  key: string;
  /** Whether the member is a field, with or without `@observable`. */
  isState: boolean;
  /** Whether the member is a getter with `@computed`. */
  isComputed: boolean;
  /** May throw, as it runs getters. Call it within `readWithoutSideEffects`. */
  read(): unknown;
}

/** Returns the public members of an object, including inherited ones. */
export function membersOf(instance: object): Member[] {
  const members = new Map<string, Member>();
  for (let owner = instance; owner && owner !== Object.prototype; owner = Object.getPrototypeOf(owner)) {
    for (const [key, { get, enumerable }] of Object.entries(Object.getOwnPropertyDescriptors(owner))) {
      if (key === "constructor" || members.has(key)) continue;
      // The getter of an `accessor` field is named "get", other getters "get" and the member's name, and those replaced
      // by a decorator have no name.
      const isState = (owner === instance && enumerable === true) || get?.name === "get";
      members.set(key, { key, isState, isComputed: get?.name === "", read: () => Reflect.get(instance, key) });
    }
  }
  return [...members.values()];
}

/**
 * Runs `fn` without side effects of its reads: they aren't observed, and reading a service without an instance throws.
 */
export function readWithoutSideEffects<Result>(fn: () => Result): Result {
  const { refusal } = ServiceHandler;
  ServiceHandler.refusal = "while the members of other services were inspected";
  try {
    return untracked(fn);
  } finally {
    ServiceHandler.refusal = refusal;
  }
}
