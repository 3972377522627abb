import type { AppMode } from "@zorvy/editor-shared";
import { Initable, logger, reaction, service, when } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { editingSession } from "./EditingSession.ts";
import { sessionAppStore } from "./SessionAppStore.ts";

const EDIT = "WOPI_EDIT";
/** How long a server may take to make a page an editor. */
const SWITCH_TIMEOUT = 30_000;

/** Keeps the page's mode in step with that of its session, and with what the user may do. */
export class SessionMode extends Initable {
  /** Goes up with each change, so that an older one doesn't undo it. */
  #round = 0;

  /** Whether the user may edit the document at all. */
  get canEdit(): boolean {
    return editingSession.may("edit") && staticSettingsStore.values.editingMode !== "view";
  }

  override init(): void {
    super.init();
    const isEditing = () => sessionAppStore.isEditMode && !sessionAppStore.isDraftMode;
    reaction(
      () => isEditing() && !this.canEdit,
      (isForbidden) => {
        if (isForbidden) this.fallBack("Edit permissions lost: will change mode to View");
      },
      { fireImmediately: true },
    );
    reaction(
      () => sessionAppStore.status,
      (status) => {
        const isViewer = status?.mode === "WOPI_VIEW" && status.requestedEditor === false;
        if (isViewer && isEditing()) this.fallBack("Server switched session to WOPI_VIEW");
      },
    );
    reaction(
      () => sessionAppStore.isDocumentLoaded && !editingSession.may("view"),
      (isForbidden) => {
        if (!isForbidden) return;
        logger.warn("View permissions lost: will reload the page", "network");
        // The rights in the address are those from before. Without them the page asks for its place anew.
        const address = new URL(location.href);
        address.searchParams.delete("json");
        location.replace(address);
      },
    );
  }

  /** Asks the session for another mode, and rejects when it refuses that. */
  async change(mode: AppMode): Promise<void> {
    if (mode === "View") return void this.#leaveEditing();
    if (!this.canEdit) throw new VError("The document can only be viewed");
    this.#round++;
    if (await this.#becomeEditor()) return;
    void this.#leaveEditing();
    throw new VError("The session has not become editable");
  }

  /** The user can only view from now on. */
  fallBack(reason: string): void {
    logger.warn(reason, "network");
    sessionAppStore.appMode = "View";
    void this.#leaveEditing();
  }

  async #becomeEditor(): Promise<boolean> {
    const { client, requestPath } = editingSession;
    const signal = AbortSignal.timeout(SWITCH_TIMEOUT);
    try {
      const answer = await client.session.changeMode(requestPath, { editor: true }, { signal });
      return answer?.mode === EDIT;
    } catch (error) {
      if (!signal.aborted) throw error;
      // It may have happened all the same.
      const status = await client.session.pollStatusSync(requestPath, {}).catch(() => undefined);
      return status?.info?.mode === EDIT;
    }
  }

  /** The server takes edits from editors only, so it hears of this when it has them all. */
  async #leaveEditing(): Promise<void> {
    const round = ++this.#round;
    if (this.canEdit) await when(() => !editingSession.sync?.unconfirmedSize);
    if (round !== this.#round) return;
    try {
      await editingSession.client.session.changeMode(editingSession.requestPath, { editor: false });
    } catch (error) {
      logger.warn("Change mode to View: backend did not respond properly", "network", { error });
    }
  }
}

export const sessionMode = service(SessionMode);
