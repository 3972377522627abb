import { type AppMode, appModeService, documentHost, editorSettings } from "@zorvy/editor-shared";
import { Initable, logger, reaction, service, when } from "@zorvy/signals";
import { sleep, VError, withTimeout } from "@zorvy/utils";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import type { HostMode } from "../hostFrame/HostApi.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { tell } from "../hostFrame/tell.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { editingSession } from "./EditingSession.ts";
import { refreshPage } from "./refreshPage.ts";
import { sessionAppStore } from "./SessionAppStore.ts";

const EDIT = "WOPI_EDIT";
/** How long a server may take to make a page an editor. */
const SWITCH_TIMEOUT = 30_000;
const STATUS_INTERVAL = 1000;
/** What a status says of a switch that hasn't come about. */
const FAILURES = ["SWITCH_MODE_FAILED", "SWITCH_MODE_EXCEPTION"];
/** What the host only has to hear mustn't hold the user up. */
const HOST_LIMIT = 10_000;
/** The name by which a host knows an editor that isn't this page. */
const OTHER_EDITOR = "only_office";
/** The host may ask the user something before it opens that. */
const OTHER_EDITOR_LIMIT = 300_000;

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
        if (isViewer && isEditing() && !appModeService.isPending) void this.#followServer();
      },
    );
    reaction(
      () => sessionAppStore.isDocumentLoaded && !editingSession.may("view"),
      (isForbidden) => {
        if (!isForbidden) return;
        logger.warn("View permissions lost: will reload the page", "network");
        void refreshPage();
      },
    );
  }

  /**
   * Asks the session for another mode, and rejects when it refuses that. Then the host is told. Where the user prefers
   * another editor, only the host is asked, and the page gives way to that one: "reload".
   */
  async change(mode: AppMode): Promise<"reload" | undefined> {
    if (mode === "Edit" && !this.canEdit) throw new VError("The document can only be viewed");
    try {
      if (mode === "Edit" && editorSettings.values.userEditor === OTHER_EDITOR) return await this.#openOtherEditor();
      if (mode === "View") void this.#leaveEditing();
      else await this.#startEditing();
    } catch (error) {
      tell("postChangeMode", toHostMode(mode), error instanceof BridgeError);
      throw error;
    }
    await this.#tellHost(mode, "Host changeMode failed: applying mode locally");
    // The host takes its time.
    if (mode === "View" || this.canEdit) return undefined;
    void this.#leaveEditing();
    throw new VError("Change mode to Edit: edit permissions are missing, keeping View");
  }

  /** The user can only view from now on. */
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

  /** Returns whether the host has heard it; a page without one has nobody to tell. */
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
    // It begins with what the server has.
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

  /** A server may need a while for this, and tells only in its status how it went. */
  async #becomeEditor(): Promise<boolean> {
    const { client, requestPath } = editingSession;
    const signal = AbortSignal.timeout(SWITCH_TIMEOUT);
    try {
      const answer = await client.session.changeMode(requestPath, { editor: true }, { signal });
      if (answer?.mode === EDIT) return true;
    } catch (error) {
      // It may have happened all the same.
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

function toHostMode(mode: AppMode): HostMode {
  return mode === "Edit" ? "EDIT" : "VIEW";
}

function hostIsLate(): VError {
  return new VError("The host doesn't answer");
}
