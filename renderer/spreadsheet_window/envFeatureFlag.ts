/** Replaced by the build. */
declare const DEPLOYMENT: "saas" | "onprem" | "off";

// Constants that differ between builds of this renderer.

/** Whether users can sign in, and at which service. */
export const deployment = DEPLOYMENT;
/** The servers use the same name for both editors. */
export const pageName = "document";
/** Whether a feature is enabled by the build. None is in this renderer. */
export const isFlagOn = (_flag: string): boolean => false;
