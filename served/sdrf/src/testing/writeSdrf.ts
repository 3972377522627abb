/*
 * Turns values, frames and pictures into the tokens and bytes that the readers take in, and can
 * deliver the bytes as a stream cut at chosen places. A value is walked twice: `repeatedIn` first
 * collects the objects that occur again, then `TokenWriter` recurses through `write` and appends
 * to one flat token array. The first walk must be finished before the second starts, because the
 * marker that makes an object available for references stands in front of its own tokens.
 */
import { type Frame, jsonLinesCodec } from "../frames/jsonLinesCodec.ts";
import { Marker } from "../frames/markers.ts";
import { ShapeRegistry } from "../values/ShapeRegistry.ts";

/**
 * The index in this list is written as the subtype, so the order is part of the format: a
 * `Uint8Array` is written as 1, a `DataView` as 12.
 */
const SUBTYPES = [
  ArrayBuffer,
  Uint8Array,
  Int8Array,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  Uint8ClampedArray,
  DataView,
];

/** The length above which a string is written in several parts. */
const PART = 1000;

/** Writes a value as tokens. Only used by tests, because the application only reads streams. */
export function writeTokens(value: unknown, registry = new ShapeRegistry()): unknown[] {
  return new TokenWriter(registry, repeatedIn(value)).write(value);
}

/** Writes frames like a server. */
export function writeLines(frames: Frame[]): Uint8Array {
  return new TextEncoder().encode(`${jsonLinesCodec.joinValues(frames.map(jsonLinesCodec.encode))}\n`);
}

/** Writes pictures as a server embeds them in a snapshot, with one frame for each. Also returns their media types. */
export async function writeAssetCollection(assets: Blob[]): Promise<{ stream: Uint8Array; types: object }> {
  const frames: unknown[][] = [[Marker.Sequence]];
  for (const [index, asset] of assets.entries()) {
    frames.push([`-2:${index + 1}`, new Uint8Array(await asset.arrayBuffer())]);
  }
  // The keys must match the identifiers of the frames above, which count from 1.
  const types = Object.fromEntries(assets.map(({ type }, index) => [`-2:${index + 1}`, [type, ""]]));
  return { stream: writeLines([...frames, [Marker.End]]), types };
}

