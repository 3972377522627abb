import { userSettingsStore } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";

/** The viewer's server stores no settings, so they are kept in the browser. */
const isStoredLocally = () => appSettings().profile === "viewer";

/** Returns a setting of the user that only web pages use. The value isn't validated. */
export function readStoredSetting(name: string): unknown {
  return isStoredLocally()
    ? userSettingsStore.getLocalStorageSettings(name)
    : userSettingsStore.getUserSettings(name as never);
}

/** Stores a setting. Returns whether that succeeded; the value applies in this web page in any case. */
export async function storeSetting(name: string, value: unknown): Promise<boolean> {
  if (!isStoredLocally()) return userSettingsStore.updateUserSetting(name as never, value as never);
  userSettingsStore.updateLocalStorageSetting(name, value);
  return true;
}
