export { keyValueStore } from "./browser/keyValueStore.ts";
export { measureScrollbarSize } from "./browser/measureScrollbarSize.ts";
export { pickFiles } from "./browser/pickFiles.ts";
export { changeLightness, type LightnessChange } from "./colors/changeLightness.ts";
export { formatHexColor } from "./colors/formatHexColor.ts";
export { hexToRgb, type Rgb, rgbToHex } from "./colors/hexToRgb.ts";
export { type Hsl, hslToRgb, rgbToHsl } from "./colors/hsl.ts";
export { parseColor, type Rgba } from "./colors/parseColor.ts";
export { presetColor } from "./colors/presetColor.ts";
export { readableOn } from "./colors/readableOn.ts";
export { isHex, isTransparent, presetColorHex, toHexColor, webColorHex } from "./colors/toHexColor.ts";
export { BoundedStack } from "./containers/BoundedStack.ts";
export { countLeading } from "./containers/countLeading.ts";
export { type Comparable, type Compare, CompareSymbol, defaultCompare } from "./containers/defaultCompare.ts";
export { find } from "./containers/find.ts";
export { groupBy } from "./containers/groupBy.ts";
export { IterableWeakSet } from "./containers/IterableWeakSet.ts";
export { LinkedList, ListItem } from "./containers/LinkedList.ts";
export { MappedList } from "./containers/MappedList.ts";
export { type RedBlackNode, RedBlackTree } from "./containers/RedBlackTree.ts";
export { RingQueue } from "./containers/RingQueue.ts";
export { SkipMap } from "./containers/SkipMap.ts";
export { type OrderedSetEntry, TombstoneOrderedSet } from "./containers/TombstoneOrderedSet.ts";
export { DialogButtonRole, DialogSeverity, UnsavedChangesAnswer } from "./dialogs/dialogValues.ts";
export { assert, assertIsDefined } from "./errors/assert.ts";
export { hasErrorCode, isCodedError } from "./errors/codedError.ts";
export { toError } from "./errors/toError.ts";
export { fillMessage, serializeAdditional, toVError, VError, type VErrorOptions } from "./errors/VError.ts";
export { VUnreachableError } from "./errors/VUnreachableError.ts";
export {
  type FileNameIssue,
  fileNameIssue,
  type NamePlatform,
  nameLength,
  splitExtension,
  validateFileName,
} from "./files/fileName.ts";
export { pictureType } from "./files/pictureType.ts";
export { type Edge, TopoSortError, topoSort } from "./graphs/topoSort.ts";
export { IdGenerator } from "./ids/IdGenerator.ts";
export { clamp } from "./numbers/clamp.ts";
export { roundToNearestStep, roundToStep } from "./numbers/roundToStep.ts";
export { sum } from "./numbers/sum.ts";
export { unitRatios } from "./numbers/unitRatios.ts";
export { boundedJson } from "./objects/boundedJson.ts";
export { isEqual } from "./objects/isEqual.ts";
export { isPlainObject } from "./objects/isPlainObject.ts";
export { isUnsafeKey } from "./objects/isUnsafeKey.ts";
export { type Matcher, match } from "./objects/match.ts";
export { isRecordOrArray, nestedDifference } from "./objects/nestedDifference.ts";
export { plainCopy } from "./objects/plainCopy.ts";
export { type StringVisitor, type WalkStringsOptions, walkStrings } from "./objects/walkStrings.ts";
export { compareRleKeys } from "./orderKeys/compareRleKeys.ts";
export { generateRleKeyBetween } from "./orderKeys/generateRleKeyBetween.ts";
export { RLEIndexer, type RLEIndexerOptions } from "./orderKeys/RLEIndexer.ts";
export { type DetectedOs, detectOs } from "./platform/detectOs.ts";
export { type PlatformFlags, platformFlags, platformFlagsOf } from "./platform/platformFlags.ts";
export { err, type Failure, ok, type Result, type Success, toResult, unwrap } from "./result/result.ts";
export {
  type Flow,
  FlowCanceledError,
  FlowClearedError,
  FlowScheduler,
  FlowStartedError,
  type SliceReport,
} from "./tasks/FlowScheduler.ts";
export { type StopCounter, type StopCounterOptions, type StopReport, stopCounter } from "./tasks/stopCounter.ts";
export { runToEnd, type Task, toSync } from "./tasks/Task.ts";
export { fromBase64, toBase64 } from "./text/base64.ts";
export { foldText } from "./text/foldText.ts";
export { formatBytes } from "./text/formatBytes.ts";
export { getDigit } from "./text/getDigit.ts";
export { isIso8601Date } from "./text/isIso8601Date.ts";
export { nextFreeNumberedName } from "./text/nextFreeNumberedName.ts";
export { splitWords } from "./text/splitWords.ts";
export { AbortablePromise } from "./timers/AbortablePromise.ts";
export { type Debounced, debounce } from "./timers/debounce.ts";
export { exclusiveRunner } from "./timers/exclusiveRunner.ts";
export { sleep } from "./timers/sleep.ts";
export { startTimer } from "./timers/startTimer.ts";
export { type Throttled, throttle } from "./timers/throttle.ts";
export { type Resolvers, withResolvers } from "./timers/withResolvers.ts";
export { withTimeout } from "./timers/withTimeout.ts";
export { isCanonicalVersion, isMajorUpgrade, isNewerVersion, normalizeVersion } from "./versions/version.ts";
export { escapeXml, escapeXmlDeferred, unescapeXml, unescapeXmlDeferred } from "./xml/xmlEncoder.ts";
