import * as v from "valibot";
import { type SettingsOf, settingsRecord } from "./settingsRecord.ts";

const clientSettings = {
  /** Whether the notice that the file can't be written stays hidden: "true" or "false". */
  hideReadOnlyModal: v.union([v.string(), v.pipe(v.boolean(), v.transform(String))]),
  spellchecking: v.object({ isAutoCheckingEnabled: v.boolean() }),
};

/** What a user has set for one file. */
export type ClientSettings = SettingsOf<typeof clientSettings>;

export const clientSettingsRecord = settingsRecord(clientSettings);

/** The usable settings of one file in a record that a page sent or a file held. */
export function pickClientSettings(record: object): ClientSettings {
  return v.parse(clientSettingsRecord, record);
}
