/*
 * Checks how build strings become versions and how versions compare.
 */
import { expect, test } from "vitest";
import { isMajorUpgrade, isNewerVersion, normalizeVersion } from "./version.ts";

test("build numbers are converted to versions of three numbers", () => {
  // The digits of each half are added: "2025" gives 9 and "0301" gives 4. With an odd length the
  // second half is longer, so "123" gives 1 and 5.
  const cases = { "1.2.3": "1.2.3", "20250301": "0.9.4", "123": "0.1.5", "7": "0.0.7" };
  for (const [build, version] of Object.entries(cases)) expect(normalizeVersion(build)).toBe(version);
  for (const build of [undefined, "", "unknown", "1.2", "01.2.3", "1.2.3-beta"]) {
    expect(normalizeVersion(build)).toBe("0.0.1");
  }
});

test("versions are compared by their numbers", () => {
  expect(isNewerVersion("1.10.0", "1.9.9")).toBe(true);
  expect(isNewerVersion("1.2.3", "1.2.3")).toBe(false);
  expect(isNewerVersion("1.2.3", "1.3.0")).toBe(false);
  // "2" lacks the other two numbers, so it isn't a version and the comparison is false.
  expect(isNewerVersion("2", "1.0.0")).toBe(false);
  expect([isMajorUpgrade("1.10.0", "1.9.9"), isMajorUpgrade("2.0.0", "1.9.9")]).toEqual([false, true]);
});
