import type { Answer } from "@zorvy/desktop-ipc";
import {
  applySurfaceChanges,
  type DevtoolsChange,
  type DevtoolsSettingsData,
  type DevtoolsState,
  type DevtoolsSurface,
  defaultDevtoolsSettings,
  devtoolsSettings,
  migrateDevtoolsSettings,
} from "@zorvy/desktop-ipc/devtools";
import { logger, observable } from "@zorvy/signals";
import { err, ok, toError, unwrap, VError } from "@zorvy/utils";
import { is } from "valibot";
import type { SettingsDocument, SettingsDocumentAccess } from "../SettingsManager/SettingsDocument.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";

const SIZE_LIMIT = 256 * 1024;
/** Every new window gets the flags in its initial state, whose size is limited. */
const FLAGS_LIMIT = 8 * 1024;

/** The stored settings of the developer tools, shared by all windows. */
export class DevtoolsSettings {
  @observable.ref accessor state: Pick<DevtoolsState, "revision" | "settings" | "loadError"> = {
    revision: 0,
    settings: defaultDevtoolsSettings(),
    loadError: null,
  };
  readonly #document: SettingsDocument;
  /** Earlier versions stored the flags in a file of their own. */
  readonly #earlierFlags: SettingsDocument;

  constructor(settings: SettingsManager) {
    this.#document = settings.document("devtools-settings.json");
    this.#earlierFlags = settings.document("feature-flags.json");
  }

  /** Loads the stored settings. Invalid ones stay on the disk until a reset, and `loadError` has the reason. */
  async load(): Promise<void> {
    try {
      this.#publish(await this.#document.transaction((access) => this.#read(access)));
    } catch (error) {
      logger.error("Unable to load the settings of the developer tools", "desktop", { error });
      this.#publish(this.state.settings, toError(error).message);
    }
  }

  /** Applies a change made in a window. "surface" changes only affect windows of the same kind. */
  change(change: DevtoolsChange, surface: DevtoolsSurface): Promise<Answer<undefined>> {
    return this.#update((settings) => applyChange(settings, change, surface));
  }

  /**
   * Also works if the stored settings are invalid, but then isn't stored: developers need the tools to reset the
   * settings.
   */
  async setEnabled(enabled: boolean): Promise<Answer<undefined>> {
    const { settings, loadError } = this.state;
    if (loadError === null) return this.#update((current) => ({ ...current, enabled }));
    this.#publish({ ...settings, enabled }, loadError);
    return ok();
  }

  /** Restores the defaults, but leaves the tools enabled or disabled. */
  reset(): Promise<Answer<undefined>> {
    return this.#document.transaction((access) =>
      this.#write(access, defaultDevtoolsSettings(this.state.settings.enabled)),
    );
  }

  #update(change: (settings: DevtoolsSettingsData) => DevtoolsSettingsData): Promise<Answer<undefined>> {
    return this.#document.transaction(async (access) => {
      const { settings, loadError } = this.state;
      return loadError === null ? this.#write(access, change(settings)) : err(loadError);
    });
  }

  async #write({ write }: SettingsDocumentAccess, settings: DevtoolsSettingsData): Promise<Answer<undefined>> {
    const problem = problemOf(settings);
    if (problem) return err(problem);
    const written = await write(settings);
    if (!written.ok) return err(written.error.message);
    this.#publish(settings);
    return ok();
  }

  async #read({ read, write }: SettingsDocumentAccess): Promise<DevtoolsSettingsData> {
    const stored = await read(SIZE_LIMIT);
    if (!stored.ok && stored.error.code !== "FILE_NOT_FOUND") throw stored.error;
    const value = stored.ok ? stored.payload : false;
    // The first version stored only whether the tools were enabled.
    const settings =
      typeof value === "boolean"
        ? { ...defaultDevtoolsSettings(value), featureFlags: await this.#readEarlierFlags() }
        : migrateDevtoolsSettings(value);
    const problem = settings ? problemOf(settings) : "Invalid DevTools settings document";
    if (!settings || problem) throw new VError(problem!);
    if (settings !== value) unwrap(await write(settings), (error) => error);
    return settings;
  }

  async #readEarlierFlags(): Promise<string[]> {
    const stored = await this.#earlierFlags.read(SIZE_LIMIT);
    if (!stored.ok && stored.error.code === "FILE_NOT_FOUND") return [];
    const flags: unknown = unwrap(stored, (error) => error);
    if (!Array.isArray(flags) || !flags.every((flag) => typeof flag === "string")) {
      throw new VError("Invalid legacy feature flags");
    }
    return [...new Set(flags.map(normalizeFlag).filter(Boolean))].sort();
  }

  #publish(settings: DevtoolsSettingsData, loadError: string | null = null): void {
    this.state = { revision: this.state.revision + 1, settings, loadError };
  }
}

function applyChange(
  settings: DevtoolsSettingsData,
  change: DevtoolsChange,
  surface: DevtoolsSurface,
): DevtoolsSettingsData {
  switch (change.kind) {
    case "authEnvironment":
    case "recordLogs":
      return { ...settings, [change.kind]: change.value };
    case "recoveryInterval":
    case "updateSimulation":
      return { ...settings, [change.kind]: { ...settings[change.kind], ...change.value } };
    case "featureFlag": {
      const flag = normalizeFlag(change.flag);
      const others = settings.featureFlags.filter((other) => other !== flag);
      return { ...settings, featureFlags: change.enabled ? [...others, flag].sort() : others };
    }
    case "surface": {
      const changed = applySurfaceChanges(settings.surfaces[surface], change.changes);
      return { ...settings, surfaces: { ...settings.surfaces, [surface]: changed } };
    }
  }
}

/** Returns an empty string for an invalid flag. */
function normalizeFlag(text: string): string {
  const flag = text.trim();
  return /[\s,;]/.test(flag) ? "" : flag;
}

function problemOf(settings: DevtoolsSettingsData): string | undefined {
  if (!is(devtoolsSettings, settings)) return "Invalid DevTools settings";
  if (Buffer.byteLength(JSON.stringify(settings, undefined, 2)) > SIZE_LIMIT) {
    return "DevTools settings document exceeds the size limit";
  }
  if (encodeURIComponent(JSON.stringify(settings.featureFlags)).length > FLAGS_LIMIT) return "Too many feature flags";
}
