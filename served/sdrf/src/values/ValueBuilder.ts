import { END_MARKER } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import type { SeqReader } from "./SeqReader.ts";

/** Returned by a builder whose value isn't complete yet. */
export const INCOMPLETE = Symbol("waiting");
/** Returned by a builder whose value is complete, if the consumer has already received its reader. */
export const DELIVERED = Symbol("handed over");

/**
 * Builds a value from its tokens. All unfinished values are on an explicit stack instead of the call stack, so that the
 * depth isn't limited.
 */
export abstract class ValueBuilder {
  /** Whether the value expects the next token unchanged, instead of the value that starts with it. */
  takesToken = false;
  /** Receives the values immediately, so that sequences and bytes among them can be read as they arrive. */
  readonly reader: SeqReader | undefined;

  /** Adds the next part. Returns the complete value, or `INCOMPLETE`. */
  abstract take(part: unknown): unknown;

  /** Ends a section. Most values have only one. */
  close(mark: symbol): unknown {
    if (mark !== END_MARKER) throw unexpectedMarker(mark);
    return this.end();
  }

  protected end(): unknown {
    throw unexpectedMarker(END_MARKER);
  }
}

export function unexpectedMarker(mark: unknown): SdrfError {
  return new SdrfError("Unexpected {mark} in the stream", { mark: String(mark) });
}
