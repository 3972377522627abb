import { Badge } from "@zorvy/design-system";
import { useEffect } from "react";
import { t } from "./messages.ts";
import { onboardingsService } from "./OnboardingsService.ts";

/** Marks a menu item as new. The number of days for which it is shown starts when the user first sees it. */
export function NewFeatureBadge({ flag }: { flag: string }) {
  useEffect(() => void onboardingsService.markAsShown(flag), [flag]);
  return <Badge>{t("new")}</Badge>;
}
