import { array, boolean, finite, number, object, pipe, string, transform, unknown } from "valibot";
import { pickSettings, type SettingsOf } from "./pickSettings.ts";

const side = pipe(unknown(), transform(Number), number(), finite());

const userSettings = {
  /** The size of the last editor window. */
  lastFrame: object({ width: side, height: side, maximized: pipe(unknown(), transform(Boolean)) }),
  /** The preferences of automatic formatting. */
  autoFmt: object({ isEnabled: boolean(), disabledRules: array(string()) }),
};

/** What a user has set for all documents, as far as pages may read and write it. */
export type UserSettings = SettingsOf<typeof userSettings>;

/** The usable user settings of a record that a page sent or a file held. */
export function pickUserSettings(record: object): UserSettings {
  return pickSettings(userSettings, record);
}
