import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags } from "@zorvy/editor-shared";
import { anchorFeatures } from "@zorvy/zizove";

/** The feature flags for editing that are off by default. */
export const editingFlags = [
  FeatureFlagKey.TOC_SETTINGS,
  FeatureFlagKey.TABLE_ROW_AND_COLUMNS_DND,
  FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE,
  FeatureFlagKey.PICTURE_TEXT_WRAP_OFFSETS,
  FeatureFlagKey.FORMULAE,
  FeatureFlagKey.REVISION_TABLES,
];

/** Runs a function with additional feature flags enabled, for editing and for reading files. */
export function withFlags<Result>(flags: readonly FeatureFlagKey[], run: () => Result): Result {
  const added = flags.filter((flag) => featureFlags.isOff(flag));
  const switchAll = (change: "add" | "delete") => {
    for (const flag of added) featureFlags.overrideFlagsSet[change](flag);
    anchorFeatures.isPagePositioningSupported = featureFlags.isOn(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
  };
  switchAll("add");
  try {
    return run();
  } finally {
    switchAll("delete");
  }
}
