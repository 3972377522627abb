// Lifetimes: who owns what, and what ends with whom.

// Observable state: decorators for the members of classes, and what reacts to them.
export {
  compareShallow,
  compareStructural,
  type IComputedValue,
  type IObservableArray,
  type IObservableValue,
  type ObservableMap,
  type ObservableSet,
  toJS,
} from "mobx";
// Helpers of pages.
export { measureScrollbarSize } from "./browser/measureScrollbarSize.ts";
export { type PickFilesOptions, pickFiles } from "./browser/pickFiles.ts";
// Observable collections.
export { AtomMap } from "./collections/AtomMap.ts";
export { AtomSet } from "./collections/AtomSet.ts";
export { GranularObservableMap } from "./collections/GranularObservableMap.ts";
export { GranularObservableSkipMap } from "./collections/GranularObservableSkipMap.ts";
export { ObservableList } from "./collections/ObservableList.ts";
export { ObservableMappedList } from "./collections/ObservableMappedList.ts";
export { ObservableSkipMap } from "./collections/ObservableSkipMap.ts";
// Events.
export { analyticsHoldBuffer, type HoldBufferOptions } from "./events/analyticsHoldBuffer.ts";
export { EventEmitter } from "./events/EventEmitter.ts";
export { type Connector, deriveEvent, event, type ListenableEvent, type Listener } from "./events/event.ts";
export { type WaitForEventOptions, waitForEvent } from "./events/waitForEvent.ts";
export { Destroyable, type LifecycleState } from "./lifetimes/Destroyable.ts";
export { Initable } from "./lifetimes/Initable.ts";
// The log, and what developers see of a running program.
export { type LogFunction, Logger, type LogLevel, type LogOptions, type LogRecord, logger } from "./logging/Logger.ts";
export { type Measurement, MeasureState, measureState } from "./measuring/MeasureState.ts";
export { createMeasureRun, measure, measured, measuredEntry } from "./measuring/measure.ts";
export { printMeasurements } from "./measuring/printMeasurements.ts";
export { type ContextStore, createContextStore } from "./scopes/contextStore.ts";
export { currentReactivity, type Reactivity, runInReactivity } from "./scopes/reactivity.ts";
export { type Cleanup, collectUnsubscribe, handleUnsubscribe, UnsubscriberScope } from "./scopes/UnsubscriberScope.ts";
export { Metrics, metrics } from "./services/metrics.ts";
export { containerEpoch, createZone, type Service, service } from "./services/service.ts";
// Services: the single instances of a process.
export { flowScheduler, idGenerator } from "./services/utilityServices.ts";
export { action, runInAction } from "./state/action.ts";
export { bound } from "./state/bound.ts";
export { computed } from "./state/computed.ts";
export { type AccessorDecorator, type Method, metadataKey } from "./state/decorators.ts";
export { LazyAtom } from "./state/LazyAtom.ts";
export { LazyMember, reactivityOf } from "./state/LazyMember.ts";
export { MemberAtom } from "./state/MemberAtom.ts";
export { observable } from "./state/observable.ts";
export { autorun, type Disposer, reaction, when } from "./state/reactions.ts";
export { isTracking, untracked } from "./state/tracking.ts";
export { ConsoleLogger, consoleLogger } from "./tracing/ConsoleLogger.ts";
export { DevTracer, devTrace, devTracer } from "./tracing/DevTracer.ts";
export { StyledConsoleLogger, type TraceLevel } from "./tracing/StyledConsoleLogger.ts";