/** Returns a stream that delivers bytes in pieces of the given sizes, and the rest in one piece. */
export function createByteStream(bytes: Uint8Array, sizes: Iterable<number> = []): ReadableStream<Uint8Array> {
  // Ten bytes with the sizes 3 and 4 arrive as pieces of 3, 4 and 3 bytes. The pieces are views of
  // `bytes`, not copies.
  const pieces = (function* () {
    let at = 0;
    for (const size of sizes) {
      if (at >= bytes.length) return;
      yield bytes.subarray(at, at + size);
      at += size;
    }
    if (at < bytes.length) yield bytes.subarray(at);
  })();
  return new ReadableStream({
    pull(controller) {
      const { done, value } = pieces.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
  });
}

class TokenWriter {
  readonly #tokens: unknown[] = [];
  /**
   * Maps each repeated object to the index of its definition marker in `#tokens`, which is what a
   * reference to it contains.
   */
  readonly #positions = new Map<object, number>();

  constructor(
    private readonly registry: ShapeRegistry,
    private readonly repeated: Set<object>,
  ) {}

  write(value: unknown): unknown[] {
    if (typeof value !== "object" || value === null) this.#writePlain(value);
    else if (this.#positions.has(value)) this.#tokens.push(Marker.Reference, this.#positions.get(value));
    else {
      // `push` returns the new length, so one less is the index of the marker. The position must
      // be known before the content is written, so that an object that contains itself ends in a
      // reference instead of endless recursion: a list with only itself becomes Definition, List,
      // Reference, 0, End.
      if (this.repeated.has(value)) this.#positions.set(value, this.#tokens.push(Marker.Definition) - 1);
      this.#writeObject(value);
    }
    return this.#tokens;
  }

  /**
   * Negative numbers are split into a marker and their magnitude, so -5 becomes Negative, 5. The
   * special numbers are checked before the sign, because `-0 < 0` is false and -0 would be written
   * as a plain 0.
   */
  #writePlain(value: unknown): void {
    const tokens = this.#tokens;
    if (value === undefined) tokens.push(Marker.Absent);
    else if (typeof value === "bigint") tokens.push(Marker.BigInteger, String(value));
    else if (typeof value === "string" && value.length >= PART) {
      // `[^]` also matches line breaks, which `.` would leave out. A string of 2500 characters
      // gives a count of 3 and parts of 1000, 1000 and 500.
      const parts = value.match(new RegExp(`[^]{1,${PART}}`, "g"))!;
      tokens.push(Marker.LongText, parts.length, ...parts);
    } else if (typeof value !== "number") tokens.push(value);
    else if (Number.isNaN(value)) tokens.push(Marker.NotANumber);
    else if (Object.is(value, -0)) tokens.push(Marker.NegativeZero);
    else if (!Number.isFinite(value)) tokens.push(value > 0 ? Marker.Infinity : Marker.NegativeInfinity);
    else if (value < 0) tokens.push(Marker.Negative, -value);
    else tokens.push(value);
  }

  #writeObject(value: object): void {
    const subtype = SUBTYPES.findIndex((type) => value instanceof type);
    if (subtype >= 0) this.#tokens.push(Marker.Binary, subtype, bytesIn(value as ArrayBuffer | ArrayBufferView));
    else if (value instanceof Date) this.#tokens.push(Marker.Date, value.getTime());
    else if (value instanceof RegExp) this.#tokens.push(Marker.Pattern, value.source, value.flags);
    else if (value instanceof Map) this.#writeAll(Marker.Map, [...value].flat());
    else if (value instanceof Set) this.#writeAll(Marker.Set, value);
    else if (!Array.isArray(value)) this.#writeRecord(value);
    else if (Object.keys(value).length === value.length) this.#writeAll(Marker.List, value);
    else {
      // `forEach` skips the holes, so each element needs its index: `[1, , 3]` becomes SparseList,
      // 3, 0, 1, 2, 3, End. An element that is explicitly `undefined` isn't a hole and is written
      // as Absent.
      this.#tokens.push(Marker.SparseList, value.length);
      value.forEach((element, index) => {
        this.#tokens.push(index);
        this.write(element);
      });
      this.#tokens.push(Marker.End);
    }
  }

  #writeRecord(value: object): void {
    const type = value.constructor as new () => object;
    if (this.registry.hasClass(type)) {
      this.#writeInstance(type, value);
      return;
    }
    this.#tokens.push(Marker.Record);
    for (const [key, part] of Object.entries(value)) {
      this.#tokens.push(key);
      this.write(part);
    }
    this.#tokens.push(Marker.End);
  }

  #writeInstance(type: new () => object, instance: object): void {
    const shape = this.registry.getShape(type);
    // An inline body is written as separate values without a list around them, because
    // `InstanceBuilder` collects them up to the next marker. Any other body is a single value.
    const writeSection = (body: unknown, isInline: boolean) => {
      for (const value of isInline ? (body as unknown[]) : [body]) this.write(value);
    };
    this.#tokens.push(Marker.Instance, this.registry.getTag(type));
    // The arguments come before the body, since the instance has to be created from them before it
    // can be filled. They have their own end marker, apart from the one that ends the instance.
    if (shape.serializeCtorArgs) this.#writeAll(Marker.Arguments, shape.serializeCtorArgs(instance, {}));
    writeSection(shape.serialize(instance, {}), shape.inline);
    if (shape.serializeIncremental) {
      this.#tokens.push(Marker.Incremental);
      writeSection(shape.serializeIncremental(instance, {}), shape.inlineIncremental);
    }
    this.#tokens.push(Marker.End);
  }

  #writeAll(marker: Marker, values: Iterable<unknown>): void {
    this.#tokens.push(marker);
    for (const value of values) this.write(value);
    this.#tokens.push(Marker.End);
  }
}

function bytesIn(value: ArrayBuffer | ArrayBufferView): Uint8Array {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  // The offset and length limit the result to the part of the buffer that the view covers.
  return new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
}

/** Returns the objects that occur more than once in a value, including those that contain themselves. */
function repeatedIn(value: unknown, seen = new Set<object>(), repeated = new Set<object>()): Set<object> {
  // Views aren't searched, as `Object.values` would list each of their elements. They also never
  // count as repeated, so a shared one is written in full at each place.
  if (typeof value !== "object" || value === null || ArrayBuffer.isView(value)) return repeated;
  // Stopping at the second encounter also ends the recursion for cycles.
  if (seen.has(value)) return repeated.add(value);
  seen.add(value);
  const parts = value instanceof Map ? [...value].flat() : value instanceof Set ? value : Object.values(value);
  for (const part of parts) repeatedIn(part, seen, repeated);
  return repeated;
}
