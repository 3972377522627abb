import type { FilePresence, RecentFileEntry } from "@zorvy/desktop-ipc";
import { observable, service } from "@zorvy/signals";
import { landingApi, responseOf } from "../landingApi.ts";

/** The recent files and their state on disk. */
export class RecentFilesStore {
  @observable.ref accessor entries: readonly RecentFileEntry[] = [];
  readonly #presence = observable.map<string, FilePresence>();
  readonly #hasCopy = observable.map<string, boolean>();
  #revision = 0;

  isMissing(path: string): boolean {
    return this.#presence.get(path) === "missing";
  }

  /** Whether the file has a recovery copy. */
  hasCopy(path: string): boolean {
    return this.#hasCopy.get(path) ?? false;
  }

  setFileState(path: string, presence: FilePresence): void {
    this.#presence.set(path, presence);
  }

  /** Loads the list. Resolves before the files are checked on disk, which may be slow. */
  async refresh(): Promise<void> {
    const revision = ++this.#revision;
    const answer = await responseOf(landingApi.RecentFiles.ask());
    if (!answer.ok) return;
    // The main process responds to these requests in their order, so a newer list is never replaced by an older one.
    this.entries = answer.payload;
    void this.#examine(revision);
  }

  async #examine(revision: number): Promise<void> {
    for (const { path } of this.entries) {
      if (revision !== this.#revision) return;
      const presence = await responseOf(landingApi.LocateRecentFile.ask(path));
      if (presence.ok) this.setFileState(path, presence.payload);
      if (!presence.ok || presence.payload === "blocked") continue;
      const hasCopy = await responseOf(landingApi.HasRecoveryCopy.ask(path));
      this.#hasCopy.set(path, hasCopy.ok && hasCopy.payload);
    }
  }
}

export const recentFilesStore = service(RecentFilesStore);
