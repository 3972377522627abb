import { toSafeString } from "./toSafeString.ts";

/** Converts any thrown value to an error object. Returns an error unchanged. */
export function toError(value: unknown): Error {
  try {
    return read(value, new Set());
  } catch {
    // A getter or `toString` of the thrown object has thrown as well.
    return new Error("Unknown error (non-serializable object)");
  }
}

function read(value: unknown, seen: Set<unknown>): Error {
  if (value instanceof Error) return value;
  if (typeof value !== "object" || value === null) return new Error(String(value));
  const { message, error } = value as { message?: unknown; error?: unknown };
  if (message !== undefined && message !== null) return new Error(toSafeString(message));
  if (error !== undefined && error !== null && !seen.has(error)) return read(error, seen.add(error));
  if (typeof value.toString === "function") {
    const text = String(value);
    if (!text.startsWith("[object ")) return new Error(text);
  }
  const json = JSON.stringify(value);
  return new Error(json === "{}" ? "Unknown error (empty object)" : `${json}`);
}
