import "./patientTests.ts";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { afterAll, vi } from "vitest";

// The next file of tests runs in the same process, and must find it as the first one did.
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  service.destroy();
  setLocale("ru");
});
