import {
  AppLoadingState,
  AppStore,
  appStore,
  DeadlockReason,
  documentHost,
  sessionMessages,
  type UiSource,
} from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { type PageState, Restriction, type SessionInfo } from "@zorvy/session-client";
import { action, devTraceStyled, event, observable, reaction } from "@zorvy/signals";
import { saveCopySwitch } from "./SaveCopySwitch.ts";
import { slowOpeningNotice } from "./SlowOpeningNotice.ts";

const { t } = createMessages({
  preparing: {
    ru: "Сервер ещё готовит документ. Это может занять несколько минут.",
    en: "The server is still preparing the document. This may take a few minutes.",
    tr: "Sunucu belgeyi hâlâ hazırlıyor. Bu birkaç dakika sürebilir.",
    kk: "Сервер құжатты әлі дайындап жатыр. Бұған бірнеше минут кетуі мүмкін.",
  },
});

/** Where a page stands that a server serves: it can lose its network, or go its own way for a while. */
export class SessionAppStore extends AppStore implements PageState {
  @observable.ref accessor isOffline = false;
  /** What the user writes stays in this page until it is saved as a copy. */
  @observable.ref accessor draftState: "none" | "live" = "none";
  /** Whether the user may write in a document that is only viewed, which begins a draft. */
  @observable.ref accessor offersDrafts = false;
  /**
   * Whether this is the one page of the document that can be edited without a network. Until that is known, the user
   * can go on.
   */
  @observable.ref accessor isOfflineEditor: boolean | undefined;
  /** The state of the session, as the server has told it last. */
  @observable.ref accessor status: SessionInfo | undefined;

  /** The user begins to write in a document that is only viewed, from this place. */
  readonly draftBegun = event<UiSource>();

  constructor() {
    super();
    const isOfflineViewer = () => this.isOffline && this.isOfflineEditor === false && !this.isDraftMode;
    this.registerReadonlyDependency("offline", isOfflineViewer, sessionMessages.t("offlineEditForbidden"));
    this.registerReadonlyDependency("saving-copy", () => saveCopySwitch.isInputBlocked);
  }

  init(): void {
    const trace = (name: string, read: () => unknown) =>
      reaction(read, (state) => devTraceStyled("AppStore", name, state), { fireImmediately: true });
    trace("applicationState", () => `${this.lifecyclePhase}, restrictions ${this.restrictions}`);
    trace("appLoadingState", () => AppLoadingState[this.appLoadingState]);
  }

  get isDraftMode(): boolean {
    return this.draftState === "live";
  }

  /** What keeps the page from talking with the server, as bits of one number. */
  get restrictions(): number {
    const offline = this.isOffline ? Restriction.Offline : 0;
    const isolated = this.isDraftMode ? Restriction.Isolated : 0;
    return offline | isolated | (this.isDeadlocked ? Restriction.Deadlocked : 0);
  }

  /** The page takes up changes of others. */
  get canApplyBundles(): boolean {
    return !this.restrictions && (this.lifecyclePhase === "actualize" || this.lifecyclePhase === "online");
  }

  /** It may send its own, too. */
  get canSendBundles(): boolean {
    return !this.restrictions && this.lifecyclePhase === "online";
  }

  /** A document that is there can still be read and copied, whatever keeps it from the others. */
  override get isStopped(): boolean {
    return this.isDeadlocked && this.appLoadingState < AppLoadingState.Chunks;
  }

  override get slowOpeningReason(): string | undefined {
    return slowOpeningNotice.isVisible ? t("preparing") : undefined;
  }

  override get readonlyExplanation(): string | undefined {
    if (this.isDeadlocked) return sessionMessages.t("errorContent");
    // There is no other mode to choose.
    return documentHost.hasWriteAccess ? super.readonlyExplanation : undefined;
  }

  override ensureEditing(origin?: UiSource): boolean {
    if (this.offersDrafts && this.readonlyDependencies.join() === "view-mode") this.activateDraft(origin);
    return super.ensureEditing(origin);
  }

  /** From now on the document can be edited, and nothing of that leaves the page. */
  @action activateDraft(origin: UiSource = "Canvas"): boolean {
    if (this.isDraftMode || this.isDeadlocked) return false;
    this.draftBegun.fire(origin);
    this.draftState = "live";
    this.appMode = "Edit";
    return true;
  }

  @action enterOffline(): boolean {
    if (this.isOffline) return false;
    this.isOffline = true;
    return true;
  }

  @action finishOffline(): boolean {
    if (!this.isOffline) return false;
    this.isOffline = false;
    return true;
  }

  /** The page has lost its place in the session. */
  enterLocked(): void {
    this.lifecyclePhase = "locked";
  }

  /** The first reason stays. A draft belongs to nobody else, so nothing that others do can stop it. */
  @action override enterDeadlocked(reason = DeadlockReason.DEFAULT): boolean {
    if (this.isDeadlocked || this.isDraftMode) return false;
    this.deadlockReason = reason;
    this.isDeadlocked = true;
    return true;
  }
}

/** The service `appStore`, as it is in a page that a server serves. */
export const sessionAppStore = appStore.as(SessionAppStore);
