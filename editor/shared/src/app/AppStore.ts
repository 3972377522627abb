import { createMessages } from "@zorvy/i18n";
import { computed, event, observable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

const { t } = createMessages({
  view_mode: {
    ru: "Включён режим просмотра. Чтобы вносить изменения, выберите «Редактирование» вверху окна.",
    en: "View mode is on. To make changes, choose “Editing” at the top of the window.",
    tr: "Görüntüleme modu açık. Değişiklik yapmak için pencerenin üstünden “Düzenleme”yi seçin.",
    kk: "Қарау режимі қосулы. Өзгеріс енгізу үшін терезенің жоғарғы жағынан «Өңдеу» тармағын таңдаңыз.",
  },
});

const COMPACT_WIDTH = 768;

/** How far a page has come on the way to a document that can be edited and saved. */
export type LifecyclePhase = "locked" | "sync" | "actualize" | "online";

/** Whether the user works on the document, or only reads it. */
export type AppMode = "Edit" | "View";

/** How much of the document the page has. */
export enum AppLoadingState {
  None = 0,
  Start = 1,
  Chunks = 2,
  Complete = 3,
}

/** Where an editor page stands. Everybody reads it; only those who load the document move it on. */
export class AppStore {
  @observable.ref accessor appMode: AppMode = "Edit";
  @observable.ref accessor lifecyclePhase: LifecyclePhase = "locked";
  @observable.ref accessor appLoadingState = AppLoadingState.None;
  /** The page can't go on, and has to be loaded again. */
  @observable.ref accessor isDeadlocked = false;
  /** A small screen, on which the page saves room. */
  readonly isCompactUi = typeof screen !== "undefined" && screen.width < COMPACT_WIDTH;
  /** The user has tried to edit, and may have to be told why that does nothing. */
  readonly onEditingDenied = event();
  readonly #readonlyDependencies = observable.map<string, () => boolean>(
    [
      ["view-mode", () => this.isViewMode],
      ["deadlock", () => this.isDeadlocked],
      ["document-not-loaded", () => !this.isDocumentLoaded],
    ],
    { deep: false },
  );
  readonly #explanations = new Map<string, string | undefined>([["view-mode", t("view_mode")]]);

  get isEditMode(): boolean {
    return this.appMode === "Edit";
  }

  get isViewMode(): boolean {
    return this.appMode === "View";
  }

  get isInitializing(): boolean {
    return this.lifecyclePhase !== "online";
  }

  get cannotBeSaved(): boolean {
    return this.lifecyclePhase === "locked" || this.isDeadlocked;
  }

  get isDocumentLoaded(): boolean {
    return this.appLoadingState === AppLoadingState.Complete;
  }

  @computed get isReadonly(): boolean {
    return this.readonlyDependencies.length > 0;
  }

  /** The names of the reasons why the document can't be edited now. */
  get readonlyDependencies(): string[] {
    return [...this.#readonlyDependencies].filter(([, holds]) => holds()).map(([name]) => name);
  }

  /** Why the document can't be edited, and what the user can do about it. */
  get readonlyExplanation(): string | undefined {
    return this.readonlyDependencies.map((name) => this.#explanations.get(name)).findLast(Boolean);
  }

  /** What every edit asks first. Who is told no drops the edit. */
  ensureEditing(): boolean {
    if (this.isReadonly) this.onEditingDenied.fire();
    return !this.isReadonly;
  }

  /** Adds a reason why the document can't be edited. Answers the function that takes it back. */
  registerReadonlyDependency(name: string, holds: () => boolean, explanation?: string): () => void {
    const dependencies = this.#readonlyDependencies;
    if (dependencies.has(name)) throw new VError(`Readonly dependency "${name}" is already registered`);
    this.#explanations.set(name, explanation);
    dependencies.set(name, holds);
    return () => {
      // The name may stand for a newer reason by now.
      if (dependencies.get(name) === holds) dependencies.delete(name);
    };
  }

  /** The page knows its file. */
  finishLocked(): boolean {
    return this.#move("locked", "sync");
  }

  /** The page has the state of its session. */
  finishSync(): boolean {
    return this.#move("sync", "actualize");
  }

  /** The page has every change of the document. */
  finishActualize(): boolean {
    return this.#move("actualize", "online");
  }

  enterDeadlocked(): boolean {
    if (this.isDeadlocked) return false;
    this.isDeadlocked = true;
    return true;
  }

  #move(from: LifecyclePhase, to: LifecyclePhase): boolean {
    if (this.lifecyclePhase !== from) return false;
    this.lifecyclePhase = to;
    return true;
  }
}

export const appStore = service(AppStore);
