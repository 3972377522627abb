/** The build puts its own value here. */
declare const DEPLOYMENT: "saas" | "onprem" | "off";

// What is fixed about this page when it is built, for whatever in it differs between builds.

/** Whether users can sign in, and where. */
export const deployment = DEPLOYMENT;
/** Both editors are documents to the servers that keep them. */
export const pageName = "document";
/** No flag is switched on by the build itself. */
export const isFlagOn = (_flag: string): boolean => false;
