/*
 * Maps each action message of a renderer to the part of the application that carries it out. The
 * editor that sent the message supplies the window for dialogs and the document for saving, while
 * new or opened files go through `opener` and the start window through `windows`.
 */
import { dirname } from "node:path";
import { SaveType, UIAction, type UIActionMessage } from "@zorvy/desktop-ipc";
import { EMPTY_PATH } from "@zorvy/files";
import { desktopConfig } from "../config/desktopConfig.ts";
import { openHelpPage } from "../help/helpPages.ts";
import { supportReports } from "../help/SupportReports.ts";
import { showAbout } from "../help/showAbout.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import type { DocumentOpener } from "./DocumentOpener.ts";
import type { EditorWindow, WindowManager } from "./WindowManager.ts";

/** Performs actions for a renderer that need the application. */
export async function performEditorAction(
  action: UIActionMessage,
  { window, document }: EditorWindow,
  opener: DocumentOpener,
  windows: WindowManager,
): Promise<void> {
  switch (action.type) {
    case UIAction.CLOSE_WINDOW:
      // The close handler that `WindowManager.add` registers prevents the event and asks the
      // document first, so unsaved changes aren't skipped here.
      return window.close();
    case UIAction.CREATE_FILE:
      return opener.openEmpty(action.kind);
    case UIAction.OPEN_FILE: {
      // A document without a path has no folder to start the dialog in.
      const folder = document.path === EMPTY_PATH ? undefined : dirname(document.path);
      const path = await new ZorvyDialog(window).openLocalFile(desktopConfig().openFileFilters, folder);
      // Without a chosen path, nothing is opened.
      if (path) await opener.openFile(path);
      return;
    }
    case UIAction.SAVE_FILE:
      return action.saveType === SaveType.NEW_FILE ? document.saveAs() : document.save();
    case UIAction.OPEN_MAIN:
      return windows.openLanding();
    case UIAction.START_SIGN_IN:
      // Shows the start window before firing the request, because signing in happens there.
      return windows.openSignIn();
    case UIAction.OPEN_HELP:
      return openHelpPage("help", document.kind);
    case UIAction.REPORT_PROBLEM:
      return openHelpPage("report-problem", document.kind);
    case UIAction.SAVE_SUPPORT_REPORT:
      return supportReports.save(window);
    case UIAction.SHOW_ABOUT:
      return showAbout(window);
  }
}
