import { isPlainObject } from "./isPlainObject.ts";
import { isUnsafeKey } from "./isUnsafeKey.ts";

/** Copies plain objects and arrays deeply. Nodes and other objects aren't copied, but referenced. */
export function plainCopy<T>(value: T): T;
export function plainCopy(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(plainCopy);
  if (!isPlainObject(value)) return value;
  const copy: Record<string, unknown> = {};
  for (const key in value) if (!isUnsafeKey(key)) copy[key] = plainCopy(value[key]);
  return copy;
}
