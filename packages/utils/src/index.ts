export { BoundedStack } from "./containers/BoundedStack.ts";
export { type Comparable, type Compare, CompareSymbol, defaultCompare } from "./containers/defaultCompare.ts";
export { IterableWeakSet } from "./containers/IterableWeakSet.ts";
export { LinkedList, ListItem } from "./containers/LinkedList.ts";
export { MappedList } from "./containers/MappedList.ts";
export { type RedBlackNode, RedBlackTree } from "./containers/RedBlackTree.ts";
export { RingQueue } from "./containers/RingQueue.ts";
export { SkipMap } from "./containers/SkipMap.ts";
export { type OrderedSetEntry, TombstoneOrderedSet } from "./containers/TombstoneOrderedSet.ts";
export { assert, assertIsDefined } from "./errors/assert.ts";
export { hasErrorCode, isCodedError } from "./errors/codedError.ts";
export { toError } from "./errors/toError.ts";
export { fillMessage, serializeAdditional, toVError, VError, type VErrorOptions } from "./errors/VError.ts";
export { VUnreachableError } from "./errors/VUnreachableError.ts";
export { IdGenerator } from "./ids/IdGenerator.ts";
export { isPlainObject } from "./objects/isPlainObject.ts";
export { compareRleKeys } from "./orderKeys/compareRleKeys.ts";
export { generateRleKeyBetween } from "./orderKeys/generateRleKeyBetween.ts";
export { RLEIndexer, type RLEIndexerOptions } from "./orderKeys/RLEIndexer.ts";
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
export { AbortablePromise } from "./timers/AbortablePromise.ts";
export { type Debounced, debounce } from "./timers/debounce.ts";
export { exclusiveRunner } from "./timers/exclusiveRunner.ts";
export { sleep } from "./timers/sleep.ts";
export { startTimer } from "./timers/startTimer.ts";
export { type Throttled, throttle } from "./timers/throttle.ts";
export { type Resolvers, withResolvers } from "./timers/withResolvers.ts";
export { withTimeout } from "./timers/withTimeout.ts";
