import { typedArrayOf } from "../frames/binary.ts";
import { ARGUMENTS, END, INCREMENTAL, Marker } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import { OpenInstance, type Place } from "./OpenInstance.ts";
import { HANDED_OVER, misplaced, type OpenValue, WAITING } from "./OpenValue.ts";
import {
  LiveBytes,
  LiveSequence,
  OpenBytes,
  OpenDefinition,
  OpenList,
  OpenMap,
  OpenOperands,
  OpenRecord,
  OpenSequence,
  OpenSet,
  OpenSparseList,
  OpenText,
} from "./openValues.ts";
import { RawReader } from "./RawReader.ts";
import { SeqReader } from "./SeqReader.ts";
import type { ShapeContext, ShapeRegistry } from "./ShapeRegistry.ts";

export interface TokenReaderOptions {
  registry: ShapeRegistry;
  context: ShapeContext;
  /** Called with the root as soon as it exists. If the root is a sequence or bytes, it is a reader. */
  onReady?: ((root: unknown) => void) | undefined;
}

/** Values that can refer to themselves. They are available for references from their first token on. */
const KNOWN_FROM_THE_START = new Set<unknown>([
  Marker.List,
  Marker.Record,
  Marker.Map,
  Marker.Set,
  Marker.SparseList,
  Marker.Instance,
]);

/** Builds the value of a stream from its tokens. */
export class TokenReader {
  readonly #open: OpenValue[] = [];
  /** The values that can be referred to, by the position of their definition. */
  readonly #definitions = new Map<unknown, unknown>();
  #position = -1;
  /** The position of a definition whose value starts with the next token. */
  #defining: number | undefined;
  #isOffered = false;

  constructor(private readonly options: TokenReaderOptions) {}

  next(frame: readonly unknown[]): { done: boolean; value?: unknown } {
    for (const [index, token] of frame.entries()) {
      this.#position++;
      let value = this.#read(token);
      while (value !== WAITING) {
        const outer = this.#open.at(-1);
        if (!outer) return this.#finish(value, frame.length - index - 1);
        value = this.#settle(outer.take(value));
      }
    }
    return { done: false };
  }

