import type { DocumentKind } from "@zorvy/constants";
import { SaveType, UIAction, type UIActionMessage } from "@zorvy/desktop-ipc";
import { event, logger, service } from "@zorvy/signals";
import { err, toError, VError } from "@zorvy/utils";
import { desktopService } from "./DesktopService.ts";

const NAMES: Readonly<Record<UIAction, string>> = {
  [UIAction.CLOSE_WINDOW]: "window.close",
  [UIAction.CREATE_FILE]: "file.create",
  [UIAction.OPEN_FILE]: "file.open",
  [UIAction.SAVE_FILE]: "file.save",
  [UIAction.OPEN_HELP]: "help.open",
  [UIAction.REPORT_PROBLEM]: "help.reportProblem",
  [UIAction.SAVE_SUPPORT_REPORT]: "help.saveSupportReport",
  [UIAction.SHOW_ABOUT]: "help.showAbout",
  [UIAction.OPEN_MAIN]: "window.openMain",
  [UIAction.START_SIGN_IN]: "auth.signIn",
};

/** The requests of menus, buttons and shortcuts to the desktop application. The methods don't wait for the result. */
export class DesktopActions {
  /** Fires when the user saves. Listeners must write text that is still being edited. */
  readonly onSave = event();
  #saves = 0;

  /** Whether a save by the user is running. Anything typed since it began isn't part of it. */
  get isSaving(): boolean {
    return this.#saves > 0;
  }

  createFile(kind: DocumentKind): void {
    void this.perform({ type: UIAction.CREATE_FILE, kind });
  }

  openFile(): void {
    void this.perform({ type: UIAction.OPEN_FILE });
  }

  save(): void {
    this.#save(SaveType.OVERRIDE);
  }

  saveAs(): void {
    this.#save(SaveType.NEW_FILE);
  }

  /** Shows the start window. */
  openMain(): void {
    void this.perform({ type: UIAction.OPEN_MAIN });
  }

  help(type: UIAction.OPEN_HELP | UIAction.REPORT_PROBLEM | UIAction.SAVE_SUPPORT_REPORT | UIAction.SHOW_ABOUT): void {
    void this.perform({ type });
  }

  /** Opens the start window, where the sign-in continues. */
  signIn(): void {
    void this.perform({ type: UIAction.START_SIGN_IN });
  }

  closeWindow(): void {
    void this.perform({ type: UIAction.CLOSE_WINDOW });
  }

  #save(saveType: SaveType): void {
    this.onSave.fire();
    const saved = this.perform({ type: UIAction.SAVE_FILE, saveType });
    this.#saves++;
    void saved.finally(() => this.#saves--);
  }

  /** Throws without a desktop application. `DesktopFileActions` replaces this class in the desktop application. */
  protected perform({ type }: UIActionMessage): Promise<void> {
    throw new VError(`DesktopActions.${NAMES[type]} not implemented — use service.override`);
  }
}

export const desktopActions = service(DesktopActions);

/** Sends the user's requests to the main process. */
export class DesktopFileActions extends DesktopActions {
  protected override async perform(action: UIActionMessage): Promise<void> {
    const answer = await desktopService.api.UI.ask(action).catch((error) => err(toError(error).message));
    if (answer.ok) return;
    logger.warn("The application refused an action", "desktop", { additional: { ...action, reason: answer.error } });
  }
}
