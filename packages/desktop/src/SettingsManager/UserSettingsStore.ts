import { pickUserSettings, type UserSettings } from "@zorvy/desktop-ipc";
import type { FileResult } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";
import type { SettingsDocument } from "./SettingsDocument.ts";
import { StoredValue } from "./StoredValue.ts";

/** The user's settings for all documents. */
export class UserSettingsStore {
  readonly #settings: StoredValue<UserSettings>;

  constructor(document: SettingsDocument) {
    this.#settings = new StoredValue(
      document,
      (stored) => pickUserSettings(isPlainObject(stored) ? stored : { language: findLanguageSetting(stored) }),
      (made) => {
        if (made.ok) logger.info("Created default user settings file", "desktop");
        else logger.warn("Failed to write default user settings file", "desktop", { error: made.error });
      },
    );
  }

  /** Returns the settings, or an empty object if they can't be read. */
  async get(): Promise<UserSettings> {
    const settings = await this.#settings.load();
    if (settings.ok) return settings.payload;
    logger.warn("Failed to read user settings, using defaults", "desktop", { error: settings.error });
    return {};
  }

  /** Replaces the given settings and keeps the others. */
  async write(changes: UserSettings): Promise<FileResult<UserSettings>> {
    const written = await this.#settings.update((settings) => ({ ...settings, ...changes }));
    if (written.ok)
      logger.info("User settings saved", "desktop", { additional: { path: this.#settings.document.path } });
    else logger.error("Failed to write user settings", "desktop", { error: written.error });
    return written;
  }
}

/** Returns the language in the text of a settings file, even if the file isn't valid JSON. */
export function findLanguageSetting(text: unknown): string | undefined {
  return /"language"\s*:\s*"([^"]*)"/.exec(String(text))?.[1];
}
