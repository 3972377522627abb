import { membersOf } from "@zorvy/signals/inspecting";

/** Of a text, in characters. */
const TEXT_LIMIT = 120;
/** Of what stands in one line. */
const INLINE_LIMIT = 5;
/** Of a list in a tree. */
const TREE_LIMIT = 100;

/** A text of one line that tells any value of a page from others. It reads members, which may throw. */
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
  // The build leaves most classes a name of one to three letters, which tells nobody anything.
  const prefix = name?.length > 3 && name !== "Object" ? `${name} ` : "";
  if (depth <= 0) return `${prefix}{…}`;
  const state = stateOf(value);
  const members = state.slice(0, INLINE_LIMIT).map(({ key, read }) => `${key}: ${show(read())}`);
  return `${prefix}{${members.join(", ")}${state.length > INLINE_LIMIT ? ", …" : ""}}`;
}

/** A copy of any value that holds nothing but JSON, for a view that unfolds it. It reads members, which may throw. */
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

/** What an object holds, whether it can be observed or not. */
function stateOf(value: object) {
  return membersOf(value).filter(({ isState }) => isState);
}

function nameOf(value: unknown): string {
  return typeof value === "function" ? `ƒ ${value.name || "anonymous"}()` : String(value);
}

function cut(text: string): string {
  return text.length > TEXT_LIMIT ? `${text.slice(0, TEXT_LIMIT)}…` : text;
}
