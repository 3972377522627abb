import { appStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { SessionAppStore } from "../session/SessionAppStore.ts";

/** Makes this a page that edits a workbook with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  service.override(appStore, SessionAppStore);
}
