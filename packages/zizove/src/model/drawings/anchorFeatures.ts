/** Optional support for editing floating pictures. Pictures that can't be edited are displayed, and saved unchanged. */
export const anchorFeatures = {
  /**
   * Whether pictures that are positioned relative to the page can be edited. Enabled where users can position pictures
   * on the page.
   */
  isPagePositioningSupported: false,
};

/** Whether a picture can be edited if its horizontal and vertical positions are relative to these areas. */
export function isSupportedAnchorPosition(across: string | undefined, down: string | undefined): boolean {
  if (across === "page" && down === "page") return anchorFeatures.isPagePositioningSupported;
  return across === "column" && down === "paragraph";
}
