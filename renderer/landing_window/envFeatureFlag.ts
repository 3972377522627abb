/** The build puts its own values here. */
declare const DEPLOYMENT: "saas" | "onprem" | "off";
declare const BUILD_VERSION: string;

// What is fixed about this page when it is built, for whatever in it differs between builds.

/** Whether users can sign in, and where. */
export const deployment = DEPLOYMENT;
export const version = BUILD_VERSION;
