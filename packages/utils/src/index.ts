export { browserStorage } from "./browser/browserStorage.ts";
export { keyValueStore } from "./browser/keyValueStore.ts";
export { LocalStorageAdapter, localStorageAdapter } from "./browser/LocalStorageAdapter.ts";
export { measureScrollbarSize } from "./browser/measureScrollbarSize.ts";
export { pickFiles } from "./browser/pickFiles.ts";
export { trackPointerDrag } from "./browser/trackPointerDrag.ts";
export { changeLightness, type LightnessChange } from "./colors/changeLightness.ts";
export { formatHexColor } from "./colors/formatHexColor.ts";
export { hexToRgb, type Rgb, rgbToHex } from "./colors/hexToRgb.ts";
export { hslToRgb, rgbToHsl } from "./colors/hsl.ts";
export { mixColors } from "./colors/mixColors.ts";
export { parseColor } from "./colors/parseColor.ts";
export { presetColor } from "./colors/presetColor.ts";
export { readableTextColor } from "./colors/readableTextColor.ts";
export { presetColorHex, toHexColor, webColorHex } from "./colors/toHexColor.ts";
export { countLeading } from "./containers/countLeading.ts";
export type { Compare } from "./containers/defaultCompare.ts";
export { groupBy } from "./containers/groupBy.ts";
export { LinkedList, ListItem } from "./containers/LinkedList.ts";
export { MappedList } from "./containers/MappedList.ts";
export { RedBlackTree } from "./containers/RedBlackTree.ts";
export { SkipMap } from "./containers/SkipMap.ts";
export type { DialogButton, DialogEntry } from "./dialogs/DialogEntry.ts";
export { DialogButtonRole, DialogSeverity, UnsavedChangesAnswer } from "./dialogs/dialogValues.ts";
export { assert, assertIsDefined, assertString } from "./errors/assert.ts";
export { hasErrorCode, isCodedError } from "./errors/codedError.ts";
export { toError } from "./errors/toError.ts";
export { fillMessage, toVError, VError, type VErrorOptions } from "./errors/VError.ts";
export { VUnreachableError } from "./errors/VUnreachableError.ts";
export {
  type FileNameIssue,
  fileNameIssue,
  hasControlChars,
  nameLength,
  splitExtension,
  validateFileName,
  withExtension,
} from "./files/fileName.ts";
export { pictureType } from "./files/pictureType.ts";
export { type Edge, topoSort } from "./graphs/topoSort.ts";
export { deriveId } from "./ids/deriveId.ts";
export { IdGenerator } from "./ids/IdGenerator.ts";
export { clamp } from "./numbers/clamp.ts";
export { roundToStep } from "./numbers/roundToStep.ts";
export { sum } from "./numbers/sum.ts";
export { unitRatios } from "./numbers/unitRatios.ts";
export { boundedJson } from "./objects/boundedJson.ts";
export { hasProperty } from "./objects/hasProperty.ts";
export { isEqual } from "./objects/isEqual.ts";
export { isPlainObject } from "./objects/isPlainObject.ts";
export { isUnsafeKey } from "./objects/isUnsafeKey.ts";
export { isRecordOrArray, nestedDifference } from "./objects/nestedDifference.ts";
export { pickDefined } from "./objects/pickDefined.ts";
export { plainCopy } from "./objects/plainCopy.ts";
export { walkStrings } from "./objects/walkStrings.ts";
export { compareRleKeys } from "./orderKeys/compareRleKeys.ts";
export { RLEIndexer } from "./orderKeys/RLEIndexer.ts";
export { detectOs } from "./platform/detectOs.ts";
export { platformFlags, platformFlagsOf } from "./platform/platformFlags.ts";
export { err, type Failure, ok, type Result, type Success, toResult, unwrap } from "./result/result.ts";
export { type Flow, FlowScheduler } from "./tasks/FlowScheduler.ts";
export { PendingRequests } from "./tasks/PendingRequests.ts";
export { runUntilStale } from "./tasks/runUntilStale.ts";
export { type StopCounter, stopCounter } from "./tasks/stopCounter.ts";
export { runToEnd, type Task, toSync } from "./tasks/Task.ts";
export { fromBase64, toBase64 } from "./text/base64.ts";
export { commonPrefixLength } from "./text/commonPrefixLength.ts";
export { formatBytes } from "./text/formatBytes.ts";
export { isIso8601Date } from "./text/isIso8601Date.ts";
export { nextFreeNumberedName } from "./text/nextFreeNumberedName.ts";
export { AbortablePromise } from "./timers/AbortablePromise.ts";
export { combineAbortSignals } from "./timers/combineAbortSignals.ts";
export { debounce } from "./timers/debounce.ts";
export { exclusiveRunner } from "./timers/exclusiveRunner.ts";
export { sleep } from "./timers/sleep.ts";
export { startTimer } from "./timers/startTimer.ts";
export { throttle } from "./timers/throttle.ts";
export { type Resolvers, withResolvers } from "./timers/withResolvers.ts";
export { withTimeout } from "./timers/withTimeout.ts";
export { yieldToOtherTasks } from "./timers/yieldToOtherTasks.ts";
export { isCanonicalVersion, isMajorUpgrade, isNewerVersion, normalizeVersion } from "./versions/version.ts";
export { escapeHtml, escapeXml } from "./xml/xmlEncoder.ts";
