/**
 * Lifetimes, services, observable state, events and the log. A store in its usual shape:
 *
 *     class Zoom extends Initable {
 *       @observable.ref accessor percent = 100;
 *
 *       @computed get scale() {
 *         return this.percent / 100;
 *       }
 *
 *       @action.bound reset() {
 *         this.percent = 100;
 *       }
 *
 *       override init() {
 *         super.init();
 *         reaction(() => this.percent, (percent) => logger.info(`Zoom is ${percent}`, "ui"));
 *       }
 *     }
 *
 *     export const zoom = service(Zoom);
 *
 * Components that read it are wrapped in `observer`, from "@zorvy/signals/react".
 */

// Lifetimes: what ends with whom.

export { Destroyable, type LifecycleState } from "./lifetimes/Destroyable.ts";
export { Initable } from "./lifetimes/Initable.ts";
export { type Cleanup, collectUnsubscribe, handleUnsubscribe, UnsubscriberScope } from "./scopes/UnsubscriberScope.ts";

// Services: the single instances of a process.

export { Metrics, metrics } from "./services/metrics.ts";
export { containerEpoch, createZone, type Service, service } from "./services/service.ts";
export { type TimeMetric, TimeMetrics, timeMetrics } from "./services/timeMetrics.ts";
export { flowScheduler, idGenerator } from "./services/utilityServices.ts";

// Observable state: decorators for the members of classes, and what reacts to them.

export { action, runInAction } from "./state/action.ts";
export { bound } from "./state/bound.ts";
export { computed } from "./state/computed.ts";
export { observable } from "./state/observable.ts";
export { autorun, type Disposer, reaction, when } from "./state/reactions.ts";
export { isTracking, untracked } from "./state/tracking.ts";

// Observable collections.

export { AtomMap } from "./collections/AtomMap.ts";
export { AtomSet } from "./collections/AtomSet.ts";
export { EditHistory, type HistoryEntry, type HistoryPoint } from "./collections/EditHistory.ts";
export { GranularObservableMap } from "./collections/GranularObservableMap.ts";
export { GranularObservableSkipMap } from "./collections/GranularObservableSkipMap.ts";
export { ObservableList } from "./collections/ObservableList.ts";
export { ObservableMappedList } from "./collections/ObservableMappedList.ts";
export { ObservableSkipMap } from "./collections/ObservableSkipMap.ts";

// Of the state library: comparisons for `equals` options, and types.

export {
  compareShallow,
  compareStructural,
  type IComputedValue,
  type IObservableArray,
  type IObservableValue,
  type ObservableMap,
  type ObservableSet,
} from "mobx";

// Reactive or plain: the same classes run both ways.

export { type ContextStore, createContextStore } from "./scopes/contextStore.ts";
export { currentReactivity, type Reactivity, runInReactivity } from "./scopes/reactivity.ts";

// For decorators and collections of one's own.

export { type AccessorDecorator, type Method, metadataKey } from "./state/decorators.ts";
export { LazyAtom } from "./state/LazyAtom.ts";
export { LazyMember, reactivityOf } from "./state/LazyMember.ts";
export { MemberAtom } from "./state/MemberAtom.ts";

// Events.

export { analyticsHoldBuffer, type HoldBufferOptions } from "./events/analyticsHoldBuffer.ts";
export { EventEmitter } from "./events/EventEmitter.ts";
export { type Connector, deriveEvent, event, type ListenableEvent, type Listener } from "./events/event.ts";
export { type WaitForEventOptions, waitForEvent } from "./events/waitForEvent.ts";

// The log, and what developers see of a running program.

export { type LogFunction, Logger, type LogLevel, type LogOptions, type LogRecord, logger } from "./logging/Logger.ts";
export { type Measurement, MeasureState, measureState } from "./measuring/MeasureState.ts";
export { createMeasureRun, measure, measured, measuredEntry } from "./measuring/measure.ts";
export { printMeasurements } from "./measuring/printMeasurements.ts";
export { ConsoleLogger, consoleLogger } from "./tracing/ConsoleLogger.ts";
export { DevTracer, devTrace, devTracer } from "./tracing/DevTracer.ts";
export { StyledConsoleLogger, type TraceLevel } from "./tracing/StyledConsoleLogger.ts";
