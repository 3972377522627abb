import { ownValue } from "./ownValue.ts";
import type { ValueType } from "./valueTypes.ts";

/** What is particular about a member, beside its name. */
export interface MemberTraits {
  /** The member holds a node, which is made of the data written into it. */
  readonly holdsNode?: boolean;
  /** The class of that node, or one that it derives from. */
  readonly classOf?: (() => Function) | undefined;
  /** Returns the value as it is, where the getter does more. */
  readonly peek?: (node: any) => unknown;
  /** The setter itself. It is much faster to call than to find by its name on nodes of many classes. */
  readonly set?: (this: any, value: any) => void;
}

type Members = Readonly<Record<string, MemberTraits>>;

/** What a class declares about its members and those of its ancestors. */
interface Declarations {
  readonly members: Record<string, MemberTraits>;
  /** Of members that begin with no value that would tell. */
  readonly types: Record<string, ValueType>;
  /** Sorted when they are first asked for, since most classes of a page that starts have no node yet. */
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

/** Declares a member as part of the node's data: snapshots write it, and data may be written into it. */
export function declareMember(metadata: Metadata, name: string | symbol, traits = noTraits): void {
  if (typeof name !== "string") return;
  const own = ownDeclarations(metadata);
  own.members[name] = traits;
  own.names = undefined;
}

/** Declares what a member holds. */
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

/** The names of a class's data members in the order in which snapshots write them. */
export function declaredMembers(Class: Function): readonly string[] {
  const declarations = declarationsOf(Class);
  return (declarations.names ??= Object.keys(declarations.members).sort());
}

/**
 * What a member holds that is made on use: a node, the data from which one will be made, or nothing. Walks over a whole
 * document ask this way, so that they leave nothing behind.
 */
export function peekMember(node: object, name: string): any {
  return declarationsOf(node.constructor).members[name]?.peek?.(node);
}

/** The data members of a class by their names. */
export function memberTraits(Class: Function): Members {
  return declarationsOf(Class).members;
}

/** What a member was declared to hold. */
export function declaredType(Class: Function, name: string): ValueType | undefined {
  return declarationsOf(Class).types[name];
}
