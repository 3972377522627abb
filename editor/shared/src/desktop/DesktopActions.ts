import type { DocumentKind } from "@zorvy/constants";
import { SaveType, UIAction, type UIActionMessage } from "@zorvy/desktop-ipc";
import { event, logger, service } from "@zorvy/signals";
import { err, toError } from "@zorvy/utils";
import { desktopService } from "./DesktopService.ts";

/** What menus, buttons and keys of an editor ask of the application. Nobody waits for it. */
export class DesktopActions {
  /** The user wants to have saved what is there now, with what he is typing. */
  readonly onSave = event();
  #saves = 0;

  /** Whether the user waits for a save. What he has begun to type since isn't meant for it. */
  get isSaving(): boolean {
    return this.#saves > 0;
  }

  createFile(kind: DocumentKind): void {
    void perform({ type: UIAction.CREATE_FILE, kind });
  }

  openFile(): void {
    void perform({ type: UIAction.OPEN_FILE });
  }

  save(): void {
    void this.#save(SaveType.OVERRIDE);
  }

  saveAs(): void {
    void this.#save(SaveType.NEW_FILE);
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

  async #save(saveType: SaveType): Promise<void> {
    this.onSave.fire();
    this.#saves++;
    await perform({ type: UIAction.SAVE_FILE, saveType });
    this.#saves--;
  }
}

export const desktopActions = service(DesktopActions);

async function perform(action: UIActionMessage): Promise<void> {
  const answer = await desktopService.api.UI.ask(action).catch((error) => err(toError(error).message));
  if (answer.ok) return;
  logger.warn("The application refused an action", "desktop", { additional: { ...action, reason: answer.error } });
}
