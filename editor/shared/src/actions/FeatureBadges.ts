import { service } from "@zorvy/signals";
import type { ReactNode } from "react";

/** Marks what is new in the menus. Only a page that tells its users of news has something to put there. */
export class FeatureBadges {
  /** Called while the menu is open. What it reads is observed. */
  badgeOf(_news: string): ReactNode {
    return undefined;
  }
}

export const featureBadges = service(FeatureBadges);
