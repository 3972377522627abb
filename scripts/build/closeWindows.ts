import "./patientTests.ts";
import { DrivenApplication } from "@zorvy/main/testing";
import { afterAll, vi } from "vitest";

// The next file of tests runs in the same process, and goes on with its application or browser.
afterAll(async () => {
  vi.restoreAllMocks();
  await DrivenApplication.tidy();
});
