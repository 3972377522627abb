import { END } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import type { SeqReader } from "./SeqReader.ts";

/** Returned by an open value that isn't complete yet. */
export const WAITING = Symbol("waiting");
/** Returned by an open value that is complete, if its consumer has already received the reader. */
export const HANDED_OVER = Symbol("handed over");

/**
 * A value that is still being read. All open values are on an explicit stack instead of the call stack, so that the
 * depth isn't limited.
 */
export abstract class OpenValue {
  /** Whether the value expects the next token unchanged, instead of the value that starts with it. */
  takesToken = false;
  /** Receives the values immediately, so that sequences and bytes among them can be read as they arrive. */
  readonly reader: SeqReader | undefined;

  /** Adds the next part. Returns the complete value, or `WAITING`. */
  abstract take(part: unknown): unknown;

  /** Ends a section. Most values have only one. */
  close(mark: symbol): unknown {
    if (mark !== END) throw misplaced(mark);
    return this.end();
  }

  protected end(): unknown {
    throw misplaced(END);
  }
}

export function misplaced(mark: unknown): SdrfError {
  return new SdrfError("Unexpected {mark} in the stream", { mark: String(mark) });
}
