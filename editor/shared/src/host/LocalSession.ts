import { desktopSessionStore } from "@zorvy/desktop-ipc";
import { observable, service } from "@zorvy/signals";
import { type AppMode, appStore } from "../app/AppStore.ts";

/**
 * The editing session of a file on the user's own machine. Nobody else takes part in it and no server confirms
 * anything, so there is nothing to catch up with, and no network to lose.
 */
export class LocalSession {
  #userId: number | undefined;

  /**
   * The number of the account, or else 1. It stays what it was when it was first needed, also when the user signs in or
   * out later: what is undone then is still the user's own.
   */
  get userId(): number {
    return (this.#userId ??= desktopSessionStore.userId ?? 1);
  }

  /** The name that new comments and changes carry. */
  @observable.ref accessor userName = "";

  /** Nobody knows the user, at least not yet. There is nowhere to keep settings for a guest. */
  @observable.ref accessor isGuest = false;

  get canRename(): boolean {
    return this.rename !== undefined;
  }

  /**
   * Gives the document another name, and returns that. Its file has the extension, too. It rejects with an "AbortError"
   * when renaming is forbidden meanwhile. A local file is renamed in the start window, not here.
   */
  rename?(name: string, ext: string): Promise<string>;

  /**
   * Asks for another mode, and rejects when that is refused. The answer is "reload" where another page takes over that
   * is on its way. For a local file there is nobody to ask.
   */
  changeMode?(mode: AppMode): Promise<"reload" | undefined>;

  /** The main process has said which file this is. */
  start(): void {
    appStore.finishLocked();
    appStore.finishSync();
  }

  /** The document is there, and with it all its changes. */
  finishLoading(): void {
    appStore.finishActualize();
  }
}

export const localSession = service(LocalSession);
