/*
 * Declares as data which onboardings each editor has, until when, and in which order.
 * onboardingsFeature.ts passes these tables to the service. The conditions are functions, so they
 * read the stores when they are called and not when this module is loaded.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { appStore, editorSettings, featureFlags } from "@zorvy/editor-shared";
import { sessionAppStore } from "@zorvy/session-editor";
import { endOfDay, type OnboardingFlagConfig } from "./OnboardingFlag.ts";
import { OPT_OUT_FLAG } from "./OnboardingsService.ts";

const isEditing = () => appStore.isEditMode;
const isEditingAtDesk = () => appStore.isEditMode && !appStore.isCompactUi;

/**
 * A badge has no priority because it is independent: it doesn't compete for the one onboarding of
 * the day. It ends 14 days after it was first shown or on its end date, whichever is earlier.
 */
const badge = (flag: string, date: string): OnboardingFlagConfig => ({
  flag,
  enabled: isEditing,
  endDate: endOfDay(date),
  showPeriod: 14,
  independent: true,
});

/** For the viewer, where drafts are started. */
export const draftOnboarding: OnboardingFlagConfig = {
  flag: "DRAFT_FIRST_USE",
  enabled: () => sessionAppStore.isDraftMode && !appStore.isCompactUi,
  endDate: endOfDay("31/12/2027"),
  priority: 100,
};

/** The onboardings of all editors. */
export const commonOnboardingsConfig: readonly OnboardingFlagConfig[] = [
  {
    flag: OPT_OUT_FLAG,
    // Comparing with `true` means that a setting that was never set doesn't count.
    enabled: () =>
      editorSettings.values.showOptOutOnboarding === true || featureFlags.isOn(FeatureFlagKey.OPT_OUT_ONBOARDING_FORCE),
    endDate: Number.POSITIVE_INFINITY,
  },
];

/**
 * Each WHATS_NEW entry ends on the same day as the badge of its feature. With priorities 20 and
 * 10, text wrap is introduced first and the table of contents on a later day.
 */
export const documentOnboardingsConfig: readonly OnboardingFlagConfig[] = [
  badge("PASTE_WITHOUT_FORMATTING_NEW_TAG", "11/11/2026"),
  badge("TABLE_OF_CONTENTS_NEW_TAG", "26/11/2026"),
  badge("PICTURE_TEXT_WRAP_NEW_TAG", "19/12/2026"),
  draftOnboarding,
  { flag: "TABLE_OF_CONTENTS_WHATS_NEW", enabled: isEditingAtDesk, endDate: endOfDay("26/11/2026"), priority: 10 },
  { flag: "PICTURE_TEXT_WRAP_WHATS_NEW", enabled: isEditingAtDesk, endDate: endOfDay("19/12/2026"), priority: 20 },
];

export const spreadsheetOnboardingsConfig: readonly OnboardingFlagConfig[] = [
  badge("CONDITIONAL_FORMATTING_NEW_TAG", "31/12/2027"),
  badge("SELECT_MODE_NEW_TAG", "31/12/2027"),
  badge("CLEAR_DATA_VALIDATION_NEW_TAG", "31/12/2027"),
  badge("DROPDOWN_LISTS_NEW_TAG", "31/12/2027"),
  draftOnboarding,
];
