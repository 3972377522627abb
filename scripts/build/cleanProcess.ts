import "./patientTests.ts";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { limitServiceChoices } from "@zorvy/signals/testing";
import { afterAll, beforeAll, vi } from "vitest";

let forgetChoices: () => void;
beforeAll(() => {
  // What the modules have chosen stays, since they aren't loaded again.
  forgetChoices = limitServiceChoices();
});

// The next file of tests runs in the same process, and must find it as the first one did.
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  service.destroy();
  forgetChoices();
  setLocale("ru");
});
