import { userSettingsStore } from "@zorvy/editor-shared";

/** A setting of the user that only the pages of a server know. It is whatever JSON was stored: check it. */
export function storedSetting(name: string): unknown {
  return userSettingsStore.getUserSettings(name as never);
}

/** Answers whether it was stored. This page has the new value in any case. */
export function storeSetting(name: string, value: unknown): Promise<boolean> {
  return userSettingsStore.updateUserSetting(name as never, value as never);
}
