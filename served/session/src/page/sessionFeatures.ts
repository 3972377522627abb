import type { Feature } from "@zorvy/editor-shared";
import { downloadFeature } from "../host/downloadFeature.ts";
import { noticesFeature } from "../notices/noticesFeature.ts";
import { presenceFeature } from "../presence/presenceFeature.ts";
import { rum } from "../statistics/Rum.ts";
import { syncStatusFeature } from "../status/syncStatusFeature.ts";

/** What a served page has besides its editor's own features. The list is read before the first page is painted. */
export const sessionFeatures: readonly Feature[] = [
  syncStatusFeature,
  downloadFeature,
  presenceFeature,
  noticesFeature,
  { services: [rum] },
];
