import { type AppMode, LocalSession } from "@zorvy/editor-shared";
import { logger, observable } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { parseLaunchSettings } from "./parseLaunchSettings.ts";

const USER_INFO_LIMIT = 10_000;

/** The user of a document in the viewer. The viewer's server has no users, and the host only provides a name. */
export class ViewerSession extends LocalSession {
  /** Whether the user is signed in at the host. */
  @observable.ref accessor isAuthenticated = false;
  /** Whether the host hasn't responded yet. */
  @observable.ref accessor isAuthenticationPending = true;

  /** No user of a session has this id, so pictures that are added in a draft don't collide with those of users. */
  override get userId(): number {
    return 0;
  }

  init(): void {
    this.isGuest = parseLaunchSettings().isAnonymous;
    void this.#askUserInfo();
  }

  /** Editing starts a draft, because the document itself can't be edited. */
  override async changeMode(mode: AppMode): Promise<undefined> {
    if (mode === "Edit") sessionAppStore.activateDraft("Menu");
  }

  async #askUserInfo(): Promise<void> {
    try {
      const late = () => new VError("PGR user info request timed out");
      const asked = Promise.resolve(hostFrame().api?.getUserInfo());
      const { name, isAuthenticated } = Object(await withTimeout<unknown>(asked, USER_INFO_LIMIT, late));
      this.isAuthenticated = isAuthenticated === true;
      this.userName = String(name ?? "").trim();
    } catch (error) {
      logger.warn("PGR host provided no user info", "service", { error });
    }
    this.isAuthenticationPending = false;
  }
}
