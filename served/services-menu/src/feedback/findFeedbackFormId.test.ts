/*
 * Checks that the production environment gets the live form and another environment the testing
 * one. The spreadsheet's second name leads to the same form, and a subject without a form gives
 * `undefined`.
 */
import { afterEach, expect, it, vi } from "vitest";
import { findFeedbackFormId } from "./findFeedbackFormId.ts";

afterEach(() => vi.unstubAllGlobals());

it.each([
  ["production", "live"],
  ["desktop", "trial"],
])("the feedback form for the environment “%s” is “%s”", (environment, id) => {
  const feedback = { spreadsheet: { testing: "trial", production: "live" } };
  vi.stubGlobal("AppSettings", { environment, services: { feedback } });
  expect([findFeedbackFormId("spreadsheet-new-2"), findFeedbackFormId("elvaniAiFeedback")]).toEqual([id, undefined]);
});
