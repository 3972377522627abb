/*
 * Covers how errors of the `VError` family keep their message template, serialize, and wrap other
 * thrown values. A small derived class shows that `from` builds the class it is called on.
 */
import { describe, expect, it } from "vitest";
import { VError, type VErrorOptions } from "./VError.ts";
import { VUnreachableError } from "./VUnreachableError.ts";

class ChannelError extends VError {
  override name = "ChannelError";
}

describe("VError", () => {
  it("keeps the message as a template and fills in its values in toString", () => {
    // `constructor` is inherited by every plain object but isn't an own key of `additional`, so
    // its placeholder must stay. The `winID` of 0 shows that falsy values are filled in, too.
    const message = "IPC channel {eventName} closed before window {winID} answered {constructor}";
    const error = new ChannelError(message, { additional: { eventName: "save", winID: 0 } });
    expect(error.message).toBe(message);
    expect(`${error}`).toBe("ChannelError: IPC channel save closed before window 0 answered {constructor}");
  });

  it("serializes without undefined fields, and reduces a wrapped error to its name and message", () => {
    expect(JSON.stringify(new VError("Broken"))).toBe('{"name":"VError","message":"Broken"}');
    const error = VError.from(new TypeError("x is not a function"));
    expect(error.toJSON().additional).toEqual({ originalError: { name: "TypeError", message: "x is not a function" } });
  });

  it("from wraps any thrown value into the class that it is called on", () => {
    const own = new ChannelError("Closed");
    // An instance of the same class is returned as it is, and the new message is ignored.
    expect(ChannelError.from(own, "Other")).toBe(own);

    const options: VErrorOptions = { cause: 1, additional: { a: 2 } };
    const base = new VError("Closed", options);
    const derived = ChannelError.from(base);
    // A `VError` of another class is rebuilt, not nested: its cause, values and stack move to the
    // new error, without an `originalError`.
    expect(derived).toMatchObject({ name: "ChannelError", message: "Closed", stack: base.stack, ...options });

    const plain = new Error("Disk full");
    expect(VError.from(plain, "Not saved")).toMatchObject({
      message: "Not saved",
      cause: plain,
      additional: { originalError: plain },
    });

    // Without a prototype the object has no `toString`, so `String` throws and the fallback text
    // is used.
    const value = Object.create(null);
    expect(VError.from(value)).toMatchObject({ message: "[object Object]", additional: { originalValue: value } });
  });

  it("keeps an unexpected value without changing the caller's options", () => {
    const options = { additional: { kind: "a" } };
    expect(new VUnreachableError(7, undefined, options)).toMatchObject({
      message: "Unreachable statement",
      additional: { kind: "a", value: 7 },
    });
    expect(options).toEqual({ additional: { kind: "a" } });
  });
});
