/*
 * Saves a copy of the document to the user's cloud drive and reports the course in a toast. All
 * messages use the same toast id, so each replaces the one before. `saveCopy` shows progress and
 * failures but not success, for which there is `showCopyResult`.
 */
import { toastStore } from "@zorvy/design-system/core";
import { sessionMessages } from "@zorvy/editor-shared";
import { logger, waitForEvent } from "@zorvy/signals";
import { fileNameOf } from "../export/fileNameOf.ts";
import { servedHost } from "../host/ServedHost.ts";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import type { SavedCopy } from "../hostFrame/HostApi.ts";
import { saveToStowly } from "./saveToStowly.ts";

const { t } = sessionMessages;
type Message = Parameters<typeof t>[0];

const TOAST = "save-copy";
const NETWORK_LIMIT = 30_000;

/**
 * Keyed by the `type` of a `BridgeError`.
 */
const REASONS: Readonly<Record<string, Message>> = {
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
 * Saves the current document as a copy in the user's cloud drive, and opens the copy if `isOpened`. A failure is shown
 * to the user under `title`.
 */
export async function saveCopy(title: Message, isOpened = false): Promise<SavedCopy | undefined> {
  try {
    if (!navigator.onLine) {
      showCopyProgress("draftWaitingForNetwork");
      // Running out of time is a return value here, not a rejection, so it has to be turned into
      // an error to reach the `catch`.
      const outcome = await waitForEvent(window, "online", { timeout: NETWORK_LIMIT });
      if (outcome === "timeout") throw new BridgeError("LOCAL_TIMEOUT");
    }
    showCopyProgress("stowlyPendingTitle");
    // Without `await`, a rejection of `saveToStowly` would bypass the `catch` below.
    return await saveToStowly(fileNameOf("OOXML"), await servedHost.uploadCopy(), isOpened);
  } catch (error) {
    logger.error("Unable to save a copy", "service", { error });
    // The cast checks nothing: an error without a listed `type` finds no entry and gets the
    // general message.
    const reason = REASONS[(error as BridgeError).type] ?? "stowlyErrorUnknown";
    toastStore.create({ id: TOAST, feedback: "danger", title: t(title), children: t(reason) });
    return undefined;
  }
}

/** Shows the progress until the next message replaces it. */
export function showCopyProgress(message: Message): void {
  // The toast neither expires nor can be closed, so each way out has to replace it.
  toastStore.create({ id: TOAST, feedback: "info", title: t(message), hasClose: false, timeout: Infinity });
}

/**
 * A `failure` changes the title and the look, but the copy can still be opened if it has a `url`.
 */
export function showCopyResult({ name, path, url }: SavedCopy, failure?: Message): void {
  const title = failure
    ? t(failure)
    : `${name || fileNameOf("OOXML")} ${t("stowlySuccessBody")} ${path || t("stowlySuccessFolder")}`;
  const open = { text: t("stowlySuccessAction"), onClick: () => void window.open(url, "_blank", "noopener") };
  toastStore.create({ id: TOAST, feedback: failure ? "danger" : "success", title, actions: url ? [open] : [] });
}
