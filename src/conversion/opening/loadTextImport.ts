import { FeatureFlagKey } from "@zorvy/constants";

/**
 * What makes the model of a text document under these flags. Spreadsheets do without it, and it takes a while to load.
 */
export async function loadTextImport(flags: readonly string[] = []) {
  const { anchorFeatures, importDocument } = await import("@zorvy/zizove");
  anchorFeatures.isPagePositioningSupported = flags.includes(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
  return importDocument;
}
