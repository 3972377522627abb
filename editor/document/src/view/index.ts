/** For who loads documents in another way, or shows more on their pages. */

export { commentStore } from "../comments/CommentStore.ts";
export { fileStore } from "../FileStore.ts";
export { showUnsentComment } from "../review/reviewActions.ts";
export { FollowedRanges } from "../selection/FollowedRanges.ts";
export { toCaret } from "../selection/places.ts";
export { pointerInput } from "../selection/pointer/PointerInput.ts";
export { OnPage } from "../selection/screen/OnPage.tsx";
export { selectionReveal } from "../selection/screen/SelectionReveal.ts";
export { selectedCells } from "../selection/selectedNodes.ts";
export { editorTextInput } from "../typing/EditorTextInput.ts";
export { documentView } from "./DocumentView.ts";
export { renderDocument } from "./renderDocument.ts";
