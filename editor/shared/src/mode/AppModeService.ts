/*
 * Changes the application's mode with the consent of the session, and reports the progress in a
 * toast. A change runs through an exclusive runner, asks `localSession`, and writes
 * `appStore.appMode` only after that call has succeeded. `isPending` is true from the start of the
 * attempt until it ends in any way.
 */
import { type ToastOptions, toastStore } from "@zorvy/design-system/core";
import { logger, observable, service } from "@zorvy/signals";
import { exclusiveRunner } from "@zorvy/utils";
import { type AppMode, appStore } from "../app/AppStore.ts";
import { documentHost } from "../host/DocumentHost.ts";
import { localSession } from "../host/LocalSession.ts";
import { sessionMessages } from "../host/sessionNotices.ts";

/** Switches between editing and viewing, if the session allows it. */
export class AppModeService {
  @observable.ref accessor isPending = false;
  readonly #runExclusively = exclusiveRunner();

  /** Whether the document can only be viewed. */
  get isChangeModeDisabled(): boolean {
    return !documentHost.hasWriteAccess;
  }

  /** Changes the mode and shows the outcome. If the session refuses, the mode stays the same. */
  changeMode(mode: AppMode): Promise<void> {
    // The shared id lets the outcome take the place of the pending toast, which has no time limit
    // of its own. The title's key is put together from both parts: "Pending" and "View" give
    // `appModePendingViewTitle`.
    const tell = (stage: "Pending" | "Success" | "Error", toast: ToastOptions) =>
      toastStore.create({ ...toast, id: "app-mode", title: sessionMessages.t(`appMode${stage}${mode}Title`) });
    return this.#runExclusively(async () => {
      if (appStore.appMode === mode) return logger.warn(`Change mode to ${mode}: mode is already ${mode}`, "action");
      logger.info(`Change mode to ${mode}: starting`, "action");
      this.isPending = true;
      tell("Pending", { feedback: "info", timeout: Infinity });
      try {
        // A session without `changeMode` yields `undefined`, so the mode then changes without
        // asking. On "reload" the stored mode and the pending toast are left as they are, while
        // `finally` still resets `isPending`.
        if ((await localSession.changeMode?.(mode)) === "reload") return;
        appStore.appMode = mode;
        logger.info(`Change mode to ${mode}: succeeded`, "action");
        tell("Success", { feedback: "success", timeout: 2000 });
      } catch (error) {
        logger.error(`Change mode to ${mode}: failed`, "action", { error });
        tell("Error", { feedback: "danger" });
      } finally {
        this.isPending = false;
      }
    });
  }
}

export const appModeService = service(AppModeService);
