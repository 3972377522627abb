import { type Answer, analytics, type RecentFileEntry } from "@zorvy/desktop-ipc";
import { answerOf, landingApi } from "../landingApi.ts";
import { recentFilesStore } from "./RecentFilesStore.ts";

/** What can be done to a recent file. When an action answers, the list shows what came of it. */
export const recentFileActions = {
  open: ({ path }: RecentFileEntry) => follow("Open", path, landingApi.OpenPath.ask(path)),
  showInFolder: ({ path }: RecentFileEntry) => follow("Show_in_folder", path, landingApi.ShowInFolder.ask(path)),
  renameFile: ({ path }: RecentFileEntry, name: string) =>
    follow("Rename", path, landingApi.RenameFile.ask({ path, name })),
  deleteFile: ({ path }: RecentFileEntry, permanently: boolean) =>
    follow("Delete", path, landingApi.DeleteFile.ask({ path, permanently })),
  removeFromRecent: ({ path }: RecentFileEntry) => follow("Remove", path, landingApi.RemoveFromRecent.ask(path)),
};

async function follow<Payload>(event: string, path: string, asked: Promise<Answer<Payload>>): Promise<Answer<Payload>> {
  analytics.count(["Hub", "Recent", event, "Click"]);
  const answer = await answerOf(asked);
  if (answer.ok) await recentFilesStore.refresh();
  else if (answer.error === "not-found") recentFilesStore.setFileState(path, "missing");
  return answer;
}
