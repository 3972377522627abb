import { hasProperty } from "@zorvy/utils";
import type { IComputedValue } from "mobx";
import { collectUnsubscribe } from "../scopes/UnsubscriberScope.ts";
import { computed } from "./computed.ts";

/** Tells a proxy that reads through such a cache from an ordinary object. */
export const READS_COMPUTED = Symbol("reads computed values");

/**
 * Lets one object stand for whichever is current: `new Proxy({}, new ComputedReadCache(() => editor.selectedNode))`.
 * Who has read a member through it is told when that member is another, not whenever the object is.
 */
export class ComputedReadCache<Source extends object> implements ProxyHandler<object> {
  readonly cacheGet = new Map<PropertyKey, IComputedValue<unknown>>();
  readonly cacheHas = new Map<PropertyKey, IComputedValue<boolean>>();

  constructor(readonly read: () => Source | undefined) {
    collectUnsubscribe(() => this.clear());
  }

  get(_: object, key: PropertyKey): unknown {
    if (key === READS_COMPUTED) return true;
    // As JSON, the proxy is the current object.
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
