import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { SyncedLocalSession } from "./SyncedLocalSession.ts";

/**
 * Makes the web page of a local file exchange its edits with the desktop application. Call it before any service is
 * used.
 */
export function syncWithDesktop(): void {
  service.override(localSession, SyncedLocalSession);
}
