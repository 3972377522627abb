import {
  type Feature,
  fileFeature,
  helpFeature,
  modeFeature,
  regionNavigation,
  testApiFeature,
  undoFeature,
} from "@zorvy/editor-shared";
import { commandManager } from "./editing/CommandManager.ts";
import { sheetsStore } from "./sheets/SheetsStore.ts";

/** All that the editor of workbooks can do. Where features share a key the earlier one is asked first. */
export const features: readonly Feature[] = [
  // What every editor has.
  fileFeature,
  modeFeature,
  regionNavigation,
  helpFeature,
  undoFeature(commandManager),
  // What the user sees of the workbook.
  { services: [sheetsStore] },
  // Off until a test switches it on.
  testApiFeature(() => import("./testApi.ts")),
];
