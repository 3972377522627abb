/*
 * Runs the settings pickers and the JSON limits on plain values. The pickers must keep the known
 * keys with valid values, converted where a schema allows it, and drop a bad entry without failing
 * the record.
 */
import { describe, expect, it } from "vitest";
import { pickClientSettings } from "./clientSettings.ts";
import { isBoundedJson } from "./isBoundedJson.ts";
import { pickUserSettings } from "./userSettings.ts";

const frame = { width: 800, height: 600, maximized: true };

describe("settings sent between processes", () => {
  // One bad field drops its whole setting: "wide" becomes `NaN`, so `lastFrame` is left out.
  // `toString` checks that names inherited by the schema table don't count as known keys.
  it.each([
    [{ lastFrame: { width: "800", height: 600, maximized: 1 } }, { lastFrame: frame }],
    [{ lastFrame: { width: 800, height: 600 } }, {}],
    [{ lastFrame: { ...frame, width: "wide" } }, {}],
    [{ lastFrame: null, autoFmt: { isEnabled: true, disabledRules: ["a", 2] } }, {}],
    [
      { autoFmt: { isEnabled: true, disabledRules: ["a"], more: 1 }, other: 1, toString: 1 },
      { autoFmt: { isEnabled: true, disabledRules: ["a"] } },
    ],
    [{ lastFrame: frame, spellchecking: { isAutoCheckingEnabled: false } }, { lastFrame: frame }],
  ])("include the valid user settings of %j", (record, settings) => {
    expect(pickUserSettings(record)).toEqual(settings);
  });

  it.each([
    [{ hideReadOnlyModal: true }, { hideReadOnlyModal: "true" }],
    [{ hideReadOnlyModal: "false" }, { hideReadOnlyModal: "false" }],
    [{ hideReadOnlyModal: 1, spellchecking: {} }, {}],
    [
      { lastFrame: frame, spellchecking: { isAutoCheckingEnabled: false } },
      { spellchecking: { isAutoCheckingEnabled: false } },
    ],
  ])("include the valid file settings of %j", (record, settings) => {
    expect(pickClientSettings(record)).toEqual(settings);
  });
});

describe("isBoundedJson", () => {
  // With 16 levels, the inner 1 is visited at depth 16, the deepest one allowed.
  const nested = (levels: number): unknown => (levels ? [nested(levels - 1)] : 1);
  // Used twice below without being a cycle, as an object is only refused inside itself.
  const shared = { a: 1 };
  const cycle: unknown[] = [];
  cycle.push({ cycle });

  // A string costs its length plus 1 for the visit, so 262,144 characters exceed the budget of
  // 262,144. The 200,000 two-byte letters pass that count, but fail on the encoded size.
  it.each<[name: string, value: unknown, accepted: boolean]>([
    ["plain data", { a: [1, "two", null, true], shared, again: shared }, true],
    ["16 levels", nested(16), true],
    ["17 levels", nested(17), false],
    ["a string below the limit", "x".repeat(262_140), true],
    ["a string at the limit", "x".repeat(262_144), false],
    ["a string with too many bytes", "я".repeat(200_000), false],
    ["a dangerous key", JSON.parse('{"__proto__": 1}'), false],
    ["a number that JSON can't represent", [Number.NaN], false],
    ["a date", { date: new Date() }, false],
    ["a missing value", { a: undefined }, false],
    ["a cycle", cycle, false],
  ])("decides whether to accept %s", (_, value, accepted) => {
    expect(isBoundedJson(value)).toBe(accepted);
  });
});
