import { boolean, object, pipe, string, transform, union } from "valibot";
import { pickSettings, type SettingsOf } from "./pickSettings.ts";

const clientSettings = {
  /** Whether the notice that the file can't be written stays hidden: "true" or "false". */
  hideReadOnlyModal: union([string(), pipe(boolean(), transform(String))]),
  spellchecking: object({ isAutoCheckingEnabled: boolean() }),
};

/** What a user has set for one file. */
export type ClientSettings = SettingsOf<typeof clientSettings>;

/** The usable settings of one file in a record that a page sent or a file held. */
export function pickClientSettings(record: object): ClientSettings {
  return pickSettings(clientSettings, record);
}
