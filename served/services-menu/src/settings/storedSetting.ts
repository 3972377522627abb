import { userSettingsStore } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";

/** The viewer's server keeps no settings, so the browser does. */
const isKeptHere = () => appSettings().profile === "viewer";

/** A setting of the user that only the pages of a server know. It is whatever JSON was stored: check it. */
export function storedSetting(name: string): unknown {
  return isKeptHere()
    ? userSettingsStore.getLocalStorageSettings(name)
    : userSettingsStore.getUserSettings(name as never);
}

/** Returns whether it was stored. This page has the new value in any case. */
export async function storeSetting(name: string, value: unknown): Promise<boolean> {
  if (!isKeptHere()) return userSettingsStore.updateUserSetting(name as never, value as never);
  userSettingsStore.updateLocalStorageSetting(name, value);
  return true;
}
