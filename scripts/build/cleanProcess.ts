import "./patientTests.ts";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { keepServiceChoices } from "@zorvy/signals/testing";
import { afterAll, beforeAll, vi } from "vitest";

// What the file before has left running may have made some of them again since that ended.
service.destroy();

let returnToChoices: () => void;
beforeAll(() => {
  // What the modules have chosen stays, since they aren't loaded again.
  returnToChoices = keepServiceChoices();
});

// The next file of tests runs in the same process, and must find it as the first one did.
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  service.destroy();
  returnToChoices();
  setLocale("ru");
});
