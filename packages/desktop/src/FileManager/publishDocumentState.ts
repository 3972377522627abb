import { FileInfoKind } from "@zorvy/desktop-ipc";
import { createMessages } from "@zorvy/i18n";
import { reaction } from "@zorvy/signals";
import { splitExtension } from "@zorvy/utils";
import { appSession } from "../appSession.ts";
import type { DocumentWindow } from "./DocumentWindow.ts";

const { t } = createMessages({ edited: { ru: "Изменено", en: "Edited", tr: "Değiştirildi", kk: "Өзгертілген" } });

/** Returns the title of a window, such as "Budget (Edited)". */
function windowTitle(filename: string, isDirty: boolean): string {
  const { stem } = splitExtension(filename);
  return isDirty ? `${stem} (${t("edited")})` : stem;
}

/**
 * Updates the title of a window and notifies its renderer when the state of the document changes, until the current
 * owner is destroyed.
 */
export function publishDocumentState({ options: { window }, state, api }: DocumentWindow): void {
  reaction(
    () => windowTitle(state.filename, state.isDirty),
    (title) => window.setTitle(title),
    { fireImmediately: true },
  );
  // Failures don't matter: a new renderer requests the whole state.
  const notify = (notice: Promise<unknown>) => void notice.catch(() => {});
  reaction(
    () => state.isDirty,
    (isDirty) => notify(api.FileInfo.ask({ infoType: FileInfoKind.DIRTY, isDirty })),
  );
  reaction(
    () => state.filename,
    (filename) => notify(api.FileInfo.ask({ infoType: FileInfoKind.NAME, filename })),
  );
  reaction(
    () => state.recoveryDocument,
    (document) => notify(api.RecoveryDocumentChanged.ask(document)),
  );
  reaction(
    () => appSession.userName,
    (name) => name && notify(api.UserName.ask(name)),
  );
}
