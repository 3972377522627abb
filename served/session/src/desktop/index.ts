import { localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { SyncedLocalSession } from "./SyncedLocalSession.ts";

/** Makes the page of a local file exchange its edits with the desktop application. No service may be in use yet. */
export function syncWithDesktop(): void {
  service.override(localSession, SyncedLocalSession);
}
