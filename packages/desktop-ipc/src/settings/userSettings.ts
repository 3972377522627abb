import * as v from "valibot";
import { type SettingsOf, settingsRecord } from "./settingsRecord.ts";

const side = v.pipe(v.unknown(), v.transform(Number), v.number(), v.finite());

const userSettings = {
  /** The language of all windows and dialogs, such as "en". Russian by default. */
  language: v.string(),
  /** Size and position of the last editor window. */
  lastFrame: v.object({
    width: side,
    height: side,
    maximized: v.pipe(v.unknown(), v.transform(Boolean)),
    position: v.optional(v.object({ x: v.number(), y: v.number() })),
  }),
  /** The preferences for automatic formatting. */
  autoFmt: v.object({ isEnabled: v.boolean(), disabledRules: v.array(v.string()) }),
};

/** The user's settings for all documents that renderers may read and write. */
export type UserSettings = SettingsOf<typeof userSettings>;

export const userSettingsRecord = settingsRecord(userSettings);

/** Returns the valid user settings in a record from a renderer or from the disk. */
export function pickUserSettings(record: object): UserSettings {
  return v.parse(userSettingsRecord, record);
}
