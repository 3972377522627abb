import {
  type Feature,
  fileFeature,
  helpFeature,
  modeFeature,
  printFeature,
  regionNavigation,
} from "@zorvy/editor-shared";
import { pagesFeature } from "./page/pagesFeature.ts";
import { tablesFeature } from "./tables/tablesFeature.ts";
import { zoomFeature } from "./view/zoomFeature.ts";

/**
 * All that the editor of text documents can do. Where features share a key the earlier one is asked first, so what acts
 * only in some places, as on a selected picture, stands before what acts in any text.
 */
export const features: readonly Feature[] = [
  // What every editor has.
  fileFeature,
  modeFeature,
  regionNavigation,
  printFeature,
  helpFeature,
  // What acts in some places only.
  tablesFeature,
  // What the user sees of the document.
  pagesFeature,
  zoomFeature,
];
