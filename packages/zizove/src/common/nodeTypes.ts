import type { Identical } from "./Identical.ts";

const types = new Map<string, any>();

/** Class decorator: snapshots that carry the class's `_typeName` are read with this class from now on. */
export function registerNodeType(
  Class: abstract new (...args: any[]) => Identical,
  context: ClassDecoratorContext,
): void {
  // Static fields get their values after the decorators have run.
  context.addInitializer(() => {
    const name = (Class as unknown as typeof Identical)._typeName;
    if (name === undefined) throw new Error(`${Class.name} has no type name to register`);
    // An ordinary property of the prototype: every look at a node's kind reads it.
    Object.defineProperty(Class.prototype, "_typeName", { value: name, configurable: true });
    types.set(name, Class);
  });
}

/** The class, if snapshots are read with it, and all that derive from it. */
export function nodeTypesOf(Class: Function): readonly any[] {
  return [...types.values()].filter((type) => type === Class || type.prototype instanceof Class);
}

export function findNodeType(name: string): any {
  return types.get(name);
}
