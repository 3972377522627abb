import { metadataKey } from "@zorvy/signals";

/**
 * The keys for two maps in the metadata of a class: from member names to their names in snapshots, and the other way
 * round. Both include inherited members.
 */
const [NAMES, ALIASES] = ["serializableProps", "serializableAliases"].map((name) => Symbol.for(name)) as [
  symbol,
  symbol,
];

type MemberDecorator = (target: unknown, context: DecoratorContext) => void;
type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/**
 * Includes a member in snapshots: `@serializeField accessor size`, or `@serializeField("_s") accessor size` with a
 * shorter name.
 */
export function serializeField(alias: string): MemberDecorator;
export function serializeField(target: unknown, context: DecoratorContext): void;
export function serializeField(first: unknown, context?: DecoratorContext): MemberDecorator | void {
  if (context) declare(context);
  else return (_, context) => declare(context, first as string);
}

function declare(context: DecoratorContext, alias?: string): void {
  const { name, metadata } = context;
  if (typeof name !== "string" || context.kind === "class" || context.static || context.private) return;
  ownMap(metadata, NAMES).set(name, alias ?? name);
  if (alias !== undefined) ownMap(metadata, ALIASES).set(alias, name);
}

function ownMap(metadata: DecoratorMetadataObject, key: symbol): Map<string, string> {
  if (!Object.hasOwn(metadata, key)) metadata[key] = new Map(metadata[key] as Map<string, string> | undefined);
  return metadata[key] as Map<string, string>;
}

function mapOf(Class: Function, key: symbol): ReadonlyMap<string, string> {
  return (Class as any)[metadataKey]?.[key] ?? new Map();
}

/** Returns the names in snapshots by member name. */
export function serializedFields(Class: Function): ReadonlyMap<string, string> {
  return mapOf(Class, NAMES);
}

/** Returns the member name for a key of a snapshot. */
export function memberFor(Class: Function, key: string): string {
  return mapOf(Class, ALIASES).get(key) ?? key;
}

/** Returns the value of a member in a snapshot, under either name. */
export function readAliased(Class: Function, snapshot: object, member: string): unknown {
  const alias = serializedFields(Class).get(member) ?? member;
  return (snapshot as Record<string, unknown>)[alias in snapshot ? alias : member];
}

const frozenNames = new WeakMap<object, Set<string | symbol>>();

/** Accessor decorator that keeps the first defined value. */
export function egFrozen<This extends object, Value>(
  target: Accessor<This, Value>,
  { name }: AccessorContext<This, Value>,
): ClassAccessorDecoratorResult<This, Value> {
  const keep = (owner: This, value: Value) => {
    if (value === undefined) return;
    const names = frozenNames.get(owner) ?? new Set();
    frozenNames.set(owner, names.add(name));
  };
  return {
    init(value) {
      keep(this, value);
      return value;
    },
    set(value) {
      if (frozenNames.get(this)?.has(name)) return;
      keep(this, value);
      target.set.call(this, value);
    },
  };
}
