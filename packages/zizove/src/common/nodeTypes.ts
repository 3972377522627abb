import type { Identical } from "./Identical.ts";

const types = new Map<string, any>();

/** Class decorator: registers the class for reading snapshots with its `_typeName`. */
export function registerNodeType(
  Class: abstract new (...args: any[]) => Identical,
  context: ClassDecoratorContext,
): void {
  // Static fields are set after the decorators have run.
  context.addInitializer(() => {
    const name = (Class as unknown as typeof Identical)._typeName;
    if (name === undefined) throw new Error(`${Class.name} has no type name to register`);
    // Stored on the prototype, because every check of a node's kind reads it.
    Object.defineProperty(Class.prototype, "_typeName", { value: name, configurable: true });
    types.set(name, Class);
  });
}

/** Returns the registered classes that are `Class` or derive from it. */
export function nodeTypesOf(Class: Function): readonly any[] {
  return [...types.values()].filter((type) => type === Class || type.prototype instanceof Class);
}

export function findNodeType(name: string): any {
  return types.get(name);
}
