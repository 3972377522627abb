import fc from "fast-check";
import type { CollectionType } from "../sequences/createSequence.ts";
import { type Step, StepKind, Writers } from "./Writers.ts";

export interface HistoryOptions {
  readonly count: number;
  /** The maximum number of steps in a history. */
  readonly steps?: number;
  readonly seed?: number | undefined;
  /** Ends the check early, in milliseconds. */
  readonly timeLimit?: number;
}

const undoing = [StepKind.Undo, StepKind.Redo];
const kinds = Object.values(StepKind).filter((kind): kind is StepKind => typeof kind === "number");

/**
 * Lets two to five users edit a document at random, and throws unless all of them end with the same content, without
 * lost or duplicated text. Half of the histories have no undo, because undo restores text and may hide that other text
 * is lost. The error contains the shortest failing history.
 */
export function checkHistories(type: CollectionType, { count, steps = 40, seed, timeLimit }: HistoryOptions): void {
  const history = fc.array(
    fc.record<Step>({
      kind: fc.constantFrom(...kinds, StepKind.Type, StepKind.Type, StepKind.Receive, StepKind.Receive),
      writer: fc.nat(4),
      at: fc.nat(20),
      index: fc.nat(8),
      length: fc.nat(4),
    }),
    { maxLength: steps, size: "max" },
  );
  const property = fc.property(fc.integer({ min: 2, max: 5 }), history, fc.boolean(), (users, history, hasUndo) => {
    const writers = new Writers(users, type);
    writers.play(hasUndo ? history : history.filter(({ kind }) => !undoing.includes(kind)));
    if (writers.errors.length) throw writers.errors[0];
    const [first, ...others] = writers.documents;
    const other = others.find((document) => document !== first);
    if (other !== undefined) throw new Error(`Documents differ:\n${first}\n${other}`);
    if (writers.wrongLetters) throw new Error(`Lost, or there twice: ${writers.wrongLetters}`);
  });
  fc.assert(property, {
    numRuns: count,
    ...(seed !== undefined && { seed }),
    ...(timeLimit !== undefined && { interruptAfterTimeLimit: timeLimit }),
  });
}
