const OVERLOAD = "RegistryOverloadMark";

/** A marker for a component that extends the one it replaces. */
interface RegistryOverloadMark<Entity> {
  readonly $symbol: typeof OVERLOAD;
  readonly overload: (base: Entity) => Entity;
}

type Entry<Entity> = Entity | RegistryOverloadMark<Entity>;

/**
 * The parts of a block that can be replaced by the component around it:
 *
 *     new Registry({ id: "Popup2" }).set("Tail", Tail).extends("Tail", withShadow)
 */
export class Registry<Entity = unknown> {
  readonly id: string;
  /** Whether outer registries may replace the parts of this one. */
  readonly overridable: boolean;
  readonly #entities: Record<string, Entry<Entity>> = {};

  constructor({ id, overridable = true }: { readonly id: string; readonly overridable?: boolean }) {
    this.id = id;
    this.overridable = overridable;
  }

  set(key: string, entity: Entry<Entity>): this {
    this.#entities[key] = entity;
    return this;
  }

  /** Adds a function that extends the part with the same name. */
  extends(key: string, overload: (base: Entity) => Entity): this {
    return this.set(key, { $symbol: OVERLOAD, overload });
  }

  fill(entities: Readonly<Record<string, Entry<Entity>>>): this {
    Object.assign(this.#entities, entities);
    return this;
  }

  get(key: string): Entry<Entity> | undefined {
    return this.#entities[key];
  }

  /** Returns all parts. The object is updated when further parts are set. */
  snapshot(): Readonly<Record<string, Entry<Entity>>> {
    return this.#entities;
  }

  /** Returns a new registry in which the parts of `other` take precedence. */
  merge(other?: Registry<Entity>): Registry<Entity> {
    const merged = new Registry<Entity>(this).fill(this.#entities);
    for (const [key, entity] of Object.entries(other?.snapshot() ?? {})) {
      merged.set(key, this.mergeEntities(merged.get(key), entity));
    }
    return merged;
  }

  mergeEntities(base: Entry<Entity> | undefined, overriding: Entry<Entity>): Entry<Entity> {
    if (base === undefined || !isOverload(overriding)) return overriding;
    if (!isOverload(base)) return overriding.overload(base);
    return { $symbol: OVERLOAD, overload: (entity) => overriding.overload(base.overload(entity)) };
  }
}

function isOverload<Entity>(entity: Entry<Entity>): entity is RegistryOverloadMark<Entity> {
  return (entity as Partial<RegistryOverloadMark<Entity>> | null)?.$symbol === OVERLOAD;
}
