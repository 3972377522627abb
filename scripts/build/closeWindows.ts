import "./patientTests.ts";
import { app, type Window } from "@zorvy/desktop-shell";
import { DrivenApplication, DrivenWindow } from "@zorvy/main/testing";
import { afterAll, afterEach, beforeEach, vi } from "vitest";

let earlier: readonly Window[] = [];
beforeEach(() => {
  earlier = app.windows();
});

// Closes the windows of a failed test, which the next test would otherwise use.
afterEach(async ({ task }) => {
  if (task.result?.state !== "fail") return;
  for (const window of app.windows()) if (!earlier.includes(window)) await new DrivenWindow(window).close();
});

// The next test file runs in the same process and uses the same application or browser, which would end with its last
// window.
afterAll(async () => {
  vi.restoreAllMocks();
  const [, ...others] = app.windows().filter(({ isOffscreen }) => !isOffscreen);
  for (const window of others) await new DrivenWindow(window).close();
  await DrivenApplication.reset();
});
