/** What the comments of all editors have in common. `ResolveControls` is among the controls. */
export { findUnsentKeys } from "./findUnsentKeys.ts";
export { t as commentText } from "./messages.ts";
export { toCommentText } from "./toCommentText.ts";
