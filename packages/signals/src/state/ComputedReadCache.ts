import { hasProperty } from "@zorvy/utils";
import type { IComputedValue } from "mobx";
import { collectUnsubscribe } from "../scopes/UnsubscriberScope.ts";
import { computed } from "./computed.ts";

/** Identifies a proxy with a `ComputedReadCache`. */
export const READS_COMPUTED = Symbol("reads computed values");

/**
 * A proxy handler that forwards reads to the current object: `new Proxy({}, new ComputedReadCache(() =>
 * editor.selectedNode))`. Observers of a member are notified only when the value of that member changes, not whenever
 * the object does.
 */
export class ComputedReadCache<Source extends object> implements ProxyHandler<object> {
  readonly cacheGet = new Map<PropertyKey, IComputedValue<unknown>>();
  readonly cacheHas = new Map<PropertyKey, IComputedValue<boolean>>();

  constructor(readonly read: () => Source | undefined) {
    collectUnsubscribe(() => this.clear());
  }

  get(_: object, key: PropertyKey): unknown {
    if (key === READS_COMPUTED) return true;
    // `JSON.stringify` writes the current object.
    if (key === "toJSON") return this.read;
    return valueIn(this.cacheGet, key, () => computed(() => this.read()?.[key as keyof Source]));
  }

  has(_: object, key: PropertyKey): boolean {
    if (key === READS_COMPUTED) return true;
    return valueIn(this.cacheHas, key, () => computed(() => hasProperty(this.read(), key)));
  }

  clear(): void {
    this.cacheGet.clear();
    this.cacheHas.clear();
  }
}

function valueIn<Value>(
  cache: Map<PropertyKey, IComputedValue<Value>>,
  key: PropertyKey,
  create: () => IComputedValue<Value>,
): Value {
  const known = cache.get(key) ?? create();
  cache.set(key, known);
  return known.get();
}
