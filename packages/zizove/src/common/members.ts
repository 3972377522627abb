/** What a class declares about its members, kept in the class's decorator metadata, which subclasses inherit. */
interface Declarations {
  [declared]?: readonly string[];
  [readers]?: Readonly<Record<string, MemberReader>>;
}

/** Answers a member's value for a snapshot. */
export type MemberReader = (node: object) => unknown;

const declared: unique symbol = Symbol("declaredMembers");
const readers: unique symbol = Symbol("memberReaders");
const metadataKey: symbol = Symbol.metadata ?? Symbol.for("Symbol.metadata");

/** Declares a member as part of the node's data: snapshots write it, and data may be written into it. */
export function declareMember(metadata: object, name: string | symbol): void {
  if (typeof name !== "string") return;
  const inherited = (metadata as Declarations)[declared] ?? [];
  if (inherited.includes(name)) return;
  Object.defineProperty(metadata, declared, {
    value: [...inherited, name].sort(),
    configurable: true,
    enumerable: false,
    writable: true,
  });
}

/** Says how snapshots read a member whose getter does more than answer its value. */
export function declareReader(metadata: object, name: string | symbol, read: MemberReader): void {
  const inherited = (metadata as Declarations)[readers];
  (metadata as Declarations)[readers] = { ...inherited, [name]: read };
}

/** The members of a class that have a reader of their own. */
export function memberReaders(Class: Function): Readonly<Record<string, MemberReader>> | undefined {
  return ((Class as any)[metadataKey] as Declarations | undefined)?.[readers];
}

/** The names of a class's data members in the order in which snapshots write them. */
export function declaredMembers(Class: Function): readonly string[] {
  return ((Class as any)[metadataKey] as Declarations | undefined)?.[declared] ?? [];
}
