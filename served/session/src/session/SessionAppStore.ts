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

/** The state of a web page that a server serves, which can be offline or edit a draft of its own. */
export class SessionAppStore extends AppStore implements PageState {
  @observable.ref accessor isOffline = false;
  /** "live" while the user edits a draft, which stays in this web page until it is saved as a copy. */
  @observable.ref accessor draftState: "none" | "live" = "none";
  /** Whether typing in a document that is open for viewing starts a draft. */
  @observable.ref accessor offersDrafts = false;
  /**
   * Whether this is the one web page that may edit the document while offline. `undefined` until that is known; editing
   * is allowed until then.
   */
  @observable.ref accessor isOfflineEditor: boolean | undefined;
  @observable.ref accessor status: SessionInfo | undefined;

  /** Fired when the user starts a draft, with the part of the user interface that started it. */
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

  /** The reasons why the web page can't exchange edits, as a bit mask. */
  get restrictions(): number {
    const offline = this.isOffline ? Restriction.Offline : 0;
    const isolated = this.isDraftMode ? Restriction.Isolated : 0;
    return offline | isolated | (this.isDeadlocked ? Restriction.Deadlocked : 0);
  }

  /** Whether the web page applies edits of other users. */
  get canApplyBundles(): boolean {
    return !this.restrictions && (this.lifecyclePhase === "actualize" || this.lifecyclePhase === "online");
  }

  /** Whether the web page sends its own edits. */
  get canSendBundles(): boolean {
    return !this.restrictions && this.lifecyclePhase === "online";
  }

  /** A document that has loaded can still be read and copied after a deadlock. */
  override get isStopped(): boolean {
    return this.isDeadlocked && this.appLoadingState < AppLoadingState.Chunks;
  }

  override get slowOpeningReason(): string | undefined {
    return slowOpeningNotice.isVisible ? t("preparing") : undefined;
  }

  override get readonlyExplanation(): string | undefined {
    if (this.isDeadlocked) return sessionMessages.t("errorContent");
    // Without write access there is no other mode to suggest.
    return documentHost.hasWriteAccess ? super.readonlyExplanation : undefined;
  }

  override ensureEditing(origin?: UiSource): boolean {
    if (this.offersDrafts && this.readonlyDependencies.join() === "view-mode") this.activateDraft(origin);
    return super.ensureEditing(origin);
  }

  /** Makes the document editable without sending any edits to the server. */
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

  /** Called when the web page is no longer part of the session. */
  enterLocked(): void {
    this.lifecyclePhase = "locked";
  }

  /** Only the first reason counts. A draft isn't shared, so it can't be deadlocked. */
  @action override enterDeadlocked(reason = DeadlockReason.DEFAULT): boolean {
    if (this.isDeadlocked || this.isDraftMode) return false;
    this.deadlockReason = reason;
    this.isDeadlocked = true;
    return true;
  }
}

export const sessionAppStore = appStore.as(SessionAppStore);
