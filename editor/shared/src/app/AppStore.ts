import { createMessages } from "@zorvy/i18n";
import { action, computed, event, observable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

const { t } = createMessages({
  view_mode: {
    ru: "Включён режим просмотра. Чтобы вносить изменения, выберите «Редактирование» вверху окна.",
    en: "View mode is on. To make changes, choose “Editing” at the top of the window.",
    tr: "Görüntüleme modu açık. Değişiklik yapmak için pencerenin üstünden “Düzenleme”yi seçin.",
    kk: "Қарау режимі қосулы. Өзгеріс енгізу үшін терезенің жоғарғы жағынан «Өңдеу» тармағын таңдаңыз.",
  },
  inconsistent: {
    ru: "Изменения не удалось свести в один документ. Его ещё можно скопировать и сохранить. Чтобы работать дальше, откройте сохранённый файл.",
    en: "The edits couldn’t be merged into one document. You can still copy and save it. To go on editing, open the saved file.",
    tr: "Düzenlemeler tek belgede birleştirilemedi. Belgeyi yine de kopyalayıp kaydedebilirsiniz. Düzenlemeye devam etmek için kaydedilen dosyayı açın.",
    kk: "Өзгерістерді бір құжатқа біріктіру мүмкін болмады. Оны әлі де көшіруге және сақтауға болады. Өңдеуді жалғастыру үшін сақталған файлды ашыңыз.",
  },
});

const COMPACT_WIDTH = 768;

/** How far a page has come on the way to a document that can be edited and saved. */
export type LifecyclePhase = "locked" | "sync" | "actualize" | "online";

/** Whether the user works on the document, or only reads it. */
export type AppMode = "Edit" | "View";

/** Where an attempt to edit came from. */
export type UiSource = "Context_menu" | "Toolbar" | "Menu" | "Canvas";

/** How much of the document the page has. */
export enum AppLoadingState {
  None = 0,
  Start = 1,
  Chunks = 2,
  Complete = 3,
}

/** Why a page can't go on. */
export enum DeadlockReason {
  GOODBYE = 0,
  TOGGLE_EDITOR = 1,
  INCONSISTENT_HISTORY = 2,
  VERSION = 3,
  CAN_NOT_LOAD = 4,
  DEFAULT = 5,
  AUTHORIZATION = 6,
  ABORT = 7,
  INCONSISTENCY = 8,
  PENDING_MISMATCHED = 9,
}

/** Reasons that leave nothing of the user's work in doubt. */
const HARMLESS_REASONS = new Set([DeadlockReason.GOODBYE, DeadlockReason.TOGGLE_EDITOR, DeadlockReason.CAN_NOT_LOAD]);

/** What a page shows in place of its document. */
export type StartingScreenType = "loading" | "passworded" | "broken" | "unavailable" | "temporarily";

const SCREEN_OF_ERROR: Readonly<Record<string, StartingScreenType>> = {
  INIT_ENCRYPTED_ZIP_ERROR: "passworded",
  INIT_EMPTY_ZIP_ERROR: "broken",
  ENCODER_FAILED: "broken",
  TRANSFORMATOR_FAILED: "broken",
  DOWNLOAD_FAILED: "unavailable",
};

/** Where an editor page stands. Everybody reads it; only those who load the document move it on. */
export class AppStore {
  @observable.ref accessor appMode: AppMode = "Edit";
  @observable.ref accessor lifecyclePhase: LifecyclePhase = "locked";
  @observable.ref accessor appLoadingState = AppLoadingState.None;
  /** The page can't go on, and has to be loaded again. */
  @observable.ref accessor isDeadlocked = false;
  @observable.ref accessor deadlockReason: DeadlockReason | null = null;
  /** The code of the failure that has stopped the start. */
  @observable.ref accessor initError: string | null = null;
  /** A small screen, on which the page saves room. */
  readonly isCompactUi = typeof screen !== "undefined" && screen.width < COMPACT_WIDTH;
  /** The user has tried to edit, and may have to be told why that does nothing. */
  readonly onEditingDenied = event<UiSource>();
  readonly #readonlyDependencies = observable.map<string, () => boolean>(
    [
      ["view-mode", () => this.isViewMode],
      ["deadlock", () => this.isDeadlocked],
      ["document-not-loaded", () => !this.isDocumentLoaded],
    ],
    { deep: false },
  );
  readonly #explanations = new Map<string, string | undefined>([
    ["view-mode", t("view_mode")],
    ["deadlock", t("inconsistent")],
  ]);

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
    return this.lifecyclePhase === "locked" || this.isStopped;
  }

  /**
   * The page has nothing to show any more. A document that only can't be merged with the edits of other users is still
   * there to copy and save.
   */
  get isStopped(): boolean {
    return this.isDeadlocked && !(this.deadlockReason === DeadlockReason.INCONSISTENCY && this.isDocumentLoaded);
  }

  get isCriticalDeadlock(): boolean {
    return this.isDeadlocked && !HARMLESS_REASONS.has(this.deadlockReason ?? DeadlockReason.DEFAULT);
  }

  get startingScreenLoadingType(): StartingScreenType {
    if (this.deadlockReason === null && this.initError === null) return "loading";
    return SCREEN_OF_ERROR[this.initError ?? ""] ?? "temporarily";
  }

  /** What a user who waits for the document should know, if there is anything. */
  get slowOpeningReason(): string | undefined {
    return undefined;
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

  /** What every edit asks first. Whoever is told no drops the edit. */
  ensureEditing(origin: UiSource = "Canvas"): boolean {
    if (this.isReadonly) this.onEditingDenied.fire(origin);
    return !this.isReadonly;
  }

  /** Adds a reason why the document can't be edited. Returns the function that takes it back. */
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

  /** The first reason stays. */
  @action enterDeadlocked(reason = DeadlockReason.DEFAULT): boolean {
    if (this.isDeadlocked) return false;
    this.deadlockReason = reason;
    this.isDeadlocked = true;
    if (!this.isStopped) this.onEditingDenied.fire("Canvas");
    return true;
  }

  #move(from: LifecyclePhase, to: LifecyclePhase): boolean {
    if (this.lifecyclePhase !== from) return false;
    this.lifecyclePhase = to;
    return true;
  }
}

export const appStore = service(AppStore);
