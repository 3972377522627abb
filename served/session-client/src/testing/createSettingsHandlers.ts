/*
 * Answers the settings routes from memory, with one object of settings for each owner, created on
 * first use. Users are keyed by their id and documents by the document object itself, so the two
 * can share a map.
 */
import type { RouteHandlers } from "./createSessionHandlers.ts";

type Settings = Record<string, unknown>;

/** The handlers of the routes for settings of users and documents. */
export function createSettingsHandlers(): RouteHandlers {
  const stored = new Map<unknown, Settings>();
  const settingsOf = (owner: unknown) => {
    if (!stored.has(owner)) stored.set(owner, {});
    return stored.get(owner)!;
  };
  return {
    getUserSettings: ({ user, values }) => settingsOf(user.id)[values.key!],
    putUserSettings: ({ user, values, body }) => void (settingsOf(user.id)[values.key!] = body),
    // Returns the stored object itself, so later writes show in it.
    getAllUserSettings: ({ user }) => settingsOf(user.id),
    getResourceSettings: ({ document, values }) => settingsOf(document)[values.key!],
    putResourceSettings: ({ document, values, body }) => void (settingsOf(document)[values.key!] = body),
    getAllResourceSettings: ({ document }) => settingsOf(document),
  };
}
