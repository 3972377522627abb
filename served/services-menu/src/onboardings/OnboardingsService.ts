import { modalStore } from "@zorvy/design-system/core";
import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { editingSession, sessionAppStore } from "@zorvy/session-editor";
import { action, bound, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { exclusiveRunner, isPlainObject, VError } from "@zorvy/utils";
import { storedSetting, storeSetting } from "../settings/storedSetting.ts";
import type { OnboardingFlagConfig } from "./OnboardingFlag.ts";

type ShownRecord = Readonly<Record<string, { readonly shownDate: number }>>;

/** An onboarding that was asked for, and the document that the user had open then. */
interface PendingOnboarding {
  readonly flag: string;
  readonly requestPath: string;
  readonly sessionId: string | undefined;
}

const DAY_MS = 86_400_000;
/** The setting with what all editors have shown. */
const COMMON_KEY = "onboarding";
/** The onboarding in which the user may go back to another editor. Who has seen that has had enough for the day. */
export const OPT_OUT = "OPT_OUT";

/**
 * Decides which piece of news a page explains to its user: one in a day, each once, and never beside another thing that
 * wants the user's attention. Badges show beside it.
 */
export class OnboardingsService extends Initable {
  @observable.ref accessor currentOnboarding: string | null = null;
  @observable.ref accessor pendingOnboarding: PendingOnboarding | null = null;
  /** Whether it has been chosen for the first time what to show. */
  @observable.ref accessor isInitialized = false;
  /** An onboarding has had the user's attention in this page. Nothing else asks for it then. */
  @observable.ref accessor hasClaimedExclusiveUi = false;
  @observable.ref accessor #blockers: readonly (() => boolean)[] = [];
  #serviceKey: string | undefined;
  #common: readonly OnboardingFlagConfig[] = [];
  #own: readonly OnboardingFlagConfig[] = [];
  readonly #exclusively = exclusiveRunner();

  /**
   * Says what there is to show: in all editors, and in this one, whose setting is the key. To be called before `init`.
   */
  configure(key: string, own: readonly OnboardingFlagConfig[], common: readonly OnboardingFlagConfig[]): void {
    if (own.some(({ flag }) => common.some((other) => other.flag === flag))) {
      throw new VError("Duplicate flags in service onboardings and common onboardings. Please rename the flags.");
    }
    this.#serviceKey = key;
    this.#own = own;
    this.#common = common;
  }

  override init(): void {
    super.init();
    reaction(
      // The page around may say late that its user is new here.
      () =>
        userSettingsStore.isSettingsLoaded && [
          this.#shownIn(COMMON_KEY),
          this.#shownIn(this.#serviceKey!),
          this.#common.filter(isEnabled),
        ],
      (isLoaded) => isLoaded && this.updateCurrentOnboarding(),
      { fireImmediately: true },
    );
    reaction(
      () => sessionAppStore.isDraftMode,
      (isDraft) => isDraft && this.requestOnboarding("DRAFT_FIRST_USE"),
      { fireImmediately: true },
    );
    reaction(
      () => this.#verdictOnPending,
      () => this.resolvePendingOnboarding(),
    );
  }

  /** All that there is to show, by the setting that knows what was shown of it. */
  get news(): readonly (readonly [key: string, configs: readonly OnboardingFlagConfig[]])[] {
    return [
      [COMMON_KEY, this.#common],
      [this.#serviceKey!, this.#own],
    ];
  }

  /** What is to be explained now. It comes back when what hides it has gone. */
  @computed get onboardingToShow(): string | null {
    const flag = this.currentOnboarding;
    const isHidden = modalStore.showModal || !appStore.isDocumentLoaded || this.isExclusiveUiBlocked();
    return flag && !isHidden && isEnabled(this.#find(flag)!) ? flag : null;
  }

  canShow(flag: string): boolean {
    const config = this.#find(flag);
    if (!config) return false;
    if (config.independent) return this.isReadyToShow(flag);
    return !this.isExclusiveUiBlocked() && this.currentOnboarding === flag && isEnabled(config);
  }

  isReadyToShow(flag: string): boolean {
    const config = this.#find(flag);
    if (
      !config ||
      !userSettingsStore.isSettingsLoaded ||
      userSettingsStore.isUserSettingsLoadError ||
      modalStore.showModal
    )
      return false;
    if (!isEnabled(config) || config.endDate < Date.now()) return false;
    const shownDate = this.#shownDateOf(flag);
    return shownDate === undefined || Date.now() < shownDate + (config.showPeriod ?? 0) * DAY_MS;
  }

  /** Whether the user has had something explained today. Badges don't count. */
  wasOnboardingShownToday(): boolean {
    const today = new Date().toDateString();
    return [...this.#common, ...this.#own].some(({ flag, independent }) => {
      const shownDate = this.#shownDateOf(flag);
      return !independent && shownDate !== undefined && new Date(shownDate).toDateString() === today;
    });
  }

  @action.bound updateCurrentOnboarding(): void {
    this.isInitialized = true;
    if (this.wasOnboardingShownToday() || !userSettingsStore.isSettingsLoaded) return;
    let next: OnboardingFlagConfig | undefined;
    for (const config of [...this.#common, ...this.#own]) {
      if (config.independent || !this.isReadyToShow(config.flag)) continue;
      if (!next || config.priority! > next.priority!) next = config;
    }
    if (next) this.#show(next.flag);
  }

  /**
   * Asks for an onboarding that something has led to, whatever was shown today. Returns whether it shows, or waits to
   * be shown.
   */
  @action.bound requestOnboarding(flag: string): boolean {
    const config = this.#find(flag);
    if (!config || config.independent || !isEnabled(config) || this.#shownDateOf(flag) !== undefined) return false;
    if (this.currentOnboarding === flag || this.pendingOnboarding?.flag === flag) return true;
    if (this.pendingOnboarding) return false;
    this.pendingOnboarding = { flag, ...sessionNow() };
    this.resolvePendingOnboarding();
    return true;
  }

  @action.bound resolvePendingOnboarding(): void {
    const verdict = this.#verdictOnPending;
    if (verdict === "wait") return;
    const { flag } = this.pendingOnboarding!;
    this.pendingOnboarding = null;
    if (verdict === "show") this.#show(flag);
  }

  /** Remembers that the user sees it. */
  @bound async markAsShown(flag: string): Promise<void> {
    if (this.#serviceKey === undefined) throw new VError("OnboardingsService is not configured");
    const isNew = () => this.canShow(flag) && this.#shownDateOf(flag) === undefined;
    if (!isNew()) return;
    await this.#exclusively(async () => {
      if (this.#shownDateOf(flag) !== undefined) return;
      const shown = { shownDate: Date.now() };
      if (flag === OPT_OUT) {
        const others = this.#own.filter((other) => isEnabled(other) && other.flag !== this.pendingOnboarding?.flag);
        const marks = Object.fromEntries(others.map((other) => [other.flag, shown]));
        await storeSetting(this.#serviceKey!, { ...marks, ...this.#knownIn(this.#serviceKey!) });
      }
      const key = this.#common.some((config) => config.flag === flag) ? COMMON_KEY : this.#serviceKey!;
      await storeSetting(key, { ...this.#knownIn(key), [flag]: shown });
    });
  }

  @action.bound closeOnboarding(): void {
    this.currentOnboarding = null;
    this.resolvePendingOnboarding();
  }

  /** Adds a reason for which the user is not to be asked for attention now. */
  @action.bound registerExclusiveUiBlocker(blocks: () => boolean): void {
    this.#blockers = [...this.#blockers, blocks];
  }

  isExclusiveUiBlocked(): boolean {
    return this.#blockers.some((blocks) => blocks());
  }

  #show(flag: string): void {
    this.currentOnboarding = flag;
    if (!this.isExclusiveUiBlocked()) this.hasClaimedExclusiveUi = true;
  }

  get #verdictOnPending(): "wait" | "drop" | "show" {
    const pending = this.pendingOnboarding;
    if (!pending) return "wait";
    const { flag, requestPath, sessionId } = pending;
    const now = sessionNow();
    const isStale = requestPath !== now.requestPath || sessionId !== now.sessionId || this.currentOnboarding === flag;
    if (isStale || !isEnabled(this.#find(flag)!) || this.#shownDateOf(flag) !== undefined) return "drop";
    const isFree = !this.currentOnboarding && appStore.isDocumentLoaded && !this.isExclusiveUiBlocked();
    return isFree && this.isReadyToShow(flag) ? "show" : "wait";
  }

  #find(flag: string): OnboardingFlagConfig | undefined {
    return [...this.#common, ...this.#own].find((config) => config.flag === flag);
  }

  #shownDateOf(flag: string): number | undefined {
    const key = this.#common.some((config) => config.flag === flag) ? COMMON_KEY : this.#serviceKey!;
    const shownDate = this.#shownIn(key)[flag]?.shownDate;
    return Number.isFinite(shownDate) ? shownDate : undefined;
  }

  #shownIn(key: string): ShownRecord {
    const stored = storedSetting(key);
    return isPlainObject(stored) ? (stored as ShownRecord) : {};
  }

  /** Without news that is forgotten by now. */
  #knownIn(key: string): ShownRecord {
    return Object.fromEntries(Object.entries(this.#shownIn(key)).filter(([flag]) => this.#find(flag)));
  }
}

export const onboardingsService = service(OnboardingsService);

function sessionNow() {
  const { requestPath, store } = editingSession;
  return { requestPath, sessionId: store.sessionId };
}

/** A cookie switches all of them off, for tests of other things. */
function isEnabled({ enabled }: OnboardingFlagConfig): boolean {
  return !/(?:^|;)\s*disable-onboarding=[^;=]/.test(document.cookie) && enabled();
}