  #finish(value: unknown, tokensLeft: number) {
    this.#offer(value);
    if (!tokensLeft) return { done: true, value };
    throw new SdrfError(
      "SDRF chunk carries {tokensLeft} token(s) past the end of the value; a chunk must not cross a value boundary (its tail would be dropped silently)",
      { tokensLeft },
    );
  }

  /** Returns the value that this token completes, or `WAITING`. */
  #read(token: unknown): unknown {
    const outer = this.#open.at(-1);
    if (outer?.takesToken) return this.#settle(outer.take(token));
    const position = this.#defining;
    this.#defining = undefined;
    if (position !== undefined && !KNOWN_FROM_THE_START.has(token)) {
      this.#open.push(new OpenDefinition((value) => this.#definitions.set(position, value)));
    }
    return typeof token === "number" && token < 0 ? this.#begin(token, position) : token;
  }

  #begin(marker: Marker, position: number | undefined): unknown {
    switch (marker) {
      case Marker.End:
        return this.#close(END);
      case Marker.Incremental:
        return this.#close(INCREMENTAL);
      case Marker.Arguments:
        return this.#close(ARGUMENTS);
      case Marker.List:
        return this.#enter(new OpenList(), position);
      case Marker.Record:
        return this.#enter(new OpenRecord(), position);
      case Marker.Map:
        return this.#enter(new OpenMap(), position);
      case Marker.Set:
        return this.#enter(new OpenSet(), position);
      case Marker.SparseList: {
        const place = this.#placeOf(position);
        return this.#push(
          new OpenSparseList((list) => {
            place.define(list);
            place.offer(list);
          }),
        );
      }
      case Marker.Instance:
        return this.#push(new OpenInstance(this.options.registry, this.options.context, this.#placeOf(position)));
      case Marker.Definition:
        this.#defining = this.#position;
        return WAITING;
      case Marker.Reference:
        return this.#push(new OpenOperands((target) => this.#definitions.get(target)));
      case Marker.Sequence:
        return this.#beginSequence();
      case Marker.Bytes:
        return this.#beginBytes();
      case Marker.Binary:
        return this.#push(new OpenOperands(typedArrayOf));
      case Marker.LongText:
        return this.#push(new OpenText());
      case Marker.Date:
        return this.#push(new OpenOperands(dateOf));
      case Marker.Pattern:
        return this.#push(new OpenOperands(patternOf));
      case Marker.BigInteger:
        return this.#push(new OpenOperands(bigIntegerOf));
      case Marker.Negative:
        return this.#push(new OpenOperands(negativeOf));
      case Marker.Absent:
        return undefined;
      case Marker.NotANumber:
        return Number.NaN;
      case Marker.Infinity:
        return Number.POSITIVE_INFINITY;
      case Marker.NegativeInfinity:
        return Number.NEGATIVE_INFINITY;
      case Marker.NegativeZero:
        return -0;
      default:
        throw new SdrfError("Unknown flat marker: {marker}", { marker });
    }
  }

  #close(mark: symbol): unknown {
    const outer = this.#open.at(-1);
    if (!outer) throw misplaced(mark);
    return this.#settle(outer.close(mark));
  }

  #settle(answer: unknown): unknown {
    if (answer === WAITING) return WAITING;
    this.#open.pop();
    return answer === HANDED_OVER ? WAITING : answer;
  }

  #enter(open: OpenValue & { value: unknown }, position: number | undefined): typeof WAITING {
    if (position !== undefined) this.#definitions.set(position, open.value);
    if (!this.#open.length) this.#offer(open.value);
    return this.#push(open);
  }

  #push(open: OpenValue): typeof WAITING {
    this.#open.push(open);
    return WAITING;
  }

  #placeOf(position: number | undefined): Place {
    const isRoot = !this.#open.length;
    const isReferenced = position !== undefined;
    return {
      isReferenced,
      define: (value) => {
        if (isReferenced) this.#definitions.set(position, value);
      },
      offer: (value) => {
        if (isRoot) this.#offer(value);
      },
    };
  }

  #offer(root: unknown): void {
    if (this.#isOffered) return;
    this.#isOffered = true;
    this.options.onReady?.(root);
  }

  #beginSequence(): typeof WAITING {
    const reader = SeqReader.create();
    return this.#push(this.#handOver(reader) ? new LiveSequence(reader, this.#open.length === 0) : new OpenSequence());
  }

  #beginBytes(): typeof WAITING {
    const reader = new RawReader();
    return this.#push(this.#handOver(reader) ? new LiveBytes(reader, this.#open.length === 0) : new OpenBytes());
  }

  /** Passes a reader to the code that reads this part of the stream as it arrives. Returns whether there is any. */
  #handOver(reader: SeqReader | RawReader): boolean {
    const outer = this.#open.at(-1);
    if (outer) outer.reader?.pushValue(reader);
    else if (this.options.onReady) this.#offer(reader);
    return outer ? outer.reader !== undefined : this.options.onReady !== undefined;
  }
}

function dateOf(time: unknown): Date {
  // JSON contains `null` for an invalid date.
  if (time === null) return new Date(Number.NaN);
  if (typeof time === "number" || typeof time === "string") return new Date(time);
  throw new SdrfError("No time of a date: {time}", { time });
}

function patternOf(source: unknown, flags: unknown): RegExp {
  if (typeof source === "string" && typeof flags === "string") return new RegExp(source, flags);
  throw new SdrfError("No regular expression: {source}, {flags}", { source, flags });
}

function bigIntegerOf(digits: unknown): bigint {
  if (typeof digits === "number" || typeof digits === "string") return BigInt(digits);
  throw new SdrfError("No digits of an integer: {digits}", { digits });
}

function negativeOf(magnitude: unknown): number {
  if (typeof magnitude === "number") return -magnitude;
  throw new SdrfError("No number: {magnitude}", { magnitude });
}
