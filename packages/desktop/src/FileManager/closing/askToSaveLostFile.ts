/*
 * Turns the button pressed in a warning dialog into an `UnsavedChangesAnswer`, the type that
 * `resolveChanges` also gets from the ordinary save question, so both questions are handled alike
 * afterwards.
 */
import { createMessages } from "@zorvy/i18n";
import { UnsavedChangesAnswer } from "@zorvy/utils";
import type { ZorvyDialog } from "../../ZorvyDialog.ts";
import { missingFileTitle } from "../saving/missingFileTitle.ts";

const { t } = createMessages({
  description: {
    ru: "Документ может потеряться, если закрыть его без\u00A0сохранения",
    en: "You may lose the document if you close it without saving",
    tr: "Kaydetmeden kapatırsanız belgeyi kaybedebilirsiniz",
    kk: "Сақтамай жапсаңыз, құжатты жоғалтып алуыңыз мүмкін",
  },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  discard: { ru: "Не сохранять", en: "Don’t save", tr: "Kaydetme", kk: "Сақтамау" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
});

/** Asks what to do with a document whose file is missing when its window closes. */
export async function askToSaveLostFile(dialog: ZorvyDialog, name: string): Promise<UnsavedChangesAnswer> {
  const role = await dialog.show({
    severity: "WARNING",
    title: missingFileTitle(name),
    description: t("description"),
    buttons: [
      { role: "SAVE", text: t("save") },
      { role: "DESTRUCTIVE", text: t("discard") },
      { role: "CANCEL", text: t("cancel") },
    ],
  });
  // This doesn't let the window close yet: `resolveChanges` starts a save first, and returns true
  // only if that succeeds and the document is no longer dirty.
  if (role === "SAVE") return UnsavedChangesAnswer.SAVE;
  // Only "DESTRUCTIVE" gives up the document. Any other role, such as "CANCEL", becomes
  // `CANCEL_CLOSING`, for which `resolveChanges` returns false.
  return role === "DESTRUCTIVE" ? UnsavedChangesAnswer.NOT_SAVE : UnsavedChangesAnswer.CANCEL_CLOSING;
}
