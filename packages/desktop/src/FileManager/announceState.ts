import { FileInfoKind } from "@zorvy/desktop-ipc";
import { reaction } from "@zorvy/signals";
import { appSession } from "../appSession.ts";
import type { DocumentWindow } from "./DocumentWindow.ts";
import { windowTitle } from "./windowTitle.ts";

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
