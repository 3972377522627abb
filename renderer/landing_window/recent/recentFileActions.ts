/*
 * Sends requests about a recent file to the landing API and brings the shared list store into line
 * with the answer before the caller gets it. Each action passes its request through `follow`, so
 * callers only have to deal with the answer itself.
 */
import type { Answer, RecentFileEntry } from "@zorvy/desktop-ipc";
import { answerOf, landingApi } from "../landingApi.ts";
import { recentFilesStore } from "./RecentFilesStore.ts";

/** What can be done to a recent file. When an action answers, the list shows what came of it. */
export const recentFileActions = {
  open: ({ path }: RecentFileEntry) => follow(path, landingApi.OpenPath.ask(path)),
  showInFolder: ({ path }: RecentFileEntry) => follow(path, landingApi.ShowInFolder.ask(path)),
  renameFile: ({ path }: RecentFileEntry, name: string) => follow(path, landingApi.RenameFile.ask({ path, name })),
  deleteFile: ({ path }: RecentFileEntry, permanently: boolean) =>
    follow(path, landingApi.DeleteFile.ask({ path, permanently })),
  removeFromRecent: ({ path }: RecentFileEntry) => follow(path, landingApi.RemoveFromRecent.ask(path)),
};

async function follow<Payload>(path: string, asked: Promise<Answer<Payload>>): Promise<Answer<Payload>> {
  const answer = await answerOf(asked);
  // The refresh is awaited, so a caller that continues after a success does so once it has ended.
  // Errors other than `not-found` leave the store as it was.
  if (answer.ok) await recentFilesStore.refresh();
  else if (answer.error === "not-found") recentFilesStore.setFileState(path, "missing");
  return answer;
}
