/**
 * Which floating pictures of a file can be edited, beside the usual ones. The others are shown, and saved as they came.
 */
export const anchorFeatures = {
  /**
   * Pictures whose place counts from the corner of the page. It is on where the user can bind pictures to their page.
   */
  isPagePositioningSupported: false,
};

/** Whether a picture can be edited whose place counts from these things, across and down. */
export function isSupportedAnchorPosition(across: string | undefined, down: string | undefined): boolean {
  if (across === "page" && down === "page") return anchorFeatures.isPagePositioningSupported;
  return across === "column" && down === "paragraph";
}
