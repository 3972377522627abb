import { desktopSessionStore } from "@zorvy/desktop-ipc";
import { observable, service } from "@zorvy/signals";
import { type AppMode, appStore } from "../app/AppStore.ts";

/** The editing session of a local file. There are no other users and no server, so nothing has to be synchronized. */
export class LocalSession {
  #userId: number | undefined;

  /**
   * The id of the account, or 1. It doesn't change after it was first read, even if the user signs in or out, so that
   * undo still recognizes the user's own changes.
   */
  get userId(): number {
    return (this.#userId ??= desktopSessionStore.userId ?? 1);
  }

  /** The author name of new comments and revisions. */
  @observable.ref accessor userName = "";

  /** Whether the user is unknown, at least for now. Settings of guests can't be stored. */
  @observable.ref accessor isGuest = false;

  get canRename(): boolean {
    return this.rename !== undefined;
  }

  /**
   * Renames the document and its file, and returns the new name. Rejects with an "AbortError" if renaming has been
   * forbidden in the meantime. `undefined` for local files, which are renamed in the start window.
   */
  rename?(name: string, ext: string): Promise<string>;

  /**
   * Requests another mode. Rejects if it is refused. Returns "reload" if the editor is about to be reloaded in the new
   * mode. `undefined` for local files, which need no permission.
   */
  changeMode?(mode: AppMode): Promise<"reload" | undefined>;

  /** Called when the main process has sent the information about the file. */
  start(): void {
    appStore.finishLocked();
    appStore.finishSync();
  }

  /** Called when the document is completely loaded. */
  finishLoading(): void {
    appStore.finishActualize();
  }
}

export const localSession = service(LocalSession);
