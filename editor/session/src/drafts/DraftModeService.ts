import { toastStore } from "@zorvy/design-system/core";
import { documentHost, sessionMessages } from "@zorvy/editor-shared";
import { runtimeSessionInitialization, startParametersOf } from "@zorvy/session-client";
import { Initable, logger, reaction, service, waitForEvent, when } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { tell } from "../hostFrame/FrameGuest.ts";
import type { SavedCopy } from "../hostFrame/HostApi.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { saveCopySwitch } from "./SaveCopySwitch.ts";
import { saveToStowly } from "./saveToStowly.ts";

const { t } = sessionMessages;
const NETWORK_LIMIT = 30_000;
const SWITCH_LIMIT = 60_000;

const FAILURES: Readonly<Record<string, Parameters<typeof t>[0]>> = {
  ACCESS_DENIED: "stowlyErrorAccessDenied",
  FILE_LOCKED: "stowlyErrorFileLocked",
  FILE_TOO_LARGE: "stowlyErrorFileTooLarge",
  INSUFFICIENT_STORAGE: "stowlyErrorInsufficientStorage",
  LOCAL_TIMEOUT: "stowlyErrorLocalTimeout",
  NOT_FOUND: "stowlyErrorNotFound",
  SERVICE_UNAVAILABLE: "stowlyErrorServiceUnavailable",
  TIMEOUT: "stowlyErrorTimeout",
};

/**
 * Lets the user write in a document that is only viewed. What comes of it is a draft, which stays in this page until it is saved
 * as a copy. Then the page goes on with that copy. Each editor adds how.
 */
export abstract class DraftModeService extends Initable {
  /** Hands the draft to the server, and answers its address there. */
  protected abstract upload(): Promise<string>;

  /** Makes this a page that edits the document of another session. All services end with it, this one too. */
  protected abstract openEditor(): void;

  override init(): void {
    super.init();
    sessionAppStore.offersDrafts = true;
    const ended = new AbortController();
    this.onDestroy(() => ended.abort());
    const isOnlyHere = () => sessionAppStore.isDraftMode && saveCopySwitch.phase !== "failed";
    window.addEventListener("beforeunload", (event) => isOnlyHere() && event.preventDefault(), ended);
    reaction(
      () => sessionAppStore.isDraftMode,
      (isDraftMode) => tell("preventWindowClose", isDraftMode),
    );
  }

  /** Saves the draft as a copy, and goes on with that. The user can't type meanwhile, and learns how it went. */
  async save(): Promise<void> {
    if (!sessionAppStore.isDraftMode || !saveCopySwitch.begin()) return;
    let copy: SavedCopy;
    try {
      copy = await this.#saveCopy();
    } catch (error) {
      logger.error("Unable to save a draft", "service", { error });
      const reason = FAILURES[(error as BridgeError).type] ?? "stowlyErrorUnknown";
      toastStore.create({ id: "draft", feedback: "danger", title: t("draftSavingFailed"), children: t(reason) });
      saveCopySwitch.cancelSaving();
      return;
    }
    saveCopySwitch.confirmSavedCopy();
    const open = { text: t("stowlySuccessAction"), onClick: () => void window.open(copy.url, "_blank", "noopener") };
    try {
      inform("draftOpeningCopy");
      await this.#switchTo(copy);
      saveCopySwitch.complete();
      const title = `${copy.name} ${t("stowlySuccessBody")} ${copy.path || t("stowlySuccessFolder")}`;
      toastStore.create({ id: "draft", feedback: "success", title });
    } catch (error) {
      logger.error("Unable to open the copy of a draft", "service", { error });
      saveCopySwitch.failSwitching();
      toastStore.create({ id: "draft", feedback: "danger", title: t("draftOpeningFailed"), actions: [open] });
    }
    tell("preventWindowClose", false);
  }

  async #saveCopy(): Promise<SavedCopy> {
    if (!navigator.onLine) {
      inform("draftWaitingForNetwork");
      const outcome = await waitForEvent(window, "online", { timeout: NETWORK_LIMIT });
      if (outcome === "timeout") throw new BridgeError("LOCAL_TIMEOUT");
    }
    inform("stowlyPendingTitle");
    return saveToStowly(documentHost.resourceName, await this.upload());
  }

  async #switchTo({ url }: SavedCopy): Promise<void> {
    const late = () => new VError("The copy doesn't open in time");
    const answer = await withTimeout(Promise.resolve(hostFrame().api?.switch(url)), SWITCH_LIMIT, late);
    const id = runtimeSessionInitialization.begin(startParametersOf(answer, url));
    try {
      this.openEditor();
      const opened = when(() => sessionAppStore.isDocumentLoaded || sessionAppStore.isDeadlocked);
      await withTimeout(opened, SWITCH_LIMIT, late);
      if (!runtimeSessionInitialization.isReady(id)) throw new VError("The copy can't be opened");
    } finally {
      runtimeSessionInitialization.clear(id);
    }
  }
}

export const draftModeService = service(DraftModeService as unknown as new () => DraftModeService);

/** Says what goes on until the next such notice. */
function inform(message: Parameters<typeof t>[0]): void {
  toastStore.create({ id: "draft", feedback: "info", title: t(message), hasClose: false, timeout: Infinity });
}
