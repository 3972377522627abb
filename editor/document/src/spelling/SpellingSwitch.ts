import { FeatureFlagKey } from "@zorvy/constants";
import { appStore, featureFlags, userSettingsStore } from "@zorvy/editor-shared";
import { computed, Initable, logger, service, when } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { documentView } from "../view/DocumentView.ts";

/** Delay after the first page was displayed, so that toolbars and the next pages load first. */
const START_DELAY_MS = 150;
/** Delay before a failed load is repeated, because the network may be available again. */
export const RETRY_MS = 5000;

/**
 * Whether spelling is checked automatically. Loads the checker when that is turned on and the first page is displayed.
 */
export class SpellingSwitch extends Initable {
  #cancelStart = () => {};

  override init(): void {
    super.init();
    this.onDestroy(() => this.#cancelStart());
    when(
      () => documentView.hasAppeared && this.isChecking,
      () => this.#startIn(START_DELAY_MS),
    );
  }

  get isOffered(): boolean {
    return featureFlags.isOff(FeatureFlagKey.AUTO_SPELLCHECKING_DISABLED);
  }

  /** The user's choice for this file. */
  get isAutoCheckingEnabled(): boolean {
    return userSettingsStore.getResourceSettings("spellchecking")?.isAutoCheckingEnabled ?? true;
  }

  /** `false` if the document is read-only. */
  @computed get isChecking(): boolean {
    return this.isOffered && userSettingsStore.isComplete && this.isAutoCheckingEnabled && !appStore.isReadonly;
  }

  toggle(): void {
    void userSettingsStore.updateResourceSetting("spellchecking", {
      isAutoCheckingEnabled: !this.isAutoCheckingEnabled,
    });
  }

  #startIn(delay: number): void {
    const start = () =>
      import("./AutoSpellcheck.ts").then(
        ({ autoSpellcheck }) => service.instantiate(autoSpellcheck),
        (error) => {
          if (delay !== RETRY_MS) logger.error("Unable to load the spelling checker", "service", { error });
          this.#startIn(RETRY_MS);
        },
      );
    this.#cancelStart = startTimer(start, delay);
  }
}

export const spellingSwitch = service(SpellingSwitch);
