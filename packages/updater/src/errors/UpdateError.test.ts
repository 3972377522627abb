/*
 * Checks how wrapping an error chooses the new error's phase and retryability, and that a thrown
 * value that isn't an error becomes one.
 */
import { expect, test } from "vitest";
import { createUpdateError, toUpdateCause, wrapUpdateError } from "./UpdateError.ts";

test("a wrapped failure has the retryability of its cause", () => {
  const terminal = createUpdateError("CHANNEL_MANIFEST_REJECTED", { scope: "channel" });
  expect(wrapUpdateError("STATE_UNAVAILABLE", terminal, { action: "load" })).toMatchObject({
    phase: "INITIALIZE",
    retryability: "terminal",
    context: { action: "load", causeCode: "CHANNEL_MANIFEST_REJECTED" },
    cause: terminal,
  });
  const withCode = (code: string) => Object.assign(new Error(code), { code });
  const storage = wrapUpdateError("CANDIDATE_STATE_FAILED", withCode("STORAGE_WRITE_FAILED"));
  // The phase comes from the new code, but a storage failure overrides its `terminal` default.
  // `STATE_CONFLICT` is no such failure, so the default applies there.
  expect([storage.phase, storage.retryability]).toEqual(["CHECK", "retryable"]);
  expect(wrapUpdateError("CANDIDATE_STATE_FAILED", withCode("STATE_CONFLICT")).retryability).toBe("terminal");
  expect(toUpdateCause("gone").message).toBe("Updater effect rejected with a non-Error value");
});
