import { END } from "../frames/markers.ts";
import { SdrfError } from "../SdrfError.ts";
import type { SeqReader } from "./SeqReader.ts";

/** What an open value returns while it waits for more. */
export const WAITING = Symbol("waiting");
/** What it returns when it has ended and its reader is with the consumer already. */
export const HANDED_OVER = Symbol("handed over");

/** A value whose parts are still arriving. All that are open lie on one stack, so that no depth is too deep. */
export abstract class OpenValue {
  /** Whether it takes the next token as it stands, and not the value that this begins. */
  takesToken = false;
  /** Where its values go at once. Sequences and bytes among them are read while they arrive. */
  readonly reader: SeqReader | undefined;

  /** Takes the next part, and returns the whole value when that was the last one. */
  abstract take(part: unknown): unknown;

  /** Ends a section: in most values the only one. */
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
