import { metadataKey } from "@zorvy/signals";

/**
 * The names under which snapshots have the members of a class, its ancestors' first, and the same the other way round.
 */
const [NAMES, ALIASES] = ["serializableProps", "serializableAliases"].map((name) => Symbol.for(name)) as [
  symbol,
  symbol,
];

type MemberDecorator = (target: unknown, context: DecoratorContext) => void;
type Accessor<This, Value> = ClassAccessorDecoratorTarget<This, Value>;
type AccessorContext<This, Value> = ClassAccessorDecoratorContext<This, Value>;

/**
 * Lets snapshots have a member: `@serializeField accessor size`, or `@serializeField("_s") accessor size` under a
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

/** By the names of members: those that they have in snapshots. */
export function serializedFields(Class: Function): ReadonlyMap<string, string> {
  return mapOf(Class, NAMES);
}

/** The member that a key of a snapshot means. */
export function memberFor(Class: Function, key: string): string {
  return mapOf(Class, ALIASES).get(key) ?? key;
}

/** What a snapshot says of a member, under either name. */
export function readAliased(Class: Function, snapshot: object, member: string): unknown {
  const alias = serializedFields(Class).get(member) ?? member;
  return (snapshot as Record<string, unknown>)[alias in snapshot ? alias : member];
}

const frozenNames = new WeakMap<object, Set<string | symbol>>();

/** A member that keeps the first value that it gets. */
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
