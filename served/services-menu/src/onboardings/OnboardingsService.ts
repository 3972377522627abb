import { modalStore } from "@zorvy/design-system/core";
import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { editingSession, sessionAppStore } from "@zorvy/session-editor";
import { action, bound, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { exclusiveRunner, isPlainObject, VError } from "@zorvy/utils";
import { readStoredSetting, storeSetting } from "../settings/readStoredSetting.ts";
import type { OnboardingFlagConfig } from "./OnboardingFlag.ts";

type ShownRecord = Readonly<Record<string, { readonly shownDate: number }>>;

/** A requested onboarding, and the document that was open at that time. */
interface PendingOnboarding {
  readonly flag: string;
  readonly requestPath: string;
  readonly sessionId: string | undefined;
}

const DAY_MS = 86_400_000;
/** The setting that stores which onboardings of all editors were shown. */
const COMMON_KEY = "onboarding";
/** The onboarding that offers the previous editor. No other one is shown on the same day. */
export const OPT_OUT_FLAG = "OPT_OUT";

/**
 * Decides which onboarding is shown: one per day, each once, and none while something else has claimed the user's
 * attention. Badges for new features aren't limited.
 */
export class OnboardingsService extends Initable {
  @observable.ref accessor currentOnboarding: string | null = null;
  @observable.ref accessor pendingOnboarding: PendingOnboarding | null = null;
  /** Whether the first onboarding has been chosen. */
  @observable.ref accessor isInitialized = false;
  /** Whether an onboarding was shown since the web page was opened. Promotions aren't shown then. */
  @observable.ref accessor hasClaimedExclusiveUi = false;
  @observable.ref accessor #blockers: readonly (() => boolean)[] = [];
  #serviceKey: string | undefined;
  #common: readonly OnboardingFlagConfig[] = [];
  #own: readonly OnboardingFlagConfig[] = [];
  readonly #exclusively = exclusiveRunner();

  /**
   * Sets the onboardings of all editors, and those of this editor with the key of their setting. Must be called before
   * `init`.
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
      // Includes `enabled`, because the host may report late that the user is new.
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
      () => this.#pendingDecision,
      () => this.resolvePendingOnboarding(),
    );
  }

  /** All onboardings, by the setting that stores which ones were shown. */
  get onboardings(): readonly (readonly [key: string, configs: readonly OnboardingFlagConfig[]])[] {
    return [
      [COMMON_KEY, this.#common],
      [this.#serviceKey!, this.#own],
    ];
  }

  /** The onboarding to show now. It reappears when whatever hides it is closed. */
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

  /** Whether an onboarding other than a badge was shown today. */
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
   * Requests an onboarding after an action of the user, even if another one was shown today. Returns whether it is
   * shown or will be.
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
    const decision = this.#pendingDecision;
    if (decision === "wait") return;
    const { flag } = this.pendingOnboarding!;
    this.pendingOnboarding = null;
    if (decision === "show") this.#show(flag);
  }

  /** Stores that the user has seen an onboarding. */
  @bound async markAsShown(flag: string): Promise<void> {
    if (this.#serviceKey === undefined) throw new VError("OnboardingsService is not configured");
    const isNew = () => this.canShow(flag) && this.#shownDateOf(flag) === undefined;
    if (!isNew()) return;
    await this.#exclusively(async () => {
      if (this.#shownDateOf(flag) !== undefined) return;
      const shown = { shownDate: Date.now() };
      if (flag === OPT_OUT_FLAG) {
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

  /** Adds a condition under which no onboarding may be shown. */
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

  get #pendingDecision(): "wait" | "drop" | "show" {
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
    const stored = readStoredSetting(key);
    return isPlainObject(stored) ? (stored as ShownRecord) : {};
  }

  /** Omits onboardings that no longer exist. */
  #knownIn(key: string): ShownRecord {
    return Object.fromEntries(Object.entries(this.#shownIn(key)).filter(([flag]) => this.#find(flag)));
  }
}

export const onboardingsService = service(OnboardingsService);

function sessionNow() {
  const { requestPath, store } = editingSession;
  return { requestPath, sessionId: store.sessionId };
}

/** Tests can disable all onboardings with a cookie. */
function isEnabled({ enabled }: OnboardingFlagConfig): boolean {
  return !/(?:^|;)\s*disable-onboarding=[^;=]/.test(document.cookie) && enabled();
}
