/*
 * Tests decoding at two levels: `decode` pushes frames straight into an `SdrfDecoder`, while
 * `readSdrfStream` also covers bytes, lines and cancellation. Values are mostly written by
 * `writeTokens` and must come back equal. Malformed input is written by hand as tokens, where
 * negative numbers are the values of `Marker`. The last group registers classes and checks that
 * their instances, including cyclic ones, are restored.
 */
import fc from "fast-check";
import { describe, expect, it } from "vitest";
import { jsonLinesCodec } from "./frames/jsonLinesCodec.ts";
import { readSdrfStream } from "./readSdrfStream.ts";
import { SdrfDecoder } from "./SdrfDecoder.ts";
import { errorMessageOf } from "./testing/errorMessageOf.ts";
import { createByteStream, writeLines, writeTokens } from "./testing/writeSdrf.ts";
import type { SeqReader } from "./values/SeqReader.ts";
import { type IncrementalDefinition, type ShapeDefinition, ShapeRegistry } from "./values/ShapeRegistry.ts";

function decode(frames: unknown[][], registry?: ShapeRegistry, onReady?: (root: unknown) => void): unknown {
  const decoder = new SdrfDecoder(registry, { onReady });
  for (const frame of frames) decoder.push(frame);
  // Without this check, a truncated value would go unnoticed and `decoder.value` would be returned
  // as it stands.
  decoder.assertComplete();
  return decoder.value;
}

/**
 * Cuts a list into pieces of the given sizes, with any rest as the last piece. Three items with
 * sizes 2 and 5 give pieces of 2 and 1. Empty pieces are dropped, because the decoder rejects even
 * an empty frame after the value is complete.
 */
function cut<T>(list: T[], sizes: number[]): T[][] {
  let at = 0;
  const pieces = sizes.map((size) => list.slice(at, (at += size)));
  return at < list.length ? [...pieces, list.slice(at)] : pieces.filter((piece) => piece.length);
}

