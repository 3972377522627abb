import "./patientTests.ts";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { saveServiceOverrides } from "@zorvy/signals/testing";
import { afterAll, beforeAll, vi } from "vitest";

// Code that the previous file has left running may have created services after its end.
service.destroy();

let returnToChoices: () => void;
beforeAll(() => {
  // Overrides that modules make when they are loaded must stay, because the modules aren't loaded again.
  returnToChoices = saveServiceOverrides();
});

// The next test file runs in the same process and needs the initial state.
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
  service.destroy();
  returnToChoices();
  setLocale("ru");
});
