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

/** What the page knows of its document's recovery copy, and the user's choice between that and the saved file. */
export class FileRecoveryChoiceStore extends Initable {
  @observable.ref accessor document: RecoveryDocument = null;
  @observable.ref accessor documentVisible = true;
  @observable.ref accessor choiceVisible = false;
  /** What the user has typed before choosing. It belongs into the version that goes on. */
  @observable.ref accessor typed = "";
  /** How the last choice fares in the main process. */
  @observable.ref accessor choiceState: "idle" | "pending" | "failed" = "idle";
  @observable.ref accessor status: RecoveryStatus = { revision: -1, kind: "ready" };
  /** Whether the user is told that copies fail. */
  @observable.ref accessor warningVisible = false;
  #api: EditorWindowChannels | undefined;

  /** Until the user has chosen, the document can't be edited: its next copy would replace the one on offer. */
  get isPending(): boolean {
    return this.document?.kind === "pending";
  }

  override init(): void {
    super.init();
    this.onDestroy(appStore.registerReadonlyDependency("recovery-choice", () => this.isPending));
  }

  /** Listens to the main process, which tells nothing before `load`. */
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

  /** Asks how things stand: at the start, and whenever news may have been lost. */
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

  /** Shows the choice if there is one to make, and returns whether there is. */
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

  /** A warning that was dismissed comes back only for another kind of failure. */
  @action apply(status: RecoveryStatus): void {
    if (status.revision <= this.status.revision) return;
    if (status.kind !== this.status.kind) this.warningVisible = status.kind !== "ready";
    this.status = status;
  }

  @action.bound dismissWarning(): void {
    this.warningVisible = false;
  }

  /** After "restore" the copy has a window of its own, and this one goes on waiting until that is saved or given up. */
  async resolveRecoveryChoice(choice: RecoveryChoice): Promise<void> {
    if (this.choiceState === "pending") return;
    this.choiceState = "pending";
    const answer = await this.#api!.ResolveRecovery.ask(choice).catch((error) => {
      logger.warn("The recovery choice was lost", "desktop", { error });
      return err(undefined);
    });
    this.choiceState = answer.ok || answer.error === "cancelled" ? "idle" : "failed";
    if (!answer.ok) this.requestChoice();
    else if (choice === "saved") this.setDocument(null);
    else {
      // Until the copy's window has the keyboard, the question goes on taking what is typed.
      if (document.hasFocus()) await new Promise((resolve) => window.addEventListener("blur", resolve, { once: true }));
      this.closeChoice();
      await this.#passOn();
    }
  }

  /** Gives the copy's window what was typed here. */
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
