/** For the tools of developers, which look at everything. No window of a user loads it. */

export { clipboardService } from "../clipboard/ClipboardService.ts";
export { commandSet } from "../editing/CommandSet.ts";
export { command } from "../editing/command.ts";
export { findBookmarkPage, PageFinder } from "../fields/createPageFieldContext.ts";
export { editorSelection } from "../selection/EditorSelection.ts";
export { before, behind, endOf, offsetOf, startOf } from "../selection/places.ts";
export { type HitTarget, hitAt } from "../selection/pointer/HitTarget.ts";
export { pointerInput } from "../selection/pointer/PointerInput.ts";
export { nodeLookupService } from "../testApi/NodeLookupService.ts";
export { zoomStore } from "../view/ZoomStore.ts";
