import * as v from "valibot";
import { type SettingsOf, settingsRecord } from "./settingsRecord.ts";

const side = v.pipe(v.unknown(), v.transform(Number), v.number(), v.finite());

const userSettings = {
  /** The language of all windows and dialogs, as "en". Without it they speak Russian. */
  language: v.string(),
  /** The size of the last editor window, and where it was. */
  lastFrame: v.object({
    width: side,
    height: side,
    maximized: v.pipe(v.unknown(), v.transform(Boolean)),
    position: v.optional(v.object({ x: v.number(), y: v.number() })),
  }),
  /** The preferences of automatic formatting. */
  autoFmt: v.object({ isEnabled: v.boolean(), disabledRules: v.array(v.string()) }),
};

/** What a user has set for all documents, as far as pages may read and write it. */
export type UserSettings = SettingsOf<typeof userSettings>;

export const userSettingsRecord = settingsRecord(userSettings);

/** The usable user settings of a record that a page sent or a file held. */
export function pickUserSettings(record: object): UserSettings {
  return v.parse(userSettingsRecord, record);
}
