/** Exports for developer tools. Not loaded in windows of users. */

export { clipboardService } from "../clipboard/ClipboardService.ts";
export { command } from "../editing/command.ts";
export { trackingSwitch } from "../editing/TrackingSwitch.ts";
export { findBookmarkPage, PageFinder } from "../fields/createPageFieldContext.ts";
export { editorSelection } from "../positions/EditorSelection.ts";
export { plainTextsOfDocument } from "../positions/PlainText.ts";
export { cursorAfter, cursorBefore, endOf, offsetOf, startOf } from "../positions/positions.ts";
export { DocumentSearchController } from "../search/DocumentSearchController.ts";
export { QuickSearchEngine } from "../search/QuickSearchEngine.ts";
export { ComparisonDirection, SearchController } from "../search/SearchController.ts";
export type { SearchResult } from "../search/SearchResult.ts";
export { SteppingEngine } from "../search/SteppingEngine.ts";
export type { HitTarget } from "../selection/pointer/HitTarget.ts";
export { pointerInput } from "../selection/pointer/PointerInput.ts";
export { dictionaryFormOf, spellingLanguageOf } from "../spelling/checkableWordsOf.ts";
export { SpellcheckLanguage } from "../spelling/engine/SpellcheckEngine.ts";
export { spellcheckControllerRegistry } from "../spelling/SpellcheckControllerRegistry.ts";
export { isSpellingErrorCurrent, locateError } from "../spelling/spellingCommands.ts";
export { nodeLookupService } from "../testApi/NodeLookupService.ts";
export { debugDrawOptions } from "./DebugDrawOptions.ts";
export { recordTimes } from "./RecordingTimeMetrics.ts";
