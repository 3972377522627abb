import { membersOf } from "@zorvy/signals/inspecting";

/** The maximum length of a text, in characters. */
const TEXT_LIMIT = 120;
/** The maximum number of members in an inline preview. */
const INLINE_LIMIT = 5;
/** The maximum number of list entries in a tree. */
const TREE_LIMIT = 100;

/** Returns a short preview of any value in one line. It calls getters, which may throw. */
export function previewInline(value: unknown, depth = 1, path: readonly object[] = []): string {
  if (typeof value === "string") return JSON.stringify(cut(value));
  if (typeof value !== "object" || value === null) return nameOf(value);
  if (path.includes(value)) return "[Circular]";
  const show = (item: unknown) => previewInline(item, depth - 1, [...path, value]);
  if (Array.isArray(value)) {
    if (depth <= 0) return `Array(${value.length})`;
    const rest = value.length - INLINE_LIMIT;
    return `[${value.slice(0, INLINE_LIMIT).map(show).join(", ")}${rest > 0 ? `, …(${rest})` : ""}]`;
  }
  if (value instanceof Map) return `Map(${value.size})`;
  if (value instanceof Set) return `Set(${value.size})`;
  const name = Object.getPrototypeOf(value)?.constructor?.name;
  // The build shortens the names of most classes to three letters or fewer.
  const prefix = name?.length > 3 && name !== "Object" ? `${name} ` : "";
  if (depth <= 0) return `${prefix}{…}`;
  const state = stateOf(value);
  const members = state.slice(0, INLINE_LIMIT).map(({ key, read }) => `${key}: ${show(read())}`);
  return `${prefix}{${members.join(", ")}${state.length > INLINE_LIMIT ? ", …" : ""}}`;
}

/** Returns a JSON-compatible copy of any value, for a view that expands it. It calls getters, which may throw. */
export function previewTree(value: unknown, depth: number, path: readonly object[] = []): unknown {
  if (value === undefined) return "<undefined>";
  if (typeof value === "string") return cut(value);
  if (typeof value === "bigint") return `${value}n`;
  if (value === null || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value !== "object") return nameOf(value);
  if (path.includes(value)) return "[Circular]";
  if (depth <= 0) return previewInline(value, 0);
  const show = (item: unknown) => previewTree(item, depth - 1, [...path, value]);
  const size = Array.isArray(value) ? value.length : value instanceof Map || value instanceof Set ? value.size : 0;
  const rest = size - TREE_LIMIT;
  if (Array.isArray(value) || value instanceof Set) {
    return [...[...value].slice(0, TREE_LIMIT).map(show), ...(rest > 0 ? [`…(${rest} more)`] : [])];
  }
  const isMap = value instanceof Map;
  const entries = isMap ? [...value].slice(0, TREE_LIMIT) : stateOf(value).map(({ key, read }) => [key, read()]);
  const members = entries.map(([key, item]) => [String(key), show(item)]);
  return Object.fromEntries(isMap && rest > 0 ? [...members, ["…", `(${rest} more)`]] : members);
}

/** Returns the members of an object that are state, observable or not. */
function stateOf(value: object) {
  return membersOf(value).filter(({ isState }) => isState);
}

function nameOf(value: unknown): string {
  return typeof value === "function" ? `ƒ ${value.name || "anonymous"}()` : String(value);
}

function cut(text: string): string {
  return text.length > TEXT_LIMIT ? `${text.slice(0, TEXT_LIMIT)}…` : text;
}
