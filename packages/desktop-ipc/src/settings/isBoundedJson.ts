import { isPlainObject, isUnsafeKey } from "@zorvy/utils";

const SIZE_LIMIT = 256 * 1024;
const DEPTH_LIMIT = 16;

/**
 * Whether a value from another process may be stored in a settings document: plain JSON data without cycles, at most 16
 * levels deep and 256 KiB long.
 */
export function isBoundedJson(value: unknown): boolean {
  try {
    return new Visit().accepts(value, 0) && new TextEncoder().encode(JSON.stringify(value)).length <= SIZE_LIMIT;
  } catch {
    return false;
  }
}

class Visit {
  /** Ends the check of a huge value early, before it is serialised. */
  #budget = SIZE_LIMIT;
  readonly #path = new Set<object>();

  accepts(value: unknown, depth: number): boolean {
    if (!this.#spend(1) || depth > DEPTH_LIMIT) return false;
    if (value === null || typeof value === "boolean") return true;
    if (typeof value === "number") return Number.isFinite(value);
    if (typeof value === "string") return this.#spend(value.length);
    if (!(Array.isArray(value) || isPlainObject(value)) || this.#path.has(value)) return false;
    this.#path.add(value);
    const accepted = Object.entries(value).every(
      ([key, member]) => this.#spend(key.length) && !isUnsafeKey(key) && this.accepts(member, depth + 1),
    );
    this.#path.delete(value);
    return accepted;
  }

  #spend(cost: number): boolean {
    this.#budget -= cost;
    return this.#budget >= 0;
  }
}
