import "./patientTests.ts";
import { app } from "@zorvy/desktop-shell";
import { DrivenApplication, DrivenWindow } from "@zorvy/main/testing";
import { afterAll, vi } from "vitest";

// The next file of tests runs in the same process, and goes on with its application or browser. That would end with its
// last window.
afterAll(async () => {
  vi.restoreAllMocks();
  const [, ...others] = app.windows().filter(({ isOffscreen }) => !isOffscreen);
  for (const window of others) await new DrivenWindow(window).close();
  await DrivenApplication.tidy();
});
