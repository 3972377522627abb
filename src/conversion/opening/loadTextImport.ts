import { FeatureFlagKey } from "@zorvy/constants";

/**
 * Loads the conversion of text documents and configures it with these flags. It is loaded on demand because it takes a
 * while and spreadsheets don't need it.
 */
export async function loadTextImport(flags: readonly string[] = []) {
  const { anchorFeatures, importDocument } = await import("@zorvy/zizove");
  anchorFeatures.isPagePositioningSupported = flags.includes(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
  return importDocument;
}
