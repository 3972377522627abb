/** What is particular about a member, beside its name. */
export interface MemberTraits {
  /** The member holds a node, which is made of the data written into it. */
  readonly holdsNode?: boolean;
  /** Returns the value as it is, where the getter does more. */
  readonly peek?: (node: any) => unknown;
  /** The setter itself. It is much faster to call than to find by its name on nodes of many classes. */
  readonly set?: (this: any, value: any) => void;
}

type Members = Readonly<Record<string, MemberTraits>>;

/** What a class declares about its members, kept in the class's decorator metadata, which subclasses inherit. */
interface Declarations {
  [declared]?: { names: readonly string[]; members: Members };
}

const declared: unique symbol = Symbol("declaredMembers");
const metadataKey: symbol = Symbol.metadata ?? Symbol.for("Symbol.metadata");
const noTraits: MemberTraits = {};
const nothing: { names: readonly string[]; members: Members } = { names: [], members: {} };

/** Declares a member as part of the node's data: snapshots write it, and data may be written into it. */
export function declareMember(metadata: object, name: string | symbol, traits = noTraits): void {
  if (typeof name !== "string") return;
  const inherited = (metadata as Declarations)[declared] ?? nothing;
  const members = Object.assign(Object.create(null), inherited.members, { [name]: traits });
  Object.defineProperty(metadata, declared, {
    value: { names: Object.keys(members).sort(), members },
    configurable: true,
    enumerable: false,
    writable: true,
  });
}

function declarationsOf(Class: Function) {
  return ((Class as any)[metadataKey] as Declarations | undefined)?.[declared] ?? nothing;
}

/** The names of a class's data members in the order in which snapshots write them. */
export function declaredMembers(Class: Function): readonly string[] {
  return declarationsOf(Class).names;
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
