/*
 * Checks how `boundedJson` converts values that JSON has no form for, and how its limit acts right
 * at the boundary.
 */
import { VError } from "@zorvy/utils";
import { expect, test } from "vitest";
import { boundedJson } from "./boundedJson.ts";

test("any value is converted to JSON with a limited length", () => {
  const value = {
    list: [1, undefined, "a\n", 10n],
    map: new Map([["key", new Date(0)]]),
    error: new VError("gone", { additional: { id: 1 } }),
    model: {},
    run: () => {},
    self: {},
  };
  // `JSON.stringify` would throw on this cycle; here the inner reference becomes a text.
  value.self = value;
  const whole = boundedJson(value, undefined, (key) => key === "model");
  expect(JSON.parse(whole)).toEqual({
    list: [1, null, "a\n", "10"],
    map: [["key", "1970-01-01T00:00:00.000Z"]],
    error: expect.objectContaining({ name: "VError", message: "gone", additional: { id: 1 } }),
    self: "[Circular reference]",
  });

  const texts = { short: 'a "quoted" one', long: "x".repeat(200) };
  const { length } = JSON.stringify(texts);
  // The limit is inclusive: a text of exactly `length` characters is returned whole, and with one
  // less it is cut.
  expect(boundedJson(texts, length)).toBe(JSON.stringify(texts));
  const cut = boundedJson(texts, length - 1);
  expect(JSON.parse(cut)).toEqual({ truncated: true, json: expect.stringMatching(/^\{"short":"a \\"quoted/) });
  expect(cut.length).toBeLessThan(length);
});
