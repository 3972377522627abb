/*
 * Reacts to a refused edit: a file recovery choice takes precedence, and only without one does an
 * info toast appear with the explanation from `appStore`.
 */
import { toastStore } from "@zorvy/design-system/core";
import { appStore } from "../app/AppStore.ts";
import { sessionMessages } from "../host/sessionNotices.ts";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";

/** Tells the user why an edit was refused. */
export function handleEditingDenied(): void {
  if (fileRecoveryChoiceStore.requestChoice()) return;
  const children = appStore.readonlyExplanation;
  toastStore.create({ id: "editing-denied", feedback: "info", title: sessionMessages.t("editForbidden"), children });
}
