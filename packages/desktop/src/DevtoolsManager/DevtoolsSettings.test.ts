/*
 * Stores settings in a temporary folder, loads them through a real SettingsManager, and compares
 * the state in memory with the file on the disk. Each test starts with an empty folder and a
 * mocked logger. The load helper creates a new manager each time, so whatever a second load
 * returns must have been written before. The last tests merge changes from several windows and
 * check which changes isDevtoolsChange refuses.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type DevtoolsChange, defaultDevtoolsSettings, isDevtoolsChange } from "@zorvy/desktop-ipc/devtools";
import { logger, service } from "@zorvy/signals";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { DevtoolsSettings } from "./DevtoolsSettings.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "devtools-"));
  service.mock(logger, { info: vi.fn(), error: vi.fn() });
});
afterEach(() => rmSync(folder, { recursive: true }));

const file = (name = "devtools-settings.json") => join(folder, name);
const store = (value: unknown, name?: string) => writeFileSync(file(name), JSON.stringify(value));
const stored = () => JSON.parse(readFileSync(file(), "utf8"));
async function load(): Promise<DevtoolsSettings> {
  const settings = new DevtoolsSettings(new SettingsManager(folder));
  await settings.load();
  return settings;
}

const current = { ...defaultDevtoolsSettings(true), featureFlags: ["A"], recordLogs: true };

describe("the stored settings of the developer tools", () => {
  it("are upgraded from every earlier format", async () => {
    // The earlier formats are stored without recoveryInterval, so the expected value can only come
    // from the defaults that the migration fills in.
    const { recoveryInterval, ...earlier } = current;
    for (const version of [1, 2, 3]) {
      store({ ...earlier, version });
      expect((await load()).state).toMatchObject({ settings: current, loadError: null });
      expect(stored()).toEqual(current);
    }

    // A bare boolean is the oldest format, and its flags are in the second file. Trimming turns "
    // A " into a duplicate of "A", "two words" becomes an empty string and is dropped, and sorting
    // puts A before B.
    store(true);
    store(["B", " A ", "A", "two words"], "feature-flags.json");
    const imported = { ...defaultDevtoolsSettings(true), featureFlags: ["A", "B"] };
    expect((await load()).state.settings).toEqual(imported);
    expect(stored()).toEqual(imported);
  });

  // The large text has 300,000 characters, while the whole document may have 262,144 bytes.
  it.each([
    ["of a later version", { ...current, version: 5 }],
    ["with an unknown key", { ...current, more: 1 }],
    ["with two flags in one", { ...current, featureFlags: ["A B"] }],
    ["that are too large", { ...current, surfaces: { ...current.surfaces, hub: { text: "x".repeat(300_000) } } }],
    ["with more flags than a window can start with", { ...current, featureFlags: manyFlags() }],
  ])("%s stay unchanged until a reset", async (_, value) => {
    store(value);
    const settings = await load();
    expect(settings.state).toMatchObject({ settings: defaultDevtoolsSettings(), loadError: expect.any(String) });

    // The tools must open nevertheless, as they are needed to reset the settings.
    expect(await settings.setEnabled(true)).toMatchObject({ ok: true });
    // Refused because loadError is set. The call before it succeeded only because setEnabled then
    // changes nothing but the state in memory, which is why the file is still the same.
    expect(await settings.change({ kind: "recordLogs", value: true }, "hub")).toMatchObject({ ok: false });
    expect(stored()).toEqual(value);
    expect(await settings.reset()).toMatchObject({ ok: true });
    expect(settings.state.loadError).toBeNull();
    // The tools stay enabled, since reset takes that value from the state in memory.
    expect(stored()).toEqual(defaultDevtoolsSettings(true));
  });

  it("are unusable if they aren't JSON", async () => {
    writeFileSync(file(), "{");
    expect((await load()).state.loadError).toEqual(expect.any(String));
    expect(readFileSync(file(), "utf8")).toBe("{");
  });
});

it("applies and stores changes of several windows", async () => {
  const settings = await load();
  // All changes start at once. Each one reads the state inside its transaction, so it builds on
  // the result of the one before instead of overwriting it.
  await Promise.all([
    settings.change({ kind: "featureFlag", flag: " B", enabled: true }, "hub"),
    settings.change({ kind: "featureFlag", flag: "A", enabled: true }, "document"),
    settings.change({ kind: "updateSimulation", value: { state: "ready" } }, "document"),
    settings.change({ kind: "updateSimulation", value: { arrival: "initial" } }, "hub"),
    settings.change({ kind: "surface", changes: [{ path: ["windows", "main"], value: { x: 1 } }] }, "document"),
    settings.change({ kind: "surface", changes: [{ path: ["windows", "main", "y"], value: 2 }] }, "document"),
    settings.change({ kind: "surface", changes: [{ path: ["windows", "main", "x"], remove: true }] }, "document"),
  ]);
  expect(settings.state.settings).toMatchObject({
    featureFlags: ["A", "B"],
    updateSimulation: { state: "ready", outcome: null, arrival: "initial" },
    surfaces: { hub: {}, document: { windows: { main: { y: 2 } } } },
  });
  expect((await load()).state.settings).toEqual(settings.state.settings);

  const before = settings.state;
  // The first flag is normalized to an empty string. The text of the second change is just below
  // the limit by itself, but the rest of the document takes it over.
  const refused: DevtoolsChange[] = [
    { kind: "featureFlag", flag: "a b", enabled: true },
    { kind: "surface", changes: [{ path: ["text"], value: "x".repeat(262_000) }] },
  ];
  for (const change of refused) expect(await settings.change(change, "hub")).toMatchObject({ ok: false });
  // Compares the identity, as publishing creates a new object even for equal settings.
  expect(settings.state).toBe(before);
});

// JSON.parse creates an own property named __proto__, whereas an object literal would set the
// prototype and leave nothing to find.
it.each([
  { kind: "surface", changes: [{ path: ["__proto__", "polluted"], value: 1 }] },
  { kind: "surface", changes: [{ path: ["a"], value: JSON.parse('{"__proto__": 1}') }] },
  { kind: "surface", changes: [{ path: [], value: 1 }] },
  { kind: "surface", changes: Array(1001).fill({ path: ["a"], value: 1 }) },
  { kind: "recoveryInterval", value: { seconds: 0 } },
  { kind: "updateSimulation", value: {} },
  { kind: "updateSimulation", value: { state: null, outcome: "failed" } },
  { kind: "enabled", value: true },
])("refuses the change %j", (change) => expect(isDevtoolsChange(change)).toBe(false));

/**
 * The names alone have 10 × 14 + 90 × 15 + 500 × 16 = 9490 characters, more than the 8192 allowed
 * for the encoded list.
 */
function manyFlags(): string[] {
  return Array.from({ length: 600 }, (_, index) => `ZRV-${index}.someFlag`);
}
