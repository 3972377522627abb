import { isRecordOrArray, isUnsafeKey, plainCopy, VError } from "@zorvy/utils";

/** Marks a record that is replaced as a whole and never merged. */
const PRIMITIVE = "__primitive";

export interface PropertyUpdate {
  /** The keys that lead to the value. Empty for all properties. */
  readonly path: readonly string[];
  /** The members of a record replace existing members one by one. */
  readonly value: unknown;
  /** Whether nested records in the value are merged, at any depth, instead of replaced. */
  readonly merge?: boolean | undefined;
}

type Values = Readonly<Record<string, unknown>>;

/** Returns updated properties. Doesn't modify the given ones, and shares unchanged parts with them. */
export function applyUpdate(properties: unknown, { path, value, merge = false }: PropertyUpdate): unknown {
  const [key, ...rest] = path;
  if (key === undefined) return hasMembers(value) ? withMembers(properties, value, merge) : value;
  const members = hasMembers(properties) ? properties : {};
  return withMember(members, key, applyUpdate(members[key], { path: rest, value, merge }));
}

/**
 * The `_typeName` of each existing record on a path. Without `isEach`, stops at the first record without content,
 * because texts are joined even if only one of them has such records.
 */
export function recordTypesOn(properties: unknown, path: readonly string[], isEach = true): unknown[] {
  const kinds: unknown[] = [];
  let value = properties;
  for (const key of path) {
    value = hasMembers(value) ? value[key] : undefined;
    if (!hasMembers(value) || !(isEach || saysAnything(value))) break;
    kinds.push(value._typeName);
  }
  return kinds;
}

function saysAnything(value: unknown): boolean {
  return normalizeProperties(value) !== undefined;
}

/**
 * Returns properties without the `_typeName` of their records and without empty records, or `undefined` if nothing is
 * left. Replicas differ in these, because only a web page that has read a record adds its type.
 */
export function normalizeProperties(value: unknown): unknown {
  if (!hasMembers(value) || Array.isArray(value)) return value ?? undefined;
  const members = Object.entries(value).flatMap(([key, member]) => {
    const essence = key === "_typeName" ? undefined : normalizeProperties(member);
    return essence === undefined ? [] : [[key, essence]];
  });
  return members.length ? Object.fromEntries(members) : undefined;
}

/** Throws if a key could modify prototypes instead of data. */
export function checkUpdate({ path, value }: PropertyUpdate): void {
  const isPath = Array.isArray(path) && path.every((key) => typeof key === "string");
  if (!isPath || path.some(isUnsafeKey)) throw new VError("This is no path to a property", { additional: { path } });
  checkKeys(value);
}

function checkKeys(value: unknown): void {
  if (typeof value !== "object" || value === null) return;
  for (const key of Object.keys(value)) {
    if (isUnsafeKey(key)) throw new VError("This can't be the name of a property", { additional: { key } });
    checkKeys((value as Values)[key]);
  }
}

function withMembers(properties: unknown, values: Values, merge: boolean): unknown {
  if (!hasMembers(properties)) return plainCopy(values);
  let result = properties;
  for (const key of Object.keys(values)) {
    const value = values[key];
    const isMerged = merge && hasMembers(value) && hasMembers(result[key]);
    result = withMember(result, key, isMerged ? withMembers(result[key], value, true) : plainCopy(value));
  }
  return result;
}

function withMember(members: Values, key: string, value: unknown): Values {
  if (members[key] === value && key in members) return members;
  const copy: any = Array.isArray(members) ? [...members] : { ...members };
  copy[key] = value;
  return copy;
}

export function valueAt(properties: unknown, path: readonly string[]): unknown {
  return path.reduce((value, key) => (hasMembers(value) ? value[key] : undefined), properties);
}

export function hasMembers(value: unknown): value is Values {
  return isRecordOrArray(value) && !(PRIMITIVE in value);
}
