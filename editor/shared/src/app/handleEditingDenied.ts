/*
 * Responds to a refused edit: the file recovery store may ask the user for a choice, and otherwise
 * an info toast gives the reason for the read-only state.
 */
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import { appStore } from "./AppStore.ts";

const { t } = createMessages({
  editForbidden: {
    ru: "Редактирование файла недоступно",
    en: "File unavailable for editing",
    tr: "Dosya düzenlenemiyor",
    kk: "Файлды өңдеу қолжетімсіз",
  },
});

/** Tells the user why an edit was refused. */
export function handleEditingDenied(): void {
  // A true result ends the handling here, so the user doesn't get a toast as well.
  if (fileRecoveryChoiceStore.requestChoice()) return;
  const children = appStore.readonlyExplanation;
  toastStore.create({ id: "editing-denied", feedback: "info", title: t("editForbidden"), children });
}
