import { SdrfError } from "../SdrfError.ts";
import type { SeqReader } from "./SeqReader.ts";

export type Class<T = any> = abstract new (...values: any[]) => T;

/** Passed to the functions of all shapes. `payload` comes from the decoder's caller. */
export interface ShapeContext {
  readonly payload?: unknown;
}

/** The body of an instance: a single value, the values of an inline shape, or a reader for those of a lazy shape. */
export type InstanceBody = any | IterableIterator<unknown> | SeqReader;

/** Defines how the instances of a class are written and restored. */
export interface ShapeDefinition<T = any> {
  serialize: (instance: T, context: ShapeContext) => unknown;
  /** Fills an existing instance, or creates a new one if `target` is a class. */
  deserialize: (body: InstanceBody, target: any, context: ShapeContext) => T | void;
  serializeCtorArgs?: (instance: T, context: ShapeContext) => unknown[];
  /** Creates an empty instance before its body is read, so that the body can refer to it. */
  createEmpty?: (type: Class<T>, values: unknown[] | undefined, context: ShapeContext) => T;
  /** Whether `serialize` returns an iterable, each value of which is written separately, instead of a single value. */
  inline?: boolean;
  /** Whether the values of an inline body are read as they arrive. */
  lazy?: boolean;
}

/** Defines the data that is written after the body of an instance. */
export interface IncrementalDefinition<T = any> {
  serialize: (instance: T, context: ShapeContext) => unknown;
  deserialize: (body: InstanceBody, instance: T, context: ShapeContext) => void;
  inline?: boolean;
  lazy?: boolean;
}

export interface Shape extends ShapeDefinition {
  inline: boolean;
  lazy: boolean;
  inlineIncremental: boolean;
  lazyIncremental: boolean;
  serializeIncremental?: IncrementalDefinition["serialize"] | undefined;
  deserializeIncremental?: IncrementalDefinition["deserialize"] | undefined;
}

interface Entry {
  readonly tag: number;
  readonly type: Class;
  readonly shape: Shape;
}

/** The classes whose instances a stream can contain, by their tag. */
export class ShapeRegistry {
  readonly #byClass = new Map<Class, Entry>();
  readonly #byTag = new Map<number, Entry>();

  /** Returns a copy to which further classes can be added. */
  produce(): ShapeRegistry {
    const copy = new ShapeRegistry();
    for (const entry of this.#byTag.values()) copy.#add(entry);
    return copy;
  }

  /** Adds a class. Without `shape`, it uses that of its nearest registered superclass. */
  register<T>(tag: number, type: Class<T>, shape?: ShapeDefinition<T>, incremental?: IncrementalDefinition<T>): void {
    const { name } = type;
    if (!Number.isInteger(tag) || tag < 0) {
      throw new SdrfError("Invalid tag: {tag}. Must be a non-negative integer.", { tag });
    }
    const [sameTag, sameClass] = [this.#byTag.get(tag), this.#byClass.get(type)];
    if (sameTag) {
      throw new SdrfError("Duplicate tag: {tag}. Already registered for {name}.", { tag, name: sameTag.type.name });
    }
    if (sameClass) {
      throw new SdrfError("Duplicate constructor: {name}. Already registered with tag {tag}.", {
        name,
        tag: sameClass.tag,
      });
    }
    this.#add({ tag, type, shape: shape ? shapeOf(shape, incremental) : this.#inheritedShape(type) });
  }

  hasClass(type: Class): boolean {
    return this.#byClass.has(type);
  }

  getTag(type: Class): number {
    return this.#entryOf(type).tag;
  }

  getShape(type: Class): Shape {
    return this.#entryOf(type).shape;
  }

  getCtorByTag(tag: number): Class {
    return this.#entryWith(tag).type;
  }

  getShapeByTag(tag: number): Shape {
    return this.#entryWith(tag).shape;
  }

  #add(entry: Entry): void {
    this.#byClass.set(entry.type, entry);
    this.#byTag.set(entry.tag, entry);
  }

  #entryOf(type: Class): Entry {
    const entry = this.#byClass.get(type);
    if (!entry) throw new SdrfError("Class {name} is not registered.", { name: type.name });
    return entry;
  }

  #entryWith(tag: number): Entry {
    const entry = this.#byTag.get(tag);
    if (!entry) throw new SdrfError("No class registered with tag {tag}.", { tag });
    return entry;
  }

  #inheritedShape(type: Class): Shape {
    for (let parent = Object.getPrototypeOf(type); parent; parent = Object.getPrototypeOf(parent)) {
      const entry = this.#byClass.get(parent);
      if (entry) return entry.shape;
    }
    throw new SdrfError(
      "No shape provided for {name} and no registered ancestor with shape found in prototype chain.",
      { name: type.name },
    );
  }
}

function shapeOf(definition: ShapeDefinition, incremental: IncrementalDefinition | undefined): Shape {
  const { inline = false, lazy = false } = definition;
  const { inline: inlineIncremental = inline, lazy: lazyIncremental = lazy } = incremental ?? {};
  if (lazy && !definition.createEmpty) {
    throw new SdrfError("Lazy inline shape requires createEmpty: the instance must exist before the body is decoded.");
  }
  if (lazy && !inline) throw new SdrfError("Lazy shape must be inline: the body is delivered value by value.");
  if (lazyIncremental && !inlineIncremental) {
    throw new SdrfError("Lazy incremental pair must be inline: the section is delivered value by value.");
  }
  return {
    ...definition,
    inline,
    lazy,
    inlineIncremental,
    lazyIncremental,
    serializeIncremental: incremental?.serialize,
    deserializeIncremental: incremental?.deserialize,
  };
}