describe("a stream of tokens", () => {
  it("is decoded to the original value wherever frames and bytes are split", async () => {
    const anything = fc.anything({
      withBigInt: true,
      withDate: true,
      withMap: true,
      withSet: true,
      withTypedArray: true,
      withSparseArray: true,
      maxDepth: 4,
    });
    const sizes = fc.array(fc.integer({ min: 1, max: 9 }), { maxLength: 30 });
    await fc.assert(
      fc.asyncProperty(
        anything,
        fc.string({ maxLength: 3000, unit: "binary" }),
        sizes,
        sizes,
        async (part, text, frames, bytes) => {
          // `part` appears repeatedly to test shared references, and -1.5 must not be taken for a
          // marker.
          const value: unknown[] = [part, text, part, /[а-я]+/giu, -1.5];
          // The list now contains itself, so the decoder has to refer to a list that is still
          // being filled.
          value.push(value, new Map([[part, { part }]]));
          // `frames` splits the tokens and `bytes` the encoded text, so a cut can also fall inside
          // a character of several bytes.
          const stream = createByteStream(writeLines(cut(writeTokens(value), frames)), bytes);
          expect(await readSdrfStream(stream)).toStrictEqual(value);
        },
      ),
    );
  });

  it("preserves long strings at any position", () => {
    const long = "Ж".repeat(100_000);
    // The first frame has its long strings cut out by `parseFrame`. In the second, an escaped
    // quote makes `cutLongTexts` return the whole line. In the third, the 150,000 characters of
    // numbers between two quotes look like a long string; the piece before them then ends inside
    // "a", fails to parse, and the line is parsed as a whole.
    const frames = [
      [-1, long, "short", long, -3],
      [-1, 1, [long, { long }], `${long}"\\`, long, -3],
      [-1, "a", ...Array<number>(50_000).fill(12), long, "b", -3],
    ];
    for (const frame of frames) expect(jsonLinesCodec.decode(JSON.stringify(frame))).toEqual(frame);
    // Cutting out the string must not hide errors next to it. For example, `[1` before the string
    // is parsed as `[1null]`, which fails, and so does the whole line afterwards.
    for (const line of [`[1"${long}"]`, `["${long}"1]`, `["${long}",]`, `["${long}`, `["${long}"],[1]`]) {
      expect(() => jsonLinesCodec.decode(line)).toThrow(SyntaxError);
    }
  });

  it("can have more levels than the call stack allows", () => {
    const depth = 50_000;
    // The first frame opens 50,000 lists and the second closes them, so a decoder that calls
    // itself for each level would overflow the stack.
    let value = decode([Array(depth).fill(-1), Array(depth).fill(-3)]);
    // Unwraps in a loop, down to the innermost list, because a comparison of the whole value could
    // overflow the stack itself.
    for (let level = 1; level < depth; level++) value = (value as unknown[])[0];
    expect(value).toEqual([]);
    expect(decode([[...Array(depth).fill(-10), 7]])).toBe(7);
  });

  it("can't change the prototype of a record", () => {
    const record = decode([[-2, "__proto__", -2, "isAdmin", true, -3, "constructor", 1, -3]]) as Record<
      string,
      unknown
    >;
    // Plain assignment to `__proto__` would replace the prototype, and `isAdmin` would be
    // inherited as true. The key has to become an own property.
    expect(Object.getPrototypeOf(record)).toBe(Object.prototype);
    expect(Object.keys(record)).toEqual(["__proto__", "constructor"]);
    expect(record.isAdmin).toBeUndefined();
  });

  it("has sequences and bytes inside an array that are complete when they are returned", () => {
    // The sequence goes on across the frame boundary. The two base64 strings are decoded
    // separately, to 0, 1 and 2, and joined to one array.
    const [values, bytes] = decode(
      [
        [-1, -23, 1, 2],
        [-3, -24, "AAE=", "Ag==", -3, -3],
      ],
      undefined,
      () => {},
    ) as any[];
    expect([...values]).toEqual([1, 2]);
    expect(bytes).toEqual(new Uint8Array([0, 1, 2]));
  });

  // Messages are compared in full. Some rows test limits: binary types end at 12, and a list of
  // length 3 has the indexes 0 to 2. A bare -1.5 is rejected because a negative number is read as
  // a marker.
  it.each<[string, unknown[][]]>([
    ["Unexpected end of token stream", [[-1, 1]]],
    ["Unexpected end of token stream", [[-10]]],
    ["Unexpected end of token stream", []],
    [
      "SDRF chunk carries 1 token(s) past the end of the value; a chunk must not cross a value boundary (its tail would be dropped silently)",
      [[1, 2]],
    ],
    ["sdrf: trailing frame after the value was completed", [[1], [2]]],
    ["Unknown flat marker: -99", [[-99]]],
    ["Unknown flat marker: -1.5", [[-1.5]]],
    ["Unknown BinSubType: 13", [[-7, 13, "AAE="]]],
    ["FM_BIN payload must be bytes or a base64 string, got null", [[-7, 1, null]]],
    ["No class registered with tag 5.", [[-12, 5]]],
    ["Unexpected Symbol(FM_END) in the stream", [[-3]]],
    ["Unexpected Symbol(FM_END) in the stream", [[-2, "key", -3]]],
    ["Unexpected Symbol(FM_END) in the stream", [[-4, "key", -3]]],
    ["Unexpected Symbol(FM_INC) in the stream", [[-1, -21]]],
    ["The key of a record must be text, got object", [[-2, ["key"], 1, -3]]],
    ["No index of a list of length 3: 3", [[-6, 3, 3, "x", -3]]],
    ["No index of a list of length 3: __proto__", [[-6, 3, "__proto__", [], -3]]],
    ["No index of a list of length 3: 1.5", [[-6, 3, 1.5, "x", -3]]],
    ["No length of a list: -1", [[-6, -1, -3]]],
    ["No number of parts of a text: 1.5", [[-20, 1.5, "a", "b"]]],
    ["A frame must be a list of tokens, got object", [{} as unknown[]]],
  ])("is rejected if it is malformed: %s", (message, frames) => {
    expect(errorMessageOf(() => decode(frames))).toBe(message);
  });
});

describe("a stream of bytes", () => {
  it("is rejected if it is truncated or isn't valid text", async () => {
    const whole = writeLines([
      [-1, "текст"],
      ["ещё", -3],
    ]);
    // The last byte is the final line break, which isn't required: `splitLines` passes on the rest
    // when the stream ends.
    expect(await readSdrfStream(createByteStream(whole.subarray(0, -1)))).toEqual(["текст", "ещё"]);
    // Shorter streams end inside a character, inside a line, or between frames. The last kind is
    // valid JSON so far and is caught by `assertComplete`.
    for (let length = 0; length < whole.length - 1; length++) {
      await expect(readSdrfStream(createByteStream(whole.subarray(0, length))), `${length} bytes`).rejects.toThrow();
    }
    // The byte 0xff never occurs in UTF-8. A decoder that isn't `fatal` would replace it, and the
    // line would be accepted.
    await expect(readSdrfStream(createByteStream(new Uint8Array([0x5b, 0x22, 0xff, 0x22, 0x5d])))).rejects.toThrow(
      TypeError,
    );
  });

  it("is cancelled if it fails, is malformed or its reader is aborted", async () => {
    const canceled: unknown[] = [];
    // Delivers one line and then stays open, so that reading can end only by an error or an abort.
    const silent = (first = "[-1]\n") =>
      new ReadableStream<Uint8Array>({
        start: (controller) => controller.enqueue(new TextEncoder().encode(first)),
        cancel: (reason) => void canceled.push(reason),
      });
    const failing = new ReadableStream<Uint8Array>({ pull: (controller) => controller.error(new Error("offline")) });
    await expect(readSdrfStream(failing)).rejects.toThrow("offline");

    await expect(readSdrfStream(silent("[-99]\n"))).rejects.toThrow("Unknown flat marker");
    const early = AbortSignal.abort(new Error("too late"));
    await expect(readSdrfStream(silent(), { signal: early })).rejects.toThrow("too late");
    // Without `afterStep`, the abort interrupts the wait for the next line; with it, the wait for
    // a promise that never settles.
    for (const afterStep of [undefined, () => new Promise(() => {})]) {
      const controller = new AbortController();
      const reading = readSdrfStream(silent(), { signal: controller.signal, afterStep });
      setTimeout(() => controller.abort(new Error("closed")), 5);
      await expect(reading).rejects.toThrow("closed");
    }
    // The malformed stream, the early abort and the two later ones make 4. The failing stream has
    // no `cancel` to record. Polling is needed because `readSdrfStream` doesn't wait for the
    // cancellation.
    await expect.poll(() => canceled.length).toBe(4);
  });
});

