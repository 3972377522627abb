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

/** The phases until the document can be edited and saved. */
export type LifecyclePhase = "locked" | "sync" | "actualize" | "online";

/** Whether the user edits the document or only views it. */
export type AppMode = "Edit" | "View";

/** The part of the user interface from which an edit was attempted. */
export type UiSource = "Context_menu" | "Toolbar" | "Menu" | "Canvas";

/** How much of the document is loaded. */
export enum AppLoadingState {
  None = 0,
  Start = 1,
  Chunks = 2,
  Complete = 3,
}

/** The reasons why the editor can't continue. */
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

/** Reasons for which no work of the user can be lost. */
const HARMLESS_REASONS = new Set([DeadlockReason.GOODBYE, DeadlockReason.TOGGLE_EDITOR, DeadlockReason.CAN_NOT_LOAD]);

/** The screens that are shown instead of the document. */
export type StartingScreenType = "loading" | "passworded" | "broken" | "unavailable" | "temporarily";

const SCREEN_OF_ERROR: Readonly<Record<string, StartingScreenType>> = {
  INIT_ENCRYPTED_ZIP_ERROR: "passworded",
  INIT_EMPTY_ZIP_ERROR: "broken",
  ENCODER_FAILED: "broken",
  TRANSFORMATOR_FAILED: "broken",
  DOWNLOAD_FAILED: "unavailable",
};

/** The state of the editor. Only the code that loads the document changes it. */
export class AppStore {
  @observable.ref accessor appMode: AppMode = "Edit";
  @observable.ref accessor lifecyclePhase: LifecyclePhase = "locked";
  @observable.ref accessor appLoadingState = AppLoadingState.None;
  /** Whether the editor can't continue and must be reloaded. */
  @observable.ref accessor isDeadlocked = false;
  @observable.ref accessor deadlockReason: DeadlockReason | null = null;
  /** The code of the error that has made loading fail. */
  @observable.ref accessor initError: string | null = null;
  /** Whether the screen is small, so that a compact layout is used. */
  readonly isCompactUi = typeof screen !== "undefined" && screen.width < COMPACT_WIDTH;
  /** Fires when the user has tried to edit a read-only document, to explain why nothing happens. */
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
   * Whether there is nothing to show any more. A document that only can't be merged with the edits of other users can
   * still be copied and saved.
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

  /** A message for users who wait for the document to load, or `undefined`. */
  get slowOpeningReason(): string | undefined {
    return undefined;
  }

  get isDocumentLoaded(): boolean {
    return this.appLoadingState === AppLoadingState.Complete;
  }

  @computed get isReadonly(): boolean {
    return this.readonlyDependencies.length > 0;
  }

  /** The names of the current reasons why the document is read-only. */
  get readonlyDependencies(): string[] {
    return [...this.#readonlyDependencies].filter(([, holds]) => holds()).map(([name]) => name);
  }

  /** Explains why the document is read-only, and what the user can do about it. */
  get readonlyExplanation(): string | undefined {
    return this.readonlyDependencies.map((name) => this.#explanations.get(name)).findLast(Boolean);
  }

  /**
   * Must be called before every edit. If it returns `false`, the document is read-only and the edit must be dropped.
   */
  ensureEditing(origin: UiSource = "Canvas"): boolean {
    if (this.isReadonly) this.onEditingDenied.fire(origin);
    return !this.isReadonly;
  }

  /**
   * Adds a reason for the document to be read-only, which applies while `holds` returns true. Returns a function that
   * removes it.
   */
  registerReadonlyDependency(name: string, holds: () => boolean, explanation?: string): () => void {
    const dependencies = this.#readonlyDependencies;
    if (dependencies.has(name)) throw new VError(`Readonly dependency "${name}" is already registered`);
    this.#explanations.set(name, explanation);
    dependencies.set(name, holds);
    return () => {
      // The name may have been reused for another reason.
      if (dependencies.get(name) === holds) dependencies.delete(name);
    };
  }

  /** Called when the file is known. */
  finishLocked(): boolean {
    return this.#move("locked", "sync");
  }

  /** Called when the session state has been loaded. */
  finishSync(): boolean {
    return this.#move("sync", "actualize");
  }

  /** Called when all changes of the document have been loaded. */
  finishActualize(): boolean {
    return this.#move("actualize", "online");
  }

  /** Only the first reason is kept. */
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
