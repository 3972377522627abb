import {
  type EditorWindowChannels,
  type RecoveryChoice,
  type RecoveryDocument,
  type RecoveryStatus,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { action, Initable, logger, observable, service } from "@zorvy/signals";
import { err } from "@zorvy/utils";
import { appStore } from "../app/AppStore.ts";

/** The recovery copy of the document, and the user's choice between the copy and the saved file. */
export class FileRecoveryChoiceStore extends Initable {
  @observable.ref accessor document: RecoveryDocument = null;
  @observable.ref accessor documentVisible = true;
  @observable.ref accessor choiceVisible = false;
  /** The text that the user has typed before choosing. It is inserted into the chosen version. */
  @observable.ref accessor typed = "";
  /** The state of the last choice in the main process. */
  @observable.ref accessor choiceState: "idle" | "pending" | "failed" = "idle";
  @observable.ref accessor status: RecoveryStatus = { revision: -1, kind: "ready" };
  /** Whether a warning is shown that recovery copies can't be written. */
  @observable.ref accessor warningVisible = false;
  #api: EditorWindowChannels | undefined;

  /**
   * Whether the user still has to choose. Until then the document is read-only, because its next recovery copy would
   * replace the existing one.
   */
  get isPending(): boolean {
    return this.document?.kind === "pending";
  }

  override init(): void {
    super.init();
    this.onDestroy(appStore.registerReadonlyDependency("recovery-choice", () => this.isPending));
  }

  /** Subscribes to the main process, which sends no events before `load` is called. */
  connect(api: EditorWindowChannels): void {
    this.#api = api;
    const handlers = registerHandlers(api, {
      RecoveryDocumentChanged: (document, ok) => {
        this.setDocument(document);
        return ok();
      },
      RecoveryStatusChanged: (status, ok) => {
        this.apply(status);
        return ok();
      },
      ShowRecoveryPrompt: (_, ok) => {
        this.requestChoice();
        return ok();
      },
      TypedText: (text, ok) => {
        this.typed += text;
        return ok();
      },
    });
    this.onDestroy(handlers);
  }

  /** Loads the current state: at the start, and whenever events may have been lost. */
  async load(): Promise<void> {
    const { GetRecoveryDocument, GetRecoveryStatus } = this.#api!;
    await Promise.all([
      GetRecoveryDocument.ask().then((answer) => answer.ok && this.setDocument(answer.payload)),
      GetRecoveryStatus.ask().then((answer) => answer.ok && this.apply(answer.payload)),
    ]);
  }

  @action setDocument(document: RecoveryDocument): void {
    this.document = document;
    this.documentVisible = true;
    this.choiceVisible = false;
  }

  /** Opens the dialog if there is a choice to make. Returns whether there is one. */
  requestChoice(): boolean {
    return (this.choiceVisible = this.isPending);
  }

  @action.bound closeChoice(): void {
    this.choiceVisible = false;
    if (this.choiceState === "failed") this.choiceState = "idle";
  }

  @action.bound dismissDocument(): void {
    this.documentVisible = false;
  }

  /** A dismissed warning is shown again only for another kind of failure. */
  @action apply(status: RecoveryStatus): void {
    if (status.revision <= this.status.revision) return;
    if (status.kind !== this.status.kind) this.warningVisible = status.kind !== "ready";
    this.status = status;
  }

  @action.bound dismissWarning(): void {
    this.warningVisible = false;
  }

  /**
   * Sends the user's choice. After "restore", the copy opens in its own window, and this one keeps waiting until the
   * copy is saved or discarded.
   */
  async resolveRecoveryChoice(choice: RecoveryChoice): Promise<void> {
    if (this.choiceState === "pending") return;
    this.choiceState = "pending";
    const answer = await this.#api!.ResolveRecovery.ask(choice).catch((error) => {
      logger.warn("The recovery choice was lost", "desktop", { error });
      return err(undefined);
    });
    this.choiceState = answer.ok ? "idle" : "failed";
    if (!answer.ok) this.requestChoice();
    else if (choice === "saved") this.setDocument(null);
    else {
      // Until the window of the copy has the focus, the dialog keeps receiving typed text.
      if (document.hasFocus()) await new Promise((resolve) => window.addEventListener("blur", resolve, { once: true }));
      this.closeChoice();
      await this.#passOn();
    }
  }

  /** Sends the text that was typed here to the window of the copy. */
  async #passOn(): Promise<void> {
    const text = this.typed;
    if (!text) return;
    this.typed = "";
    const answer = await this.#api!.TypedText.ask(text).catch(() => err(undefined));
    if (answer.ok) return;
    this.typed = text + this.typed;
    this.requestChoice();
  }
}

export const fileRecoveryChoiceStore = service(FileRecoveryChoiceStore);
