import { isPlainObject, isUnsafeKey } from "@zorvy/utils";
import * as v from "valibot";
import { isBoundedJson } from "../settings/isBoundedJson.ts";

const surface = v.picklist(["hub", "document", "spreadsheet"]);
/** The kind of a window; "hub" is the start window. */
export type DevtoolsSurface = v.InferOutput<typeof surface>;

const boundedJson = v.custom<unknown>(isBoundedJson);
const surfaceSettings = v.custom<Record<string, unknown>>(isPlainObject);
const authEnvironment = v.nullable(v.picklist(["testing", "production"]));

const updateSimulation = v.pipe(
  v.strictObject({
    state: v.nullable(v.picklist(["idle", "ready", "mandatory", "checking", "installing"])),
    outcome: v.nullable(v.picklist(["installed", "failed"])),
    arrival: v.picklist(["runtime", "initial"]),
  }),
  v.check(({ state, outcome }) => state !== null || outcome === null),
);
/** The update state that the user interface shows instead of the real one. `undefined` shows the real one. */
export type UpdateSimulation = v.InferOutput<typeof updateSimulation>;

const recoveryInterval = v.strictObject({
  enabled: v.boolean(),
  // Timers support at most 2^31 milliseconds.
  seconds: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(2_147_483)),
});

const flagList = v.pipe(
  v.array(v.pipe(v.string(), v.maxLength(256), v.regex(/^[^\s,;]+$/))),
  v.check((flags) => new Set(flags).size === flags.length),
);

export const devtoolsSettings = v.pipe(
  boundedJson,
  v.strictObject({
    version: v.literal(4),
    enabled: v.boolean(),
    featureFlags: flagList,
    authEnvironment,
    recordLogs: v.boolean(),
    updateSimulation,
    recoveryInterval,
    /** The settings of each kind of window. */
    surfaces: v.strictObject({ hub: surfaceSettings, document: surfaceSettings, spreadsheet: surfaceSettings }),
    legacyStorageImported: v.array(surface),
  }),
);
/** All stored settings of the developer tools, shared by all windows. */
export type DevtoolsSettingsData = v.InferOutput<typeof devtoolsSettings>;

export function defaultDevtoolsSettings(enabled = false): DevtoolsSettingsData {
  return {
    version: 4,
    enabled,
    featureFlags: [],
    authEnvironment: null,
    recordLogs: false,
    updateSimulation: { state: null, outcome: null, arrival: "runtime" },
    recoveryInterval: { enabled: false, seconds: 30 },
    surfaces: { hub: {}, document: {}, spreadsheet: {} },
    legacyStorageImported: [],
  };
}

/** Converts stored settings, including those of earlier versions. Returns `undefined` if they are invalid. */
export function migrateDevtoolsSettings(stored: unknown): DevtoolsSettingsData | undefined {
  const isEarlier =
    isPlainObject(stored) && [1, 2, 3].includes(stored.version as number) && !("recoveryInterval" in stored);
  const { recoveryInterval } = defaultDevtoolsSettings();
  const settings = isEarlier ? { ...stored, version: 4, recoveryInterval } : stored;
  return v.is(devtoolsSettings, settings) ? (settings as DevtoolsSettingsData) : undefined;
}

const surfaceChange = v.pipe(
  v.union([
    v.strictObject({ path: v.array(v.string()), value: boundedJson }),
    v.strictObject({ path: v.array(v.string()), remove: v.literal(true) }),
  ]),
  v.check(({ path }) => path.length >= 1 && path.length <= 12 && path.every(isSafeName)),
);
export type SurfaceChange = v.InferOutput<typeof surfaceChange>;

/** A schema for some members of a record. They must be valid together with the members of `rest`. */
const partOf = <Entries extends v.ObjectEntries, Whole extends v.GenericSchema>(
  entries: Entries,
  whole: Whole,
  rest: v.InferOutput<Whole>,
) =>
  v.pipe(
    v.partial(v.strictObject(entries)),
    v.check((part) => Object.keys(part).length > 0 && v.is(whole, { ...(rest as object), ...part })),
  );

export const devtoolsChange = v.pipe(
  boundedJson,
  v.variant("kind", [
    v.strictObject({ kind: v.literal("authEnvironment"), value: authEnvironment }),
    v.strictObject({ kind: v.literal("recordLogs"), value: v.boolean() }),
    v.strictObject({
      kind: v.literal("recoveryInterval"),
      value: partOf(recoveryInterval.entries, recoveryInterval, { enabled: false, seconds: 30 }),
    }),
    v.strictObject({
      kind: v.literal("updateSimulation"),
      value: partOf(updateSimulation.entries, updateSimulation, { state: "idle", outcome: null, arrival: "runtime" }),
    }),
    v.strictObject({
      kind: v.literal("featureFlag"),
      flag: v.pipe(v.string(), v.minLength(1), v.maxLength(256)),
      enabled: v.boolean(),
    }),
    v.strictObject({ kind: v.literal("surface"), changes: v.pipe(v.array(surfaceChange), v.maxLength(1000)) }),
  ]),
);
/** A change of the settings by a window. A "surface" change only affects windows of the same kind. */
export type DevtoolsChange = v.InferOutput<typeof devtoolsChange>;

export function isDevtoolsChange(value: unknown): value is DevtoolsChange {
  return v.is(devtoolsChange, value);
}

export const devtoolsState = v.strictObject({
  revision: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  settings: devtoolsSettings,
  surface,
  /** Why the stored settings are invalid. They stay unchanged until a reset. */
  loadError: v.nullable(v.string()),
  /** The account environment of this run. */
  activeAuthEnvironment: authEnvironment,
});
/** The settings as sent to windows. */
export type DevtoolsState = v.InferOutput<typeof devtoolsState>;

/**
 * Returns a copy of nested records with some members set or removed. Values that aren't records are replaced if a path
 * leads through them.
 */
export function applySurfaceChanges(
  settings: Record<string, unknown>,
  changes: readonly SurfaceChange[],
): Record<string, unknown> {
  const changed = structuredClone(settings);
  for (const change of changes) {
    const names = [...change.path];
    const last = names.pop()!;
    let record = changed;
    for (const name of names) {
      if (!isPlainObject(record[name])) record[name] = {};
      record = record[name] as Record<string, unknown>;
    }
    if ("remove" in change) delete record[last];
    else record[last] = structuredClone(change.value);
  }
  return changed;
}

function isSafeName(name: string): boolean {
  return name.length >= 1 && name.length <= 256 && !isUnsafeKey(name);
}
