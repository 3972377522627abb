import { afterEach, expect, test, vi } from "vitest";
import { localeVariables } from "./localeVariables.ts";

afterEach(() => vi.unstubAllEnvs());

test.runIf(process.platform === "linux").each([
  ["C.UTF-8", {}],
  ["C", { LC_ALL: "C.UTF-8", LANGUAGE: "C" }],
  ["ru_RU.KOI8-R", { LC_ALL: "C.UTF-8", LANGUAGE: "ru_RU.KOI8-R" }],
  ["ru_XX.UTF-8", { LC_ALL: "C.UTF-8", LANGUAGE: "ru_XX.UTF-8" }],
])("a program that is started in the locale %s writes Russian letters", (locale, variables) => {
  for (const name of ["LANGUAGE", "LC_ALL", "LC_CTYPE", "LC_MESSAGES"]) vi.stubEnv(name, undefined);
  vi.stubEnv("LANG", locale);
  expect(localeVariables()).toEqual(variables);
});