describe("instances of classes", () => {
  class Shelf {
    books: unknown[] = [];
    notes: unknown[] = [];
    constructor(readonly name = "") {}
  }
  type Values = Iterable<unknown>;
  const { serialize, createEmpty } = {
    serialize: (shelf: Shelf) => shelf.books,
    createEmpty: (_: unknown, values?: unknown[]) => new Shelf(...((values ?? []) as [string?])),
  };
  const serializeCtorArgs = (shelf: Shelf) => [shelf.name];
  // Takes the values together, whereas `read` below gets a `SeqReader` and adds them one by one as
  // they arrive.
  const fill = (key: "books" | "notes") => (values: Values, shelf: Shelf) => void shelf[key].push(...values);
  const read = (key: "books" | "notes") => (reader: SeqReader, shelf: Shelf) =>
    reader.forEach((value) => shelf[key].push(value)).walk();
  const notes = (shelf: Shelf) => shelf.notes;

  it.each<[string, ShapeDefinition, IncrementalDefinition]>([
    ["plain", { serialize, createEmpty, deserialize: fill("books") }, { serialize: notes, deserialize: fill("notes") }],
    [
      "inline",
      { serialize, createEmpty, serializeCtorArgs, inline: true, deserialize: fill("books") },
      { serialize: notes, deserialize: fill("notes") },
    ],
    [
      "lazy",
      { serialize, createEmpty, serializeCtorArgs, inline: true, lazy: true, deserialize: read("books") },
      { serialize: notes, deserialize: read("notes") },
    ],
  ])("are restored from a %s shape, even if they contain themselves", (kind, shape, incremental) => {
    const registry = new ShapeRegistry();
    registry.register(3, Shelf, shape, incremental);
    // The plain shape has no `serializeCtorArgs`, so a name would be lost and the copy would
    // differ.
    const shelf = new Shelf(kind === "plain" ? "" : "upper");
    shelf.books.push("Война и мир", shelf, -5);
    shelf.notes.push(["read"], shelf);
    let root: unknown;
    // With one token per frame, decoding has to pause and resume at every possible place.
    const tokens = writeTokens(shelf, registry).map((token) => [token]);
    const copy = decode(tokens, registry, (ready) => {
      root = ready;
    });
    expect(copy).toStrictEqual(shelf);
    // The object given to `onReady` must be the one that is filled, or references to it would
    // point to another shelf.
    expect(copy).toBe(root);
    // Swaps the marker of the incremental part for that of constructor arguments, which isn't
    // allowed in its place.
    expect(() => decode([tokens.flat().map((token) => (token === -21 ? -22 : token))], registry)).toThrow();
  });

  it("are created by the shape if it has no createEmpty, and a subclass inherits the shape", () => {
    class Point {
      constructor(readonly x: number) {}
    }
    class Dot extends Point {}
    const registry = new ShapeRegistry();
    // `type` is the class to create. Using `Point` here instead would turn a `Dot` into a `Point`,
    // which `toStrictEqual` notices.
    registry.register(0, Point, { serialize: ({ x }) => x, deserialize: (x, type) => new type(x) });
    const extended = registry.produce();
    // `Dot` has no shape of its own and takes that of `Point`, which is registered in the registry
    // that `extended` was produced from.
    extended.register(1, Dot);
    const dot = new Dot(4);
    const copies = decode([writeTokens([dot, dot], extended)], extended) as Dot[];
    expect(copies).toStrictEqual([dot, dot]);
    // The same dot was written twice, so it must be restored as one object.
    expect(copies[0]).toBe(copies[1]);
    expect(registry.hasClass(Dot)).toBe(false);
    expect(errorMessageOf(() => extended.register(1, Shelf))).toBe("Duplicate tag: 1. Already registered for Dot.");
  });
});
