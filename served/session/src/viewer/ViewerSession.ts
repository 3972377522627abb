import { type AppMode, LocalSession } from "@zorvy/editor-shared";
import { logger } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";

/** Who views a document. The viewer's server knows no users, and the host only a name. */
export class ViewerSession extends LocalSession {
  /** No user of a session has this one, so what a draft adds stays apart from their pictures. */
  override get userId(): number {
    return 0;
  }

  init(): void {
    void this.#askName();
  }

  /** Only a draft can be edited. */
  override async changeMode(mode: AppMode): Promise<undefined> {
    if (mode === "Edit") sessionAppStore.activateDraft();
  }

  async #askName(): Promise<void> {
    try {
      const user: unknown = await hostFrame().api?.getUserInfo();
      this.userName = String(Object(user).name ?? "").trim();
    } catch (error) {
      logger.warn("PGR host provided no user info", "service", { error });
    }
  }
}
