/*
 * Decides whether the desktop banner is visible and remembers when a user closed it. A reaction
 * started in `init` derives the current campaign from the static settings and hands it to
 * `#follow`, which opens the banner unless a recent dismissal is stored. `close` hides the banner
 * at once and stores the dismissal in the background, where `isDismissed` looks for it later.
 */
import { userSettingsStore } from "@zorvy/editor-shared";
import { appSettings, editingSession, sessionAppStore, staticSettingsStore } from "@zorvy/session-editor";
import { action, Initable, logger, observable, reaction, service } from "@zorvy/signals";
import * as v from "valibot";
import { readStoredSetting, storeSetting } from "../settings/readStoredSetting.ts";

const SETTING = "desktopAppBannerDismissal";
/** How long a campaign stays hidden after the user has closed it. */
const DISMISSAL_MS = 172_800_000;

const dismissalRecord = v.object({
  campaignId: v.string(),
  dismissedAt: v.pipe(v.number(), v.finite(), v.minValue(0)),
});

/** Controls the banner that offers the desktop application. The server shows it temporarily, as a campaign. */
export class DesktopAppBannerStore extends Initable {
  @observable.ref accessor #isOpen = false;
  /** The campaign for which closing the banner is stored. */
  #campaignId: string | undefined;

  get isVisible(): boolean {
    return this.#isOpen && !sessionAppStore.isDeadlocked;
  }

  override init(): void {
    super.init();
    reaction(
      () => {
        // No campaign is passed on until the user's settings are loaded, because `#follow` looks
        // up the stored dismissal at that moment.
        const { enabled, campaignId } = staticSettingsStore.values.desktopAppBanner ?? {};
        return userSettingsStore.isSettingsLoaded && enabled && campaignId ? campaignId : undefined;
      },
      (campaignId) => this.#follow(campaignId),
      { fireImmediately: true },
    );
  }

  /** Hides the campaign for two days. */
  @action close(): void {
    if (!this.isVisible) return;
    this.#isOpen = false;
    if (this.#campaignId) void this.#remember({ campaignId: this.#campaignId, dismissedAt: Date.now() });
  }

  #follow(campaignId: string | undefined): void {
    // These users see the banner whatever dismissal is stored. As `#campaignId` stays undefined
    // for them, closing it stores nothing.
    const isUnknown = appSettings().profile === "viewer" || editingSession.store.session?.anonymous === true;
    this.#campaignId = isUnknown ? undefined : campaignId;
    this.#isOpen = campaignId !== undefined && (isUnknown || !isDismissed(campaignId));
  }

  async #remember(dismissal: v.InferOutput<typeof dismissalRecord>): Promise<void> {
    if (!(await storeSetting(SETTING, dismissal))) logger.warn("Failed to save desktop banner dismissal", "service");
  }
}

export const desktopAppBannerStore = service(DesktopAppBannerStore);

function isDismissed(campaignId: string): boolean {
  const { success, output } = v.safeParse(dismissalRecord, readStoredSetting(SETTING));
  // After a dismissal at 0, the campaign is still hidden at 172,800,000 ms and can show again one
  // millisecond later. A malformed record counts as no dismissal.
  return success && output.campaignId === campaignId && Date.now() - output.dismissedAt <= DISMISSAL_MS;
}
