import { service } from "@zorvy/signals";
import type { ReactNode } from "react";

/** Marks what is new in the menus. */
export class FeatureBadges {
  /**
   * The badge of a piece of news. Only a page that tells its users of news puts a function here. What it reads is
   * observed.
   */
  badgeOf: (news: string) => ReactNode = () => undefined;
}

export const featureBadges = service(FeatureBadges);
