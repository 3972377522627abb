import "./patientTests.ts";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { limitServiceChoices } from "@zorvy/signals/testing";
import { afterAll, beforeAll, vi } from "vitest";

// What the modules have chosen is left, since they aren't loaded again.
beforeAll(() => limitServiceChoices());

// The next file of tests runs in the same process, and must find it as the first one did.
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  service.destroy();
  setLocale("ru");
});
