import { FileInfoKind } from "@zorvy/desktop-ipc";
import { createMessages } from "@zorvy/i18n";
import { reaction } from "@zorvy/signals";
import { splitExtension } from "@zorvy/utils";
import { appSession } from "../appSession.ts";
import type { DocumentWindow } from "./DocumentWindow.ts";

const { t } = createMessages({ edited: { ru: "Изменено", en: "Changed", tr: "Değiştirildi", kk: "Өзгертілген" } });

/** The title of a window that shows this file, such as "Budget (Changed)". */
function windowTitle(filename: string, isDirty: boolean): string {
  const { stem } = splitExtension(filename);
  return isDirty ? `${stem} (${t("edited")})` : stem;
}

/** Keeps a window's title and its page informed of the document's state, for the life of the running code's owner. */
export function announceState({ options: { window }, state, api }: DocumentWindow): void {
  reaction(
    () => windowTitle(state.filename, state.isDirty),
    (title) => window.setTitle(title),
    { fireImmediately: true },
  );
  // A page that has gone misses nothing: the next one asks for all this.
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
