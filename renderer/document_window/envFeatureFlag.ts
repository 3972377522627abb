/** The build puts its own values here. */
declare const EDITING_MODE: "crdt" | "legacy";
declare const DEPLOYMENT: "saas" | "onprem" | "off";

// What is fixed about this page when it is built, for whatever in it differs between builds.

/** How the edits of a text document are kept: as copies that can be merged, or in order. */
export const mode = EDITING_MODE;
/** Whether users can sign in, and where. */
export const deployment = DEPLOYMENT;
export const pageName = "document";
