/*
 * Runs a `CommandExecutor` on a small text replica and checks the text, the return values and the
 * reported errors together. The cases follow one event through its whole life, and then check what
 * is left after an event fails partly or completely.
 */
import { describe, expect, it } from "vitest";
import type { EditEvent } from "../events/EditEvent.ts";
import { Words } from "../testing/Words.ts";
import type { ApplyError } from "./ApplyError.ts";
import { CommandExecutor } from "./CommandExecutor.ts";

function openWords() {
  const words = new Words();
  const errors: ApplyError[] = [];
  const executor = new CommandExecutor({ replica: words, onError: (error) => errors.push(error) });
  return { executor, words, errors };
}

const event = (id: string, rest: Partial<EditEvent<readonly [string]>>) => ({
  id,
  frontier: [],
  undoable: true,
  ...rest,
});

describe("an event on a replica", () => {
  it("can be taken out, applied again, undone, redone and made permanent", () => {
    const { executor, words, errors } = openWords();
    const first = event("1.a", { ops: [["one"], ["two"]] });
    const undo = event("2.a", { undoOf: "1.a", ops: [["three"]] });
    const redo = event("3.a", { undoOf: "2.a" });
    expect(executor.apply(first)).toBe(true);
    // The first export also commits, so the second one finds no changes.
    expect([executor.export(), executor.export()]).toEqual([[["one two"]], []]);
    executor.retreat(first);
    expect(words.text).toBe("");
    executor.advance(first);
    executor.apply(undo);
    expect(words.text).toBe("three");
    // Undoing the undo takes out "three" and brings back the first two words, because the controls
    // of both effects were kept under "2.a".
    executor.apply(redo);
    expect(words.text).toBe("one two");
    for (const done of [first, undo, redo]) executor.release(done);
    // Released events have no controls any more, so this retreat changes nothing and reports
    // nothing.
    executor.retreat(redo);
    expect([words.text, errors]).toEqual(["one two", []]);
  });

  it("is still applied if it undoes an unknown event but has ops of its own", () => {
    const { executor, words, errors } = openWords();
    expect(executor.apply(event("2.a", { undoOf: "7.b", ops: [["new"]] }))).toBe(true);
    expect([words.text, errors.map(({ message }) => message)]).toEqual(["new", ["UndoError: Undo control not found"]]);
  });

  it.each([
    ["CRDTError: No such word", event("2.a", { ops: [["new"], ["bad"]] })],
    ["UndoError: Undo control not found", event("2.a", { undoOf: "7.b" })],
  ])("has no effect after %s", (message, failing) => {
    const { executor, words, errors } = openWords();
    executor.apply(event("1.a", { ops: [["one"]] }));
    // In the first case "new" is already in the text when "bad" throws, so its controls must be
    // discarded to get back to "one".
    expect(executor.apply(failing)).toBe(false);
    expect([words.text, errors.map((error) => error.message)]).toEqual(["one", [message]]);
    expect(errors[0]!.additional!.current).toEqual({ event: [{ id: "2.a", frontier: [], undoable: true }] });
    // The controls of "1.a" survive the failure of another event.
    expect(executor.apply(event("3.a", { undoOf: "1.a" }))).toBe(true);
    expect(words.text).toBe("");
  });
});
