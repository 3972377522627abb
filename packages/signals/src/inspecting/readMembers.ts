import { ServiceHandler } from "../services/ServiceHandler.ts";
import { untracked } from "../state/tracking.ts";

export interface Member {
  key: string;
  /** Whether it holds a value, as fields do, those with `@observable` too. */
  isState: boolean;
  /** Whether it is a getter with `@computed`. */
  isComputed: boolean;
  /** Getters may throw. Call it within `readQuietly`. */
  read(): unknown;
}

/** The public members of an object, those of its classes too. */
export function membersOf(instance: object): Member[] {
  const members = new Map<string, Member>();
  for (let owner = instance; owner && owner !== Object.prototype; owner = Object.getPrototypeOf(owner)) {
    for (const [key, { get, enumerable }] of Object.entries(Object.getOwnPropertyDescriptors(owner))) {
      if (key === "constructor" || members.has(key)) continue;
      // A getter is called "get" and its member's name, unless a decorator has put its own in its place.
      const isState = (owner === instance && enumerable === true) || get?.name === "get";
      members.set(key, { key, isState, isComputed: get?.name === "", read: () => Reflect.get(instance, key) });
    }
  }
  return [...members.values()];
}

/**
 * Runs `fn` so that it leaves no trace in what it reads: it observes nothing, and a service that isn't there yet
 * throws.
 */
export function readQuietly<Result>(fn: () => Result): Result {
  const { refusal } = ServiceHandler;
  ServiceHandler.refusal = "while somebody was looking at the others";
  try {
    return untracked(fn);
  } finally {
    ServiceHandler.refusal = refusal;
  }
}
