import { ownValue } from "./ownValue.ts";
import type { ValueType } from "./valueTypes.ts";

/** The properties of a member, besides its name. */
export interface MemberTraits {
  /** Whether the member holds a node, which is created from the data written into it. */
  readonly holdsNode?: boolean;
  /** The class of the member's node, or a base class. */
  readonly classOf?: (() => Function) | undefined;
  /** Reads the value for `peekMember`, if the getter would create a node or convert the value. */
  readonly peek?: (node: any) => unknown;
  /** The setter. Calling it directly is much faster than setting the member by name on nodes of many classes. */
  readonly set?: (this: any, value: any) => void;
}

type Members = Readonly<Record<string, MemberTraits>>;

/** The members that a class declares or inherits. */
interface Declarations {
  readonly members: Record<string, MemberTraits>;
  /** The types of members that their initial values don't show. */
  readonly types: Record<string, ValueType>;
  /** Sorted on first use, because most classes have no node yet when the renderer starts. */
  names?: readonly string[];
}

/** Decorator metadata, which subclasses inherit. */
interface Metadata {
  [declared]?: Declarations;
}

const declared: unique symbol = Symbol("declaredMembers");
const metadataKey: symbol = Symbol.metadata ?? Symbol.for("Symbol.metadata");
const noTraits: MemberTraits = {};
const nothing: Declarations = { members: Object.create(null), types: Object.create(null), names: [] };

/** Declares a member as part of the node's data: snapshots contain it, and it can be set from data. */
export function declareMember(metadata: Metadata, name: string | symbol, traits = noTraits): void {
  if (typeof name !== "string") return;
  const own = ownDeclarations(metadata);
  own.members[name] = traits;
  own.names = undefined;
}

export function declareType(metadata: Metadata, name: string | symbol, type: ValueType): void {
  if (typeof name === "string") ownDeclarations(metadata).types[name] = type;
}

function ownDeclarations(metadata: Metadata): Declarations {
  return ownValue(metadata, declared, (inherited) => ({
    members: Object.assign(Object.create(null), inherited?.members),
    types: Object.assign(Object.create(null), inherited?.types),
  }));
}

function declarationsOf(Class: Function): Declarations {
  return ((Class as any)[metadataKey] as Metadata | undefined)?.[declared] ?? nothing;
}

/** Returns the names of the data members of a class, in the order in which snapshots write them. */
export function declaredMembers(Class: Function): readonly string[] {
  const declarations = declarationsOf(Class);
  return (declarations.names ??= Object.keys(declarations.members).sort());
}

/**
 * Returns the value of a member whose node is created on reading: the node, the data that it will be created from, or
 * `undefined`. Traversals of the whole document use this to avoid creating nodes.
 */
export function peekMember(node: object, name: string): any {
  return declarationsOf(node.constructor).members[name]?.peek?.(node);
}

/** Returns the data members of a class by name. */
export function memberTraits(Class: Function): Members {
  return declarationsOf(Class).members;
}

export function declaredType(Class: Function, name: string): ValueType | undefined {
  return declarationsOf(Class).types[name];
}
