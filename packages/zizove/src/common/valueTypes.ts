/**
 * The type of a member at runtime, used to validate data from other users. `["number"]` is a list of numbers. `{ start:
 * "number" }` is a record, which may have other keys, too.
 */
export type ValueType =
  "string" | "number" | "boolean" | "any" | readonly [ValueType] | { readonly [key: string]: ValueType };

/** The TypeScript type for a `ValueType`. */
export type ValueOf<Type> = Type extends "string"
  ? string
  : Type extends "number"
    ? number
    : Type extends "boolean"
      ? boolean
      : Type extends readonly [infer Entry]
        ? readonly ValueOf<Entry>[]
        : Type extends object
          ? { readonly [Key in keyof Type]?: ValueOf<Type[Key]> }
          : any;

/** Returns the type of the value at a path within a type, or `undefined` if there can't be one. */
export function typeAtPath(type: ValueType, path: readonly string[]): ValueType | undefined {
  let inner: ValueType | undefined = type;
  for (const key of path) {
    if (inner === "any") return inner;
    if (typeof inner !== "object" || Array.isArray(inner)) return undefined;
    inner = Object.hasOwn(inner, key) ? (inner as Readonly<Record<string, ValueType>>)[key]! : "any";
  }
  return inner;
}

/** Whether a value has a type. `undefined` and `null` match every type. */
export function matchesType(value: unknown, type: ValueType): boolean {
  if (value === undefined || value === null || type === "any") return true;
  if (typeof type === "string") return typeof value === type;
  if (isList(type))
    return (
      Array.isArray(value) && value.every((entry) => (entry ?? undefined) !== undefined && matchesType(entry, type[0]))
    );
  if (typeof value !== "object" || Array.isArray(value)) return false;
  return Object.keys(type).every((key) => matchesType((value as Readonly<Record<string, unknown>>)[key], type[key]!));
}

function isList(type: ValueType): type is readonly [ValueType] {
  return Array.isArray(type);
}
