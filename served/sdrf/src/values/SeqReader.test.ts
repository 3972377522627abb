/*
 * Checks how chains of stages transform, buffer and drop values, and which message each kind of
 * misuse gives. Most chains go through `run`, which builds and commits the chain, pushes the
 * values and then ends the sequence. The other tests drive readers by hand to control when they
 * are committed and ended.
 */
import { describe, expect, it } from "vitest";
import { errorMessageOf } from "../testing/errorMessageOf.ts";
import { RawReader } from "./RawReader.ts";
import { SeqReader } from "./SeqReader.ts";

const LETTERS = ["a", "b", "c", "d", "e"];

/** Returns the output of a chain for the given input. */
function run(build: (reader: SeqReader<any>) => SeqReader<any>, values: unknown[] = LETTERS): unknown[] {
  const out: unknown[] = [];
  const reader = SeqReader.create();
  // The chain must be committed before the loop below, because `pushValue` throws without a
  // committed chain.
  build(reader)
    .forEach((value) => out.push(value))
    .walk();
  for (const value of values) reader.pushValue(value);
  reader.finish();
  return out;
}

describe("a reader of a sequence", () => {
  it("passes values through its stages", () => {
    const seen: unknown[] = [];
    const see = (...values: unknown[]) => void seen.push(values);
    // `map` gives a0, b1, c2, d3 and e4, `drop` removes a0, and `take` counts only what reaches
    // it, so b1 and c2 remain.
    expect(
      run((reader) =>
        reader
          .map((letter, index) => letter + index)
          .drop(1)
          .take(2),
      ),
    ).toEqual(["b1", "c2"]);
    expect(run((reader) => reader.chunks(2))).toEqual([["a", "b"], ["c", "d"], ["e"]]);
    expect(run((reader) => reader.flatMap((letter) => [letter, letter]).take(3))).toEqual(["a", "a", "b"]);
    // `read` takes "a", then `pairs` takes "b" and "c" as its only pair, so "d" and "e" reach the
    // output. Both stages count from 0 on their own.
    expect(run((reader) => reader.read(see).pairs(() => 1, see))).toEqual(["d", "e"]);
    expect(seen).toEqual([
      ["a", 0],
      ["b", "c", 0],
    ]);
  });

  it("flushes the values that a stage has buffered before the next stage ends", () => {
    const seen: unknown[] = [];
    const reader = SeqReader.create<string>();
    reader
      .chunks(2)
      .end(() => seen.push("end"))
      .toArray((chunks) => seen.push(chunks))
      .walk();
    for (const letter of LETTERS) reader.pushValue(letter);
    reader.finish();
    // The end callbacks run in the order of the stages. `chunks` first passes on the incomplete
    // ["e"], then "end" is recorded, and only then does `toArray` deliver its array, which
    // therefore includes ["e"].
    expect(seen).toEqual(["end", [["a", "b"], ["c", "d"], ["e"]]]);
  });

  it("reads nested readers to their end if no stage uses them", () => {
    const dropped = [SeqReader.create(), new RawReader()] as const;
    // `take` discards both readers, which commits them with `skip`. The calls below would throw if
    // it didn't, so they need no expectation of their own.
    expect(run((reader) => reader.take(1), ["a", ...dropped])).toEqual(["a"]);
    dropped[0].pushValue(1);
    dropped[1].pushChunk("AAE=");
    for (const reader of dropped) reader.finish();
  });

  // Each row has the expected message, which is also the test's title, and the misuse that causes
  // it. With five letters, `pairs` is left with "e" as a key without a value; `slice(1)` leaves
  // four letters, which make 2 of the 3 pairs.
  it.each<[string, () => unknown]>([
    ["SeqReader.read: expected 2 value(s), got 1.", () => run((reader) => reader.read(2, () => {}), ["a"])],
    [
      "SeqReader.pairs: sequence ended on an odd element — the pair is incomplete.",
      () => run((r) => r.pairs(() => {})),
    ],
    ["SeqReader.pairs: expected 3 pair(s), got 2.", () => run((r) => r.pairs(3, () => {}), LETTERS.slice(1))],
    ["SeqReader.chunks: count must be an integer >= 1, got 0.", () => run((reader) => reader.chunks(0))],
    [
      "SeqReader.toArray: a reader can't be kept, it has to be read when it arrives.",
      () => run((r) => r.toArray(() => {}), [SeqReader.create()]),
    ],
    [
      "SeqReader: chain was not committed before the first value. Call walk()/skip() synchronously.",
      () => SeqReader.create().pushValue(1),
    ],
    [
      "SeqReader: sequence ended but the chain was never committed. Call walk() or skip().",
      () => SeqReader.create().finish(),
    ],
    [
      "SeqReader: walk()/skip() must be called on the LAST stage of the chain — stages built below the commit point would never receive values.",
      () => {
        const reader = SeqReader.create();
        reader.map(String);
        // `reader` is still the first stage, because `map` returns a new reader for the stage that
        // it adds.
        reader.walk();
      },
    ],
    [
      "SeqReader: chain is already branched — a reader feeds exactly one chain. Use tap() for a side effect instead of a second branch.",
      () => {
        const reader = SeqReader.create();
        reader.map(String);
        reader.map(String);
      },
    ],
    [
      "RawReader: chain was not committed - call walk() synchronously the moment the reader arrives, otherwise the bytes go nowhere.",
      () => new RawReader().pushChunk("AAE="),
    ],
  ])("reports incorrect use: %s", (message, misuse) => {
    // `errorMessageOf` returns "none" if nothing is thrown, so a misuse that goes unnoticed fails
    // here too.
    expect(errorMessageOf(misuse)).toBe(message);
  });
});
