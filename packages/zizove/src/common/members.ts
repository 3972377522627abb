/** What a class declares about its members, kept in the class's decorator metadata, which subclasses inherit. */
interface Declarations {
  [declared]?: readonly string[];
}

const declared: unique symbol = Symbol("declaredMembers");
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

/** The names of a class's data members in the order in which snapshots write them. */
export function declaredMembers(Class: Function): readonly string[] {
  return ((Class as any)[metadataKey] as Declarations | undefined)?.[declared] ?? [];
}
