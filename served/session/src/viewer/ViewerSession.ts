import { type AppMode, LocalSession } from "@zorvy/editor-shared";
import { logger, observable } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { launchSettings } from "./launchSettings.ts";

const USER_INFO_LIMIT = 10_000;

/** Who views a document. The viewer's server knows no users, and the host only a name. */
export class ViewerSession extends LocalSession {
  /** Whether the host knows who the user is. */
  @observable.ref accessor isAuthenticated = false;
  /** The host hasn't said that yet. */
  @observable.ref accessor isAuthenticationPending = true;

  /** No user of a session has this one, so what a draft adds stays apart from their pictures. */
  override get userId(): number {
    return 0;
  }

  init(): void {
    this.isGuest = launchSettings().isAnonymous;
    void this.#askUserInfo();
  }

  /** Only a draft can be edited. */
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
