/*
 * Assembles values from parts that arrive one at a time, with one class per kind of value. `take`
 * adds a part and returns `WAITING` until the value is complete. Records, sparse lists,
 * definitions, operands and texts complete within `take`, while the other kinds are completed by
 * `end`. The live variants store nothing themselves and push each part to a reader. Every object
 * holds the state of a single value, so each value needs its own.
 */
import { bytesOf } from "../frames/binary.ts";
import { Marker } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import { HANDED_OVER, OpenValue, WAITING } from "./OpenValue.ts";
import type { RawReader } from "./RawReader.ts";
import type { SeqReader } from "./SeqReader.ts";

export class OpenList extends OpenValue {
  readonly value: unknown[] = [];

  take(value: unknown) {
    this.value.push(value);
    return WAITING;
  }

  override end(): unknown {
    return this.value;
  }
}

/** A sequence that isn't read as it arrives. */
export class OpenSequence extends OpenList {
  /**
   * Returns an iterator over the collected array, so the values can be consumed only once.
   */
  override end() {
    return this.value.values();
  }
}

export class OpenSet extends OpenValue {
  readonly value = new Set<unknown>();

  take(value: unknown) {
    this.value.add(value);
    return WAITING;
  }

  override end() {
    return this.value;
  }
}

export class OpenRecord extends OpenValue {
  readonly value: Record<string, unknown> = {};
  override takesToken = true;
  #key = "";

  take(part: unknown) {
    // Keys and values alternate, and `takesToken` is true while a key is expected. For "a", 1,
    // End, the first part becomes the key, the second is stored under it, and End completes the
    // record.
    if (this.takesToken) {
      // Has to precede the type check, because markers are numbers and would otherwise be accepted
      // as keys.
      if (part === Marker.End) return this.value;
      if (typeof part !== "string" && typeof part !== "number") {
        throw new SdrfError("The key of a record must be text, got {kind}", { kind: typeof part });
      }
      this.#key = String(part);
    } else if (this.#key === "__proto__") {
      // An assignment would change the prototype of the record.
      Object.defineProperty(this.value, this.#key, {
        value: part,
        configurable: true,
        enumerable: true,
        writable: true,
      });
    } else this.value[this.#key] = part;
    this.takesToken = !this.takesToken;
    return WAITING;
  }
}

export class OpenMap extends OpenValue {
  readonly value = new Map<unknown, unknown>();
  /**
   * A separate flag is needed because `undefined` is a possible key.
   */
  #hasKey = false;
  #key: unknown;

  take(part: unknown) {
    if (this.#hasKey) this.value.set(this.#key, part);
    else this.#key = part;
    this.#hasKey = !this.#hasKey;
    return WAITING;
  }

  override end() {
    // A map is complete only after a whole pair. With a key still waiting for its value, the
    // inherited `end` decides the result.
    return this.#hasKey ? super.end() : this.value;
  }
}

/** An array with a given length and only some elements, each preceded by its index. */
export class OpenSparseList extends OpenValue {
  override takesToken = true;
  readonly #value: unknown[] = [];
  #hasLength = false;
  #index = 0;

  constructor(private readonly onBegin: (list: unknown[]) => void) {
    super();
  }

