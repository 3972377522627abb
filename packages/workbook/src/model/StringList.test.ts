/*
 * Runs the same splices on a list and on a plain array as reference, forking the list before each
 * one and keeping every earlier state.
 */
import { expect, test } from "vitest";
import { StringList } from "./StringList.ts";

test("a list changes like an array, without affecting the lists that it was forked from", () => {
  const texts = Array.from({ length: 2500 }, (_, at) => `${at}`);
  let list = StringList.of(texts);
  const states: [StringList, string[]][] = [];
  // With chunks of 1024, 2047 is one short of two full chunks, so "b" fills the second and "c"
  // opens a third.
  for (const [index, count, ...items] of [
    [2500, 0, "a"],
    [2500, 1],
    [2047, 453],
    [2047, 0, "b", "c"],
    [1, 1, "d"],
    [2048, 0],
    [0, 9],
    [0, 9999],
    [0, 0, "e"],
  ] as [number, number, ...string[]][]) {
    states.push([list, texts.slice()]);
    list = StringList.fork(list);
    expect(list.splice(index, count, ...items)).toEqual(texts.splice(index, count, ...items));
    const isSame = String(texts) === String(states.at(-1)![1]);
    expect([list.equals(states.at(-1)![0]), list.equals(StringList.of(texts))]).toEqual([isSame, true]);
  }
  // Compared only after the last splice, so a write into a shared chunk would show up in an older
  // state.
  for (const [state, expected] of [...states, [list, texts] as const]) {
    expect([...state]).toEqual(expected);
    expect([state.length, state.at(2046), state.slice(1020, 1030)]).toEqual([
      expected.length,
      expected[2046],
      expected.slice(1020, 1030),
    ]);
  }
});
