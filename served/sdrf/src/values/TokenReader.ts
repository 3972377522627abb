/*
 * Turns flat tokens into one JavaScript value, using a stack of open builders in place of
 * recursion. `next` reads each token and hands a completed value to the innermost open builder,
 * which may complete in turn, until a builder waits or the stack is empty and the root is done.
 * The stack, the token position and the definitions persist between calls, so a value can be split
 * between frames at any token, but the frames must arrive in order. Sequences and bytes go to a
 * reader as they arrive if a consumer can receive it; otherwise they are collected first.
 */
import { decodeTypedArray } from "../frames/binary.ts";
import { ARGUMENTS_MARKER, END_MARKER, INCREMENTAL_MARKER, Marker } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import { InstanceBuilder, type InstanceLink } from "./InstanceBuilder.ts";
import { RawReader } from "./RawReader.ts";
import { SeqReader } from "./SeqReader.ts";
import type { ShapeContext, ShapeRegistry } from "./ShapeRegistry.ts";
import { DELIVERED, INCOMPLETE, unexpectedMarker, type ValueBuilder } from "./ValueBuilder.ts";
import {
  BytesBuilder,
  BytesForwarder,
  DefinitionBuilder,
  ListBuilder,
  MapBuilder,
  OperandsBuilder,
  RecordBuilder,
  SequenceBuilder,
  SequenceForwarder,
  SetBuilder,
  SparseListBuilder,
  TextBuilder,
} from "./valueBuilders.ts";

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
  readonly #open: ValueBuilder[] = [];
  /** The values that can be referred to, by the position of their definition. */
  readonly #definitions = new Map<unknown, unknown>();
  /**
   * Counts the tokens of all frames, including keys and operands. `next` increments it before
   * reading, so the first token has position 0.
   */
  #position = -1;
  /** The position of a definition whose value starts with the next token. */
  #defining: number | undefined;
  #isOffered = false;

  constructor(private readonly options: TokenReaderOptions) {}

  next(frame: readonly unknown[]): { done: boolean; value?: unknown } {
    for (const [index, token] of frame.entries()) {
      this.#position++;
      let value = this.#read(token);
      // One token can complete several nested values. For List, List, 1, End, End, the first End
      // completes the inner list, which the outer list takes and then waits; the second End finds
      // no outer builder and finishes the root.
      while (value !== INCOMPLETE) {
        const outer = this.#open.at(-1);
        if (!outer) return this.#finish(value, frame.length - index - 1);
        value = this.#settle(outer.take(value));
      }
    }
    return { done: false };
  }

  #finish(value: unknown, tokensLeft: number) {
    // A root such as a number or a date is offered only here. For a list that was offered when it
    // began, this call does nothing.
    this.#offer(value);
    if (!tokensLeft) return { done: true, value };
    throw new SdrfError(
      "SDRF chunk carries {tokensLeft} token(s) past the end of the value; a chunk must not cross a value boundary (its tail would be dropped silently)",
      { tokensLeft },
    );
  }

  /** Returns the value that this token completes, or `INCOMPLETE`. */
  #read(token: unknown): unknown {
    const outer = this.#open.at(-1);
    // Must come before the marker check: a builder that takes tokens also needs negative numbers
    // and `Marker.End` unchanged, for example as the end of a record.
    if (outer?.takesToken) return this.#settle(outer.take(token));
    const position = this.#defining;
    this.#defining = undefined;
    // Other values exist only once complete, so a builder below them on the stack records them
    // then. The excluded kinds record themselves, which also keeps the stack empty for a root that
    // has a definition.
    if (position !== undefined && !KNOWN_FROM_THE_START.has(token)) {
      this.#open.push(new DefinitionBuilder((value) => this.#definitions.set(position, value)));
    }
    // Negative numbers are reserved for markers, so a negative value arrives as `Marker.Negative`
    // and its magnitude.
    return typeof token === "number" && token < 0 ? this.#begin(token, position) : token;
  }

  #begin(marker: Marker, position: number | undefined): unknown {
    switch (marker) {
      case Marker.End:
        return this.#close(END_MARKER);
      case Marker.Incremental:
        return this.#close(INCREMENTAL_MARKER);
      case Marker.Arguments:
        return this.#close(ARGUMENTS_MARKER);
      case Marker.List:
        return this.#enter(new ListBuilder(), position);
      case Marker.Record:
        return this.#enter(new RecordBuilder(), position);
      case Marker.Map:
        return this.#enter(new MapBuilder(), position);
      case Marker.Set:
        return this.#enter(new SetBuilder(), position);
      case Marker.SparseList: {
        // Unlike the other collections, a sparse list is defined and offered after its length has
        // been read, but still before its first element.
        const place = this.#placeOf(position);
        return this.#push(
          new SparseListBuilder((list) => {
            place.define(list);
            place.offer(list);
          }),
        );
      }
      case Marker.Instance:
        return this.#push(new InstanceBuilder(this.options.registry, this.options.context, this.#placeOf(position)));
      case Marker.Definition:
        // References use the position of the definition marker, not that of the value. If the
        // marker is token 4 and its list starts at token 5, the list is stored under 4.
        this.#defining = this.#position;
        return INCOMPLETE;
      case Marker.Reference:
        return this.#push(new OperandsBuilder((target) => this.#definitions.get(target)));
      case Marker.Sequence:
        return this.#beginSequence();
      case Marker.Bytes:
        return this.#beginBytes();
      case Marker.Binary:
        return this.#push(new OperandsBuilder(decodeTypedArray));
      case Marker.LongText:
        return this.#push(new TextBuilder());
      case Marker.Date:
        return this.#push(new OperandsBuilder(dateOf));
      case Marker.Pattern:
        return this.#push(new OperandsBuilder(patternOf));
      case Marker.BigInteger:
        return this.#push(new OperandsBuilder(bigIntegerOf));
      case Marker.Negative:
        return this.#push(new OperandsBuilder(negativeOf));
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

  /**
   * Sections end in the innermost builder, which decides whether the mark is allowed and whether
   * the value is complete. Without an open value, there is nothing to end.
   */
  #close(mark: symbol): unknown {
    const outer = this.#open.at(-1);
    if (!outer) throw unexpectedMarker(mark);
    return this.#settle(outer.close(mark));
  }

  #settle(answer: unknown): unknown {
    if (answer === INCOMPLETE) return INCOMPLETE;
    this.#open.pop();
    // The builder is removed in both cases, but a delivered reader must not be passed outwards
    // again, or the outer value would receive it twice.
    return answer === DELIVERED ? INCOMPLETE : answer;
  }

  #enter(open: ValueBuilder & { value: unknown }, position: number | undefined): typeof INCOMPLETE {
    // The empty collection is stored and offered before its contents are read, so that an element
    // can refer to it. The same object is filled afterwards.
    if (position !== undefined) this.#definitions.set(position, open.value);
    if (!this.#open.length) this.#offer(open.value);
    return this.#push(open);
  }

  #push(open: ValueBuilder): typeof INCOMPLETE {
    this.#open.push(open);
    return INCOMPLETE;
  }

  #placeOf(position: number | undefined): InstanceLink {
    // Determined now, because the callbacks run later, when the new builder is itself on the
    // stack.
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

  #beginSequence(): typeof INCOMPLETE {
    const reader = SeqReader.create();
    // `#handOver` looks at the enclosing value, so it must run before the push. A sequence
    // directly after a definition marker is collected, since `DefinitionBuilder` has no reader.
    return this.#push(
      this.#handOver(reader) ? new SequenceForwarder(reader, this.#open.length === 0) : new SequenceBuilder(),
    );
  }

  #beginBytes(): typeof INCOMPLETE {
    const reader = new RawReader();
    return this.#push(
      this.#handOver(reader) ? new BytesForwarder(reader, this.#open.length === 0) : new BytesBuilder(),
    );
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
  // A string that `Date` can't parse gives an invalid date, not an error.
  if (typeof time === "number" || typeof time === "string") return new Date(time);
  throw new SdrfError("No time of a date: {time}", { time });
}

/**
 * The two parameters make `OperandsBuilder` take two tokens. A default value or rest parameter
 * would change that number.
 */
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
