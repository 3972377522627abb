import type { DocumentKind } from "@zorvy/constants";
import { SaveType, UIAction, type UIActionMessage } from "@zorvy/desktop-ipc";
import { logger, service } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";
import { desktopService } from "./DesktopService.ts";

/** What menus, buttons and keys of an editor ask of the application. Nobody waits for it. */
export class DesktopActions {
  createFile(kind: DocumentKind): void {
    void perform({ type: UIAction.CREATE_FILE, kind });
  }

  openFile(): void {
    void perform({ type: UIAction.OPEN_FILE });
  }

  save(): void {
    void perform({ type: UIAction.SAVE_FILE, saveType: SaveType.OVERRIDE });
  }

  saveAs(): void {
    void perform({ type: UIAction.SAVE_FILE, saveType: SaveType.NEW_FILE });
  }

  /** Shows the start window. */
  openMain(): void {
    void perform({ type: UIAction.OPEN_MAIN });
  }

  help(type: UIAction.OPEN_HELP | UIAction.REPORT_PROBLEM | UIAction.SAVE_SUPPORT_REPORT | UIAction.SHOW_ABOUT): void {
    void perform({ type });
  }

  /** Shows the start window, where that goes on. */
  signIn(): void {
    void perform({ type: UIAction.START_SIGN_IN });
  }

  closeWindow(): void {
    void perform({ type: UIAction.CLOSE_WINDOW });
  }
}

export const desktopActions = service(DesktopActions);

async function perform(action: UIActionMessage): Promise<void> {
  const answer = await desktopService.api.UI.ask(action).catch((error) => err(toError(error).message));
  if (answer.ok) return;
  logger.warn("The application refused an action", "desktop", { additional: { ...action, reason: answer.error } });
}
