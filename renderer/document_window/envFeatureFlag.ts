/** Replaced by the build. */
declare const EDITING_MODE: "crdt" | "legacy";
declare const DEPLOYMENT: "saas" | "onprem" | "off";

// Constants that differ between builds of this renderer.

/** How the edits of a text document are stored: as a CRDT, or as an ordered list of commands. */
export const mode = EDITING_MODE;
/** Whether users can sign in, and at which service. */
export const deployment = DEPLOYMENT;
export const pageName = "document";