  take(part: unknown) {
    // The parts 5, 1, "x", End give an array of length 5 in which only index 1 exists: 5 sets the
    // length, 1 selects the index, "x" is stored there, and End returns the array.
    if (!this.takesToken) {
      this.#value[this.#index] = part;
      this.takesToken = true;
    } else if (!this.#hasLength) this.#begin(part);
    else if (part === Marker.End) return this.#value;
    else {
      // The index must be below the declared length, so that storing an element never extends the
      // array.
      if (!isIndex(part, this.#value.length)) {
        throw new SdrfError("No index of a list of length {length}: {index}", {
          length: this.#value.length,
          index: part,
        });
      }
      this.#index = part;
      this.takesToken = false;
    }
    return WAITING;
  }

  #begin(length: unknown): void {
    // The bound is exclusive, so the greatest length is 2 ** 32 - 1, the maximum of a JavaScript
    // array. Zero is allowed, and then only End can follow.
    if (!isIndex(length, 2 ** 32)) throw new SdrfError("No length of a list: {length}", { length });
    // After this, the engine stores only the existing elements, so that a few tokens can't allocate all memory.
    this.#value.length = 2 ** 32 - 1;
    this.#value.length = length;
    this.#hasLength = true;
    this.onBegin(this.#value);
  }
}

/** A value that can be referred to by its position after it is complete. */
export class OpenDefinition extends OpenValue {
  constructor(private readonly define: (value: unknown) => void) {
    super();
  }

  take(value: unknown) {
    this.define(value);
    return value;
  }
}

/** A value that a function creates from the next tokens. The number of its parameters is the number of tokens. */
export class OpenOperands extends OpenValue {
  override takesToken = true;
  readonly #operands: unknown[] = [];

  constructor(private readonly make: (...operands: unknown[]) => unknown) {
    super();
  }

  take(operand: unknown) {
    // `push` returns the new number of operands. With a function of two parameters, the first
    // operand gives 1 and waits; the second gives 2 and calls it. Parameters with defaults and
    // rest parameters don't count in `length`.
    return this.#operands.push(operand) < this.make.length ? WAITING : this.make(...this.#operands);
  }
}

/** A string that is split into several tokens. */
export class OpenText extends OpenValue {
  override takesToken = true;
  #text = "";
  #partsLeft: number | undefined;

  take(part: unknown) {
    // The first part is the number of strings that follow: 2, "ab", "cd" gives "abcd". With 0, the
    // text is complete at once and empty.
    if (this.#partsLeft === undefined) {
      if (!isIndex(part, Number.POSITIVE_INFINITY))
        throw new SdrfError("No number of parts of a text: {part}", { part });
      this.#partsLeft = part;
    } else {
      if (typeof part !== "string")
        throw new SdrfError("A part of a text must be text, got {kind}", { kind: typeof part });
      this.#text += part;
      this.#partsLeft--;
    }
    return this.#partsLeft ? WAITING : this.#text;
  }
}

export class OpenBytes extends OpenValue {
  readonly #chunks: Uint8Array[] = [];

  take(chunk: unknown) {
    this.#chunks.push(bytesOf(chunk));
    return WAITING;
  }

  override end() {
    // Adds up the lengths first, so that the result is allocated once. Chunks of 3 and 2 bytes
    // give 5 bytes, copied to offsets 0 and 3; without chunks the result is empty.
    const joined = new Uint8Array(this.#chunks.reduce((length, chunk) => length + chunk.length, 0));
    let at = 0;
    for (const chunk of this.#chunks) {
      joined.set(chunk, at);
      at += chunk.length;
    }
    return joined;
  }
}

/** A sequence that is read as it arrives. */
export class LiveSequence extends OpenValue {
  constructor(
    override readonly reader: SeqReader,
    private readonly isRoot: boolean,
  ) {
    super();
  }

  take(value: unknown) {
    this.reader.pushValue(value);
    return WAITING;
  }

  override end() {
    this.reader.finish();
    // The root has no enclosing value, so its reader is the result itself. Elsewhere, the symbol
    // takes the place of the reader.
    return this.isRoot ? this.reader : HANDED_OVER;
  }
}

/** Bytes that are read as they arrive. */
export class LiveBytes extends OpenValue {
  constructor(
    private readonly bytes: RawReader,
    private readonly isRoot: boolean,
  ) {
    super();
  }

  take(chunk: unknown) {
    this.bytes.pushChunk(chunk);
    return WAITING;
  }

  override end() {
    this.bytes.finish();
    return this.isRoot ? this.bytes : HANDED_OVER;
  }
}

function isIndex(value: unknown, length: number): value is number {
  // `Number.isInteger` is false for anything but a number, and for fractions, NaN and infinity, so
  // the casts after it hold.
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) < length;
}
