/** Exports for applications that load documents differently or extend the window. */

export { commentStore } from "./comments/CommentStore.ts";
export { fileStore } from "./FileStore.ts";
export { FollowedRanges } from "./positions/FollowedRanges.ts";
export { toCaretPosition } from "./positions/positions.ts";
export { selectedCells } from "./positions/selectedNodes.ts";
export { showUnsentComment } from "./review/reviewActions.ts";
export { pointerInput } from "./selection/pointer/PointerInput.ts";
export { TouchPointerGroup } from "./selection/pointer/TouchPointerGroup.ts";
export { OnPage } from "./selection/screen/OnPage.tsx";
export { readingPosition } from "./selection/screen/ReadingPosition.ts";
export { selectionReveal } from "./selection/screen/SelectionReveal.ts";
export { viewportTextRange } from "./spelling/viewportBand.ts";
export { editorTextInput } from "./typing/EditorTextInput.ts";
export { documentView } from "./view/DocumentView.ts";
export { renderDocument } from "./view/renderDocument.ts";
