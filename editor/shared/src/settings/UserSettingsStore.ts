import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { Initable, logger, observable, service, when } from "@zorvy/signals";
import { browserStorage, isPlainObject } from "@zorvy/utils";
import { documentHost } from "../host/DocumentHost.ts";
import { localSession } from "../host/LocalSession.ts";

const STORAGE_KEY = "zrv-settings";

export enum SettingsLoadState {
  Idle = 0,
  Loading = 1,
  Success = 2,
  Error = 3,
}

/**
 * The settings of the editor, all of them observable. The main process stores some settings of the user and the file;
 * all others are in the storage of the browser, permanently or until the window is closed.
 */
export class UserSettingsStore extends Initable {
  /** Whether loading the user's settings has finished, successfully or not. Never set for guests. */
  @observable.ref accessor isSettingsLoaded = false;
  @observable.ref accessor userSettingsState = SettingsLoadState.Idle;
  @observable.ref accessor #user: UserSettings = {};
  @observable.ref accessor #resource: ClientSettings = {};
  readonly #local = new StoredSettings(browserStorage("localStorage"));
  readonly #session = new StoredSettings(browserStorage("sessionStorage"));

  override init(): void {
    super.init();
    const load = async () => {
      await Promise.allSettled([this.#loadUserSettings(), this.#loadResourceSettings()]);
      this.isSettingsLoaded = true;
    };
    when(() => !localSession.isGuest, load);
  }

  /** Whether all available settings are loaded. Guests have none. */
  get isComplete(): boolean {
    return this.isSettingsLoaded || localSession.isGuest;
  }

  get isUserSettingsLoadError(): boolean {
    return this.userSettingsState === SettingsLoadState.Error;
  }

  getUserSettings<Key extends keyof UserSettings>(key: Key): UserSettings[Key] {
    return this.#user[key];
  }

  /** Returns whether the setting was stored. This window uses the new value in any case. */
  updateUserSetting<Key extends keyof UserSettings>(key: Key, value: UserSettings[Key]): Promise<boolean> {
    this.#user = { ...this.#user, [key]: value };
    return succeeds(() => documentHost.setUserSettings({ [key]: value }));
  }

  getResourceSettings<Key extends keyof ClientSettings>(key: Key): ClientSettings[Key] {
    return this.#resource[key];
  }

  /** Changes a setting of this file. Returns whether it was stored. */
  updateResourceSetting<Key extends keyof ClientSettings>(key: Key, value: ClientSettings[Key]): Promise<boolean> {
    this.#resource = { ...this.#resource, [key]: value };
    return succeeds(() => documentHost.setResourceSettings({ [key]: value }));
  }

  /** Returns the stored JSON value, which callers must validate. */
  getLocalStorageSettings(key: string): unknown {
    return this.#local.get(key);
  }

  /** Changes a setting for this window and those that are opened later. */
  updateLocalStorageSetting(key: string, value: unknown): void {
    this.#local.set(key, value);
  }

  getSessionStorageSettings(key: string, fallback?: unknown): unknown {
    return this.#session.get(key) ?? fallback;
  }

  updateSessionStorageSetting(key: string, value: unknown): void {
    this.#session.set(key, value);
  }

  async #loadUserSettings(): Promise<void> {
    this.userSettingsState = SettingsLoadState.Loading;
    try {
      this.#user = { ...(await documentHost.getUserSettings()), ...this.#user };
      this.userSettingsState = SettingsLoadState.Success;
    } catch (error) {
      logger.warn("failed to load user settings", "service", { error });
      this.userSettingsState = SettingsLoadState.Error;
    }
  }

  async #loadResourceSettings(): Promise<void> {
    this.#resource = { ...(await documentHost.getResourceSettings()), ...this.#resource };
  }
}

export const userSettingsStore = service(UserSettingsStore);

/** A record of settings in a browser storage. */
class StoredSettings {
  readonly #storage: Storage | undefined;
  readonly #values;

  constructor(storage: Storage | undefined) {
    this.#storage = storage;
    this.#values = observable.map<string, unknown>(this.#read(), { deep: false });
  }

  get(key: string): unknown {
    return this.#values.get(key);
  }

  set(key: string, value: unknown): void {
    this.#values.set(key, value);
    try {
      // Reads the storage again, so that changes by other windows are kept.
      this.#storage?.setItem(STORAGE_KEY, JSON.stringify({ ...this.#read(), [key]: value }));
    } catch (error) {
      logger.warn("Unable to store a setting", "service", { error, additional: { key } });
    }
  }

  #read(): Record<string, unknown> {
    try {
      const record: unknown = JSON.parse(this.#storage?.getItem(STORAGE_KEY) ?? "{}");
      return isPlainObject(record) ? record : {};
    } catch {
      return {};
    }
  }
}

async function succeeds(write: () => Promise<unknown>): Promise<boolean> {
  if (localSession.isGuest) return false;
  try {
    await write();
    return true;
  } catch {
    return false;
  }
}
