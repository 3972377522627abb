/*
 * Pairs the planning step, which decides whether and as what a file opens, with construction of
 * file managers that all share one settings object.
 */
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import type { DocumentFactory } from "../WindowManager/EditedDocument.ts";
import { FileManager } from "./FileManager.ts";
import { planOpening } from "./opening/planOpening.ts";

/** Opens and saves documents in editor windows. */
export function documentFactory(settings: SettingsManager): DocumentFactory {
  return { plan: planOpening, createDocument: (options) => new FileManager(options, settings) };
}
