/*
 * Checks that failures become plain data in results, and turn back into exceptions only when
 * unwrapped.
 */
import { expect, it } from "vitest";
import { err, ok, toResult, unwrap } from "./result.ts";

it("converts promises to results that never reject", async () => {
  expect(await toResult(Promise.resolve(1))).toEqual(ok(1));
  expect(await toResult(Promise.reject("gone"))).toEqual({ error: "gone", ok: false });
});

it("unwrap returns the value of a success and throws a failure", () => {
  expect(unwrap(ok())).toBeUndefined();
  expect(() => unwrap(err("gone"))).toThrow(
    expect.objectContaining({ message: "Cannot unwrap the value", additional: { err: "gone" } }),
  );
  // A custom `makeError` receives the bare error, here "gone", and its return value is thrown as
  // it is.
  expect(() => unwrap(err("gone"), (text) => new RangeError(text))).toThrow(new RangeError("gone"));
});
