/*
 * Checks which text `toError` chooses for each kind of thrown value, and that a real error comes
 * back as the same object.
 */
import { expect, it } from "vitest";
import { toError } from "./toError.ts";

const itself: Record<string, unknown> = { code: 1 };
// `JSON.stringify` throws for a cycle, which leads to the fallback message.
itself.inner = itself;
const endless: Record<string, unknown> = {};
// `error` is followed once; the second time it is already in `seen`, so the record goes to
// `JSON.stringify`, which throws.
endless.error = endless;

it.each<[string, unknown, string]>([
  ["a text", "broken", "broken"],
  ["a number", 42, "42"],
  ["nothing", undefined, "undefined"],
  ["a message", { message: "inner" }, "inner"],
  ["a nested message", { error: { message: "inner" } }, "inner"],
  ["its own text", { toString: () => "own" }, "own"],
  ["a record", { code: 5 }, '{"code":5}'],
  ["an empty record", {}, "Unknown error (empty object)"],
  ["a record within itself", itself, "Unknown error (non-serializable object)"],
  ["an endless chain of errors", endless, "Unknown error (non-serializable object)"],
])("converts %s to an error", (_, value, message) => {
  expect(toError(value)).toMatchObject({ message });
});

it("returns an error as it is", () => {
  const error = new RangeError("x");
  expect(toError(error)).toBe(error);
});
