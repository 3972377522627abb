/** Shared code for the comments of all editors. `ResolveControls` is exported by `controls.ts`. */
export { findUnsentKeys } from "./findUnsentKeys.ts";
export { t as commentText } from "./messages.ts";
export { toCommentText } from "./toCommentText.ts";
