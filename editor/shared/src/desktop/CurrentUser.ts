import { userPortrait } from "@zorvy/design-system/core";
import { desktopSessionStore, type EditorWindowChannels, initialState } from "@zorvy/desktop-ipc";
import { Initable, observable, reaction } from "@zorvy/signals";
import { localSession } from "../host/LocalSession.ts";

/**
 * Sets the author name of comments and revisions: that of the account, or of the system user while nobody is signed in.
 */
export class CurrentUser extends Initable {
  @observable.ref accessor systemName = "";
  readonly #api: EditorWindowChannels;

  constructor(api: EditorWindowChannels) {
    super();
    this.#api = api;
  }

  override init(): void {
    super.init();
    reaction(
      () => {
        const { auth, profile } = desktopSessionStore;
        // The name stays unchanged while the sign-in is pending.
        const isOpen = auth?.kind === "restoring" || auth?.kind === "authorizing";
        return isOpen ? localSession.userName : (profile?.name ?? this.systemName);
      },
      (name) => {
        localSession.userName = name;
      },
    );
    reaction(
      () => ({ name: desktopSessionStore.profile?.name, picture: desktopSessionStore.avatar }),
      (portrait) => Object.assign(userPortrait, portrait),
    );
    if (initialState().authEnvironment) void desktopSessionStore.connect(this.#api);
  }
}
