import { FeatureFlagKey } from "@zorvy/constants";
import { appStore, featureFlags, userSettingsStore } from "@zorvy/editor-shared";
import { computed, Initable, logger, service, when } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { documentView } from "../view/DocumentView.ts";

/** The bars and the next pages have the machine to themselves for so long after the first page. */
const START_DELAY_MS = 150;
/** What can't be loaded is tried again after so long, as a network that was away may be back. */
export const RETRY_MS = 5000;

/**
 * Whether spelling is checked as the user reads and types. It loads the checker once that is so and the first page
 * shows.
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

  /** What the user has chosen for this file. */
  get isAutoCheckingEnabled(): boolean {
    return userSettingsStore.getResourceSettings("spellchecking")?.isAutoCheckingEnabled ?? true;
  }

  /** Not where nothing can be corrected. */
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
