import { formatSessionStartQuery, parseSwitchResponse, runtimeSessionInitialization } from "@zorvy/session-client";
import { Initable, logger, reaction, service, when } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { saveCopy, showCopyProgress, showCopyResult } from "../copies/saveCopy.ts";
import { notifyHost } from "../hostFrame/notifyHost.ts";
import { askBeforeLeaving } from "../session/askBeforeLeaving.ts";
import { saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { countStartedDraft } from "./countStartedDraft.ts";

const SWITCH_LIMIT = 60_000;

/**
 * Lets the user edit a document that is open for viewing. The edits are a draft that stays in this web page until it is
 * saved as a copy. Then the web page switches to the copy.
 */
export abstract class DraftModeService extends Initable {
  /** Turns this web page into an editor for another session. This destroys all services, including this one. */
  protected abstract openEditor(): void;

  /** Joins the session of another document. */
  protected abstract requestSwitch(url: string): Promise<unknown>;

  override init(): void {
    super.init();
    reaction(
      () => staticSettingsStore.values.createCopyEnabled !== false,
      (isAllowed) => {
        sessionAppStore.offersDrafts = isAllowed;
      },
      { fireImmediately: true },
    );
    reaction(
      () => sessionAppStore.isDraftMode,
      (isDraftMode) => notifyHost("preventWindowClose", isDraftMode),
    );
    sessionAppStore.draftBegun(countStartedDraft);
    this.onDestroy(askBeforeLeaving(() => sessionAppStore.isDraftMode && saveCopySwitch.phase !== "failed"));
  }

  /** Saves the draft as a copy and switches to it. Typing is blocked until then. The user is notified of the result. */
  async save(): Promise<void> {
    if (!sessionAppStore.isDraftMode || !saveCopySwitch.begin()) return;
    const copy = await saveCopy("draftSavingFailed");
    // Without an address the copy can't be opened, so the user continues with the draft.
    if (!copy?.url) {
      saveCopySwitch.cancelSaving();
      return copy && showCopyResult(copy);
    }
    saveCopySwitch.confirmSavedCopy();
    showCopyProgress("draftOpeningCopy");
    try {
      await this.#switchTo(copy.url);
      saveCopySwitch.complete();
      showCopyResult(copy);
    } catch (error) {
      logger.error("Unable to open the copy of a draft", "service", { error });
      saveCopySwitch.failSwitching();
      showCopyResult(copy, "draftOpeningFailed");
    }
    notifyHost("preventWindowClose", false);
  }

  async #switchTo(url: string): Promise<void> {
    const late = () => new VError("The copy doesn't open in time");
    const answer = await withTimeout(this.requestSwitch(url), SWITCH_LIMIT, late);
    const parameters = parseSwitchResponse(answer, url);
    // Otherwise reloading the web page would open the original.
    history.replaceState(null, "", formatSessionStartQuery(parameters));
    const id = runtimeSessionInitialization.begin(parameters);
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
