import { service } from "@zorvy/signals";
import type { ReactNode } from "react";

/** Badges for new features in menus. */
export class FeatureBadges {
  /** Returns the badge for the id of a new feature. Only replaced in editors that announce new features. Observed. */
  badgeOf: (news: string) => ReactNode = () => undefined;
}

export const featureBadges = service(FeatureBadges);
