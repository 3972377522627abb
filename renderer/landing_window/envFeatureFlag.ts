/** Replaced by the build. */
declare const DEPLOYMENT: "saas" | "onprem" | "off";
declare const BUILD_VERSION: string;

// Constants that differ between builds of this renderer.

/** Whether users can sign in, and at which service. */
export const deployment = DEPLOYMENT;
export const version = BUILD_VERSION;
