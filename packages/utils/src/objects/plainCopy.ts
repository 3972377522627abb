import { isPlainObject } from "./isPlainObject.ts";
import { isUnsafeKey } from "./isUnsafeKey.ts";

/** Copies records and arrays through and through; nodes and other objects are handed on as they are. */
export function plainCopy<T>(value: T): T;
export function plainCopy(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(plainCopy);
  if (!isPlainObject(value)) return value;
  const copy: Record<string, unknown> = {};
  for (const key in value) if (!isUnsafeKey(key)) copy[key] = plainCopy(value[key]);
  return copy;
}
