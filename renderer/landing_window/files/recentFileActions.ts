/*
 * Sends the requests for a recent file and brings `recentFilesStore` in line with the outcome.
 * Each action passes its request to `follow`, which counts the click if it has an event name,
 * waits for the answer and hands it back to the caller.
 */
import { type Answer, analytics, type RecentFileEntry } from "@zorvy/desktop-ipc";
import { landingApi, responseOf } from "../landingApi.ts";
import { recentFilesStore } from "./RecentFilesStore.ts";

/** The actions for a recent file. When they resolve, the list is up to date. */
export const recentFileActions = {
  open: ({ path }: RecentFileEntry) => follow("Open", path, landingApi.OpenPath.ask(path)),
  showInFolder: ({ path }: RecentFileEntry) => follow("Show_in_folder", path, landingApi.ShowInFolder.ask(path)),
  // `renameFile` and `deleteFile` are counted when their dialogs open, not here.
  renameFile: ({ path }: RecentFileEntry, name: string) =>
    follow(undefined, path, landingApi.RenameFile.ask({ path, name })),
  deleteFile: ({ path }: RecentFileEntry, permanently: boolean) =>
    follow(undefined, path, landingApi.DeleteFile.ask({ path, permanently })),
  removeFromRecent: ({ path }: RecentFileEntry) => follow("Remove", path, landingApi.RemoveFromRecent.ask(path)),
};

export function countFileAction(event: string): void {
  analytics.count(["Hub", "Recent", event, "Click"]);
}

/**
 * The request is already under way when this is called. Success reloads the list; "not-found" only
 * marks the row as missing, so the entry stays; other failures change nothing.
 */
async function follow<Payload>(
  event: string | undefined,
  path: string,
  asked: Promise<Answer<Payload>>,
): Promise<Answer<Payload>> {
  if (event) countFileAction(event);
  const answer = await responseOf(asked);
  if (answer.ok) await recentFilesStore.refresh();
  else if (answer.error === "not-found") recentFilesStore.setFileState(path, "missing");
  return answer;
}
