import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import type { DocumentRoad } from "../WindowManager/EditedDocument.ts";
import { FileManager } from "./FileManager.ts";
import { planOpening } from "./planOpening.ts";

/** How documents come from their files into windows and back. */
export function documentRoad(settings: SettingsManager): DocumentRoad {
  return { plan: planOpening, createDocument: (options) => new FileManager(options, settings) };
}
