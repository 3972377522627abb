import { decodeBytes } from "../frames/binary.ts";
import { Marker } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import type { RawReader } from "./RawReader.ts";
import type { SeqReader } from "./SeqReader.ts";
import { DELIVERED, INCOMPLETE, ValueBuilder } from "./ValueBuilder.ts";

export class ListBuilder extends ValueBuilder {
  readonly value: unknown[] = [];

  take(value: unknown) {
    this.value.push(value);
    return INCOMPLETE;
  }

  override end(): unknown {
    return this.value;
  }
}

/** Builds a sequence that isn't read as it arrives. */
export class SequenceBuilder extends ListBuilder {
  override end() {
    return this.value.values();
  }
}

export class SetBuilder extends ValueBuilder {
  readonly value = new Set<unknown>();

  take(value: unknown) {
    this.value.add(value);
    return INCOMPLETE;
  }

  override end() {
    return this.value;
  }
}

export class RecordBuilder extends ValueBuilder {
  readonly value: Record<string, unknown> = {};
  override takesToken = true;
  #key = "";

  take(part: unknown) {
    if (this.takesToken) {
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
    return INCOMPLETE;
  }
}

export class MapBuilder extends ValueBuilder {
  readonly value = new Map<unknown, unknown>();
  #hasKey = false;
  #key: unknown;

  take(part: unknown) {
    if (this.#hasKey) this.value.set(this.#key, part);
    else this.#key = part;
    this.#hasKey = !this.#hasKey;
    return INCOMPLETE;
  }

  override end() {
    return this.#hasKey ? super.end() : this.value;
  }
}

/** Builds an array with a given length and only some elements, each preceded by its index. */
export class SparseListBuilder extends ValueBuilder {
  override takesToken = true;
  readonly #value: unknown[] = [];
  #hasLength = false;
  #index = 0;

  constructor(private readonly onBegin: (list: unknown[]) => void) {
    super();
  }

  take(part: unknown) {
    if (!this.takesToken) {
      this.#value[this.#index] = part;
      this.takesToken = true;
    } else if (!this.#hasLength) this.#begin(part);
    else if (part === Marker.End) return this.#value;
    else {
      if (!isIndex(part, this.#value.length)) {
        throw new SdrfError("No index of a list of length {length}: {index}", {
          length: this.#value.length,
          index: part,
        });
      }
      this.#index = part;
      this.takesToken = false;
    }
    return INCOMPLETE;
  }

  #begin(length: unknown): void {
    if (!isIndex(length, 2 ** 32)) throw new SdrfError("No length of a list: {length}", { length });
    // After this, the engine stores only the existing elements, so that a few tokens can't allocate all memory.
    this.#value.length = 2 ** 32 - 1;
    this.#value.length = length;
    this.#hasLength = true;
    this.onBegin(this.#value);
  }
}

/** Passes on a value, and makes it possible to refer to it by its position. */
export class DefinitionBuilder extends ValueBuilder {
  constructor(private readonly define: (value: unknown) => void) {
    super();
  }

  take(value: unknown) {
    this.define(value);
    return value;
  }
}

/** Calls a function that creates a value from the next tokens. It has one parameter per token. */
export class OperandsBuilder extends ValueBuilder {
  override takesToken = true;
  readonly #operands: unknown[] = [];

  constructor(private readonly make: (...operands: unknown[]) => unknown) {
    super();
  }

  take(operand: unknown) {
    return this.#operands.push(operand) < this.make.length ? INCOMPLETE : this.make(...this.#operands);
  }
}

/** Builds a string that is split into several tokens. */
export class TextBuilder extends ValueBuilder {
  override takesToken = true;
  #text = "";
  #partsLeft: number | undefined;

  take(part: unknown) {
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
    return this.#partsLeft ? INCOMPLETE : this.#text;
  }
}

export class BytesBuilder extends ValueBuilder {
  readonly #chunks: Uint8Array[] = [];

  take(chunk: unknown) {
    this.#chunks.push(decodeBytes(chunk));
    return INCOMPLETE;
  }

  override end() {
    const joined = new Uint8Array(this.#chunks.reduce((length, chunk) => length + chunk.length, 0));
    let at = 0;
    for (const chunk of this.#chunks) {
      joined.set(chunk, at);
      at += chunk.length;
    }
    return joined;
  }
}

/** Passes the values of a sequence to a reader as they arrive. */
export class SequenceForwarder extends ValueBuilder {
  constructor(
    override readonly reader: SeqReader,
    private readonly isRoot: boolean,
  ) {
    super();
  }

  take(value: unknown) {
    this.reader.pushValue(value);
    return INCOMPLETE;
  }

  override end() {
    this.reader.finish();
    return this.isRoot ? this.reader : DELIVERED;
  }
}

/** Passes bytes to a reader as they arrive. */
export class BytesForwarder extends ValueBuilder {
  constructor(
    private readonly bytes: RawReader,
    private readonly isRoot: boolean,
  ) {
    super();
  }

  take(chunk: unknown) {
    this.bytes.pushChunk(chunk);
    return INCOMPLETE;
  }

  override end() {
    this.bytes.finish();
    return this.isRoot ? this.bytes : DELIVERED;
  }
}

function isIndex(value: unknown, length: number): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) < length;
}
