import { type AppMode, appModeService, documentHost, editorSettings } from "@zorvy/editor-shared";
import { Initable, logger, reaction, service, when } from "@zorvy/signals";
import { sleep, VError, withTimeout } from "@zorvy/utils";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import type { HostMode } from "../hostFrame/HostApi.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { notifyHost } from "../hostFrame/notifyHost.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { editingSession } from "./EditingSession.ts";
import { refreshPage } from "./refreshPage.ts";
import { sessionAppStore } from "./SessionAppStore.ts";

const EDIT = "WOPI_EDIT";
/** How long a server may take to give the web page the right to edit. */
const SWITCH_TIMEOUT = 30_000;
const STATUS_INTERVAL = 1000;
/** The reasons in a status that mean that the switch has failed. */
const FAILURES = ["SWITCH_MODE_FAILED", "SWITCH_MODE_EXCEPTION"];
/** How long to wait for the host to acknowledge a change of mode. */
const HOST_LIMIT = 10_000;
/** The host's name for the other editor. */
const OTHER_EDITOR = "only_office";
/** Longer than `HOST_LIMIT`, because the host may ask the user for confirmation before it opens the other editor. */
const OTHER_EDITOR_LIMIT = 300_000;

/** Keeps the mode of the web page consistent with the mode of its session and with the user's permissions. */
export class SessionMode extends Initable {
  /** Incremented with each change of mode, so that an older change doesn't override a newer one. */
  #round = 0;

  get canEdit(): boolean {
    return editingSession.hasRight("edit") && staticSettingsStore.values.editingMode !== "view";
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
        if (isViewer && isEditing() && !appModeService.isPending) void this.#followServer();
      },
    );
    reaction(
      () => sessionAppStore.isDocumentLoaded && !editingSession.hasRight("view"),
      (isForbidden) => {
        if (!isForbidden) return;
        logger.warn("View permissions lost: will reload the page", "network");
        void refreshPage();
      },
    );
  }

  /**
   * Requests another mode from the session, then notifies the host. Rejects if the session refuses. If the user prefers
   * the other editor, only the host is asked, and the web page is replaced by that editor: "reload".
   */
  async change(mode: AppMode): Promise<"reload" | undefined> {
    if (mode === "Edit" && !this.canEdit) throw new VError("The document can only be viewed");
    try {
      if (mode === "Edit" && editorSettings.values.userEditor === OTHER_EDITOR) return await this.#openOtherEditor();
      if (mode === "View") void this.#leaveEditing();
      else await this.#startEditing();
    } catch (error) {
      notifyHost("postChangeMode", toHostMode(mode), error instanceof BridgeError);
      throw error;
    }
    await this.#tellHost(mode, "Host changeMode failed: applying mode locally");
    // Permissions may have changed while the host was responding.
    if (mode === "View" || this.canEdit) return undefined;
    void this.#leaveEditing();
    throw new VError("Change mode to Edit: edit permissions are missing, keeping View");
  }

  /** Switches to viewing, because the user can't edit any longer. */
  fallBack(reason: string): void {
    logger.warn(reason, "network");
    sessionAppStore.appMode = "View";
    void this.#leaveEditing();
    void this.#tellHost("View", "Host changeMode failed after edit permissions loss");
  }

  async #followServer(): Promise<void> {
    logger.warn("Server switched session to WOPI_VIEW: requesting route change from host", "network");
    if (await this.#tellHost("View", "Host changeMode failed: keeping Edit mode")) sessionAppStore.appMode = "View";
  }

  /** Returns whether the host has acknowledged the mode. Also `true` without a host. */
  async #tellHost(mode: AppMode, complaint: string): Promise<boolean> {
    const { api } = hostFrame();
    try {
      if (api) await withTimeout(api.requestChangeMode(toHostMode(mode), false), HOST_LIMIT, hostIsLate);
      return true;
    } catch (error) {
      logger.warn(complaint, "network", { error });
      return false;
    }
  }

  async #openOtherEditor(): Promise<"reload"> {
    // The other editor loads the document from the server, so all edits must have been sent.
    await when(() => documentHost.saveState !== "saving", { timeout: SWITCH_TIMEOUT });
    if (documentHost.saveState === "failed") throw new VError("The other editor would lack what the server refuses");
    const asking = Promise.resolve(hostFrame().api?.requestChangeMode("EDIT", true));
    const answer = await withTimeout(asking, OTHER_EDITOR_LIMIT, hostIsLate);
    if (!answer?.accepted || answer.mode !== "EDIT") {
      throw new VError("The host refuses the other editor", { additional: { answer } });
    }
    void refreshPage();
    return "reload";
  }

  async #startEditing(): Promise<void> {
    this.#round++;
    if (await this.#becomeEditor()) return;
    void this.#leaveEditing();
    throw new VError("The session has not become editable");
  }

  /**
   * Returns whether the session became editable. The server may take some time, and reports the result only in its
   * status.
   */
  async #becomeEditor(): Promise<boolean> {
    const { client, requestPath } = editingSession;
    const signal = AbortSignal.timeout(SWITCH_TIMEOUT);
    try {
      const answer = await client.session.changeMode(requestPath, { editor: true }, { signal });
      if (answer?.mode === EDIT) return true;
    } catch (error) {
      // After a timeout, the switch may still succeed.
      if (!signal.aborted) throw error;
    }
    do {
      await sleep(STATUS_INTERVAL, signal).catch(() => {});
      const status = await client.session.pollStatusSync(requestPath, {}).catch(() => undefined);
      const { mode, reason } = status?.info ?? {};
      if (mode === EDIT) return true;
      if (reason && FAILURES.includes(reason)) throw new VError(reason);
    } while (!signal.aborted);
    return false;
  }

  /** The server accepts edits only from editors, so it is notified after all edits have been sent. */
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

function toHostMode(mode: AppMode): HostMode {
  return mode === "Edit" ? "EDIT" : "VIEW";
}

function hostIsLate(): VError {
  return new VError("The host doesn't answer");
}
