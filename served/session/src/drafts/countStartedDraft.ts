import { analytics } from "@zorvy/desktop-ipc";
import type { UiSource } from "@zorvy/editor-shared";
import { viewerOpenEventService } from "../statistics/ViewerOpenEventService.ts";

/** Counts that a user has started a draft, and from which part of the user interface. Never throws. */
export function countStartedDraft(source: UiSource): void {
  const count = (kind: "active" | "available", ...path: string[]) =>
    analytics.count([viewerOpenEventService.getDraftPrefix(kind), "Draft", "Create", ...path]);
  count("available", "Start_editing", source, "User_action");
  count("available", "Attempt", "Canvas", "App_action");
  count("active", "Success", "Canvas", "App_action");
}
