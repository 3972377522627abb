import { Badge } from "@zorvy/design-system";
import { useEffect } from "react";
import { t } from "./messages.ts";
import { onboardingsService } from "./OnboardingsService.ts";

/** Marks a row of a menu as new. The days for which it shows begin when the user first sees it. */
export function NewFeatureBadge({ flag }: { flag: string }) {
  useEffect(() => void onboardingsService.markAsShown(flag), [flag]);
  return <Badge>{t("new")}</Badge>;
}
