import * as v from "valibot";
import { type SettingsOf, settingsRecord } from "./settingsRecord.ts";

const clientSettings = {
  /** Whether to hide the notice that the file is read-only: "true" or "false". */
  hideReadOnlyModal: v.union([v.string(), v.pipe(v.boolean(), v.transform(String))]),
  spellchecking: v.object({ isAutoCheckingEnabled: v.boolean() }),
};

/** The user's settings for one file. */
export type ClientSettings = SettingsOf<typeof clientSettings>;

export const clientSettingsRecord = settingsRecord(clientSettings);

/** Returns the valid settings for one file in a record from a renderer or from the disk. */
export function pickClientSettings(record: object): ClientSettings {
  return v.parse(clientSettingsRecord, record);
}
