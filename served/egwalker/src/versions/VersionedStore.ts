import type { ListenableEvent } from "@zorvy/signals";
import { DestroyNotifier } from "./DestroyNotifier.ts";
import { FixedSizeMap } from "./FixedSizeMap.ts";
import type { Versioner } from "./Versioner.ts";

/** Returned if no value is stored, because `undefined` may be a stored value. */
export const CACHE_MISS = Symbol("cache-miss");

/** An object that stores values until it is destroyed. */
export interface VersionedOwner {
  readonly versioner: Versioner;
  readonly onDestroy: ListenableEvent<void>;
}

/** Stores one value for each of the latest versions of a document. */
export class VersionedStore<Value> extends DestroyNotifier {
  readonly cache: FixedSizeMap<string, Value>;
  readonly #stopListening: () => void;
  #leaveOwner: (() => void) | undefined;

  constructor(
    capacity: number,
    readonly versioner: Versioner,
  ) {
    super();
    this.cache = new FixedSizeMap(capacity);
    this.#stopListening = versioner.onVersionDiscard((version) => void this.cache.delete(version));
  }

  get(): Value | typeof CACHE_MISS {
    const version = this.#version;
    return version !== undefined && this.cache.has(version) ? (this.cache.get(version) as Value) : CACHE_MISS;
  }

  set(value: Value): void {
    const version = this.#version;
    if (version !== undefined) this.cache.set(version, value);
  }

  delete(): void {
    const version = this.versioner.getVersion();
    if (version !== undefined) this.cache.delete(version);
  }

  /** Destroys the store together with its owner. */
  connectLifeCycle({ onDestroy }: Pick<VersionedOwner, "onDestroy">): void {
    this.#leaveOwner?.();
    this.#leaveOwner = onDestroy(() => this.destroy());
  }

  override destroy(): void {
    this.#stopListening();
    this.cache.clear();
    this.#leaveOwner?.();
    this.#leaveOwner = undefined;
    super.destroy();
  }

  get #version(): string | undefined {
    return this.versioner.isEnabled() ? this.versioner.getVersion() : undefined;
  }
}
