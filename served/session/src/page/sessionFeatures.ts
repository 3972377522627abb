import type { Feature } from "@zorvy/editor-shared";
import { downloadFeature } from "../host/downloadFeature.ts";
import { noticesFeature } from "../notices/noticesFeature.ts";
import { presenceFeature } from "../presence/presenceFeature.ts";
import { rum } from "../statistics/Rum.ts";
import { syncStatusFeature } from "../status/syncStatusFeature.ts";

/**
 * The features of all web pages in an editing session, in addition to those of the editor. The list is read before the
 * first paint.
 */
export const sessionFeatures: readonly Feature[] = [
  syncStatusFeature,
  downloadFeature,
  presenceFeature,
  noticesFeature,
  { services: [rum] },
];
