import { ARGUMENTS_MARKER, END_MARKER, INCREMENTAL_MARKER, Marker } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import { SeqReader } from "./SeqReader.ts";
import type { ShapeContext, ShapeRegistry } from "./ShapeRegistry.ts";
import { INCOMPLETE, unexpectedMarker, ValueBuilder } from "./ValueBuilder.ts";

/**
 * The next part that an instance expects: an unchanged token, a value or the marker of a section, or all values up to
 * the next marker, which are added to the array or reader.
 */
type ExpectedPart = "token" | "value" | unknown[] | SeqReader;
type Steps<T> = Generator<ExpectedPart, T, unknown>;

/** The connection of an instance to the rest of the stream. */
export interface InstanceLink {
  readonly isReferenced: boolean;
  /** Makes the instance available for references to it. */
  define(instance: unknown): void;
  /** Passes the instance to `onReady` if it is the root. */
  offer(instance: unknown): void;
}

/** Builds an instance of a registered class. Its shape describes the format. */
export class InstanceBuilder extends ValueBuilder {
  override reader: SeqReader | undefined = undefined;
  readonly #steps: Steps<unknown>;
  #values: unknown[] | undefined;

  constructor(registry: ShapeRegistry, context: ShapeContext, place: InstanceLink) {
    super();
    this.#steps = readInstance(registry, context, place);
    this.#resume();
  }

  take(part: unknown) {
    if (this.reader) this.reader.pushValue(part);
    else if (this.#values) this.#values.push(part);
    else return this.#resume(part);
    return INCOMPLETE;
  }

  override close(mark: symbol) {
    return this.#resume(mark);
  }

  #resume(part?: unknown): unknown {
    const { done, value } = this.#steps.next(part);
    if (done) return value;
    this.takesToken = value === "token";
    this.reader = value instanceof SeqReader ? value : undefined;
    this.#values = Array.isArray(value) ? value : undefined;
    return INCOMPLETE;
  }
}

function* readInstance(registry: ShapeRegistry, context: ShapeContext, place: InstanceLink): Steps<unknown> {
  const tag = (yield "token") as number;
  const [type, shape] = [registry.getCtorByTag(tag), registry.getShapeByTag(tag)];
  let instance: unknown;

  const create = (values?: unknown[]) => {
    if (!shape.createEmpty) throw new SdrfError("Class {name} takes no constructor arguments.", { name: type.name });
    instance = shape.createEmpty(type, values, context);
    place.define(instance);
  };
  const fill = (body: unknown) => {
    if (instance === undefined && shape.createEmpty) create();
    if (instance !== undefined) shape.deserialize(body, instance, context);
    else {
      instance = shape.deserialize(body, type, context);
      place.define(instance);
    }
  };

  let mark: unknown;
  if (shape.lazy) {
    if (shape.serializeCtorArgs) {
      yield* readArgumentsMark();
      create(yield* readArguments());
    } else create();
    place.offer(instance);
    mark = yield* readLive(fill);
    if (mark === ARGUMENTS_MARKER) {
      throw new SdrfError("Lazy inline shape has no ctor-args, but the wire frame carries an FM_CTOR_ARGS section.");
    }
  } else if (shape.inline) {
    const values: unknown[] = [];
    const first = yield "value";
    if (first === ARGUMENTS_MARKER) {
      create(yield* readArguments());
      place.offer(instance);
    } else if (place.isReferenced && shape.createEmpty) create();
    if (first === END_MARKER || first === INCREMENTAL_MARKER) mark = first;
    else {
      if (first !== ARGUMENTS_MARKER) values.push(first);
      mark = yield values;
    }
    fill(values.values());
  } else {
    if (place.isReferenced && shape.createEmpty) create();
    fill(yield* readValue());
    mark = yield "value";
  }

  const update = shape.deserializeIncremental;
  if (mark === INCREMENTAL_MARKER && update) {
    place.offer(instance);
    if (shape.lazyIncremental) mark = yield* readLive((reader) => update(reader, instance, context));
    else if (shape.inlineIncremental) {
      const values: unknown[] = [];
      mark = yield values;
      update(values.values(), instance, context);
    } else {
      update(yield* readValue(), instance, context);
      mark = yield "value";
    }
  }
  if (mark !== END_MARKER) throw unexpectedMarker(typeof mark === "symbol" ? mark : "value");
  return instance;
}

function* readValue(): Steps<unknown> {
  const value = yield "value";
  if (typeof value === "symbol") throw unexpectedMarker(value);
  return value;
}

/**
 * Passes a reader for a section to a shape, which receives the values as they arrive. Returns the marker at the end of
 * the section.
 */
function* readLive(read: (reader: SeqReader) => void): Steps<unknown> {
  const reader = SeqReader.create();
  read(reader);
  const mark = yield reader;
  reader.finish();
  return mark;
}

function* readArgumentsMark(): Steps<void> {
  if ((yield "token") === Marker.Arguments) return;
  throw new SdrfError("Lazy inline shape declares ctor-args, but the wire frame has no FM_CTOR_ARGS section.");
}

function* readArguments(): Steps<unknown[]> {
  const values: unknown[] = [];
  const mark = yield values;
  if (mark !== END_MARKER) throw new SdrfError("ctor-args: unexpected {mark} before FM_END", { mark: String(mark) });
  return values;
}
