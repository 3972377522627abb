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

// Lifetimes: objects and subscriptions that end with their owner.

export { Destroyable } from "./lifetimes/Destroyable.ts";
export { Initable } from "./lifetimes/Initable.ts";
export { type Cleanup, collectUnsubscribe, UnsubscriberScope } from "./scopes/UnsubscriberScope.ts";

// Services: one instance of each class per process.

export { metrics } from "./services/metrics.ts";
export { containerEpoch, createZone, service } from "./services/service.ts";
export { type TimeMetric, TimeMetrics, timeMetrics } from "./services/timeMetrics.ts";
export { flowScheduler, idGenerator } from "./services/utilityServices.ts";

// Observable state: decorators for class members, and reactions.

export { action, runInAction } from "./state/action.ts";
export { bound } from "./state/bound.ts";
export { computed } from "./state/computed.ts";
export { observable } from "./state/observable.ts";
export { autorun, type Disposer, reaction, runUntilOutdated, when } from "./state/reactions.ts";
export { isTracking, untracked } from "./state/tracking.ts";

// Observable collections.

export { AtomMap } from "./collections/AtomMap.ts";
export { AtomSet } from "./collections/AtomSet.ts";
export { GranularObservableSkipMap } from "./collections/GranularObservableSkipMap.ts";
export { ObservableSkipMap } from "./collections/ObservableSkipMap.ts";
export { EditHistory, type HistoryEntry, type HistoryPoint } from "./history/EditHistory.ts";

// Comparisons for `equals` options, and types, from the state library.

export { compareShallow, compareStructural } from "mobx";

// Classes can be instantiated as reactive or plain objects.

export { type Reactivity, runInReactivity } from "./scopes/reactivity.ts";

// For custom decorators and collections.

export { ComputedReadCache } from "./state/ComputedReadCache.ts";
export { metadataKey } from "./state/decorators.ts";
export { LazyAtom } from "./state/LazyAtom.ts";
export { reactivityOf } from "./state/LazyMember.ts";
export { tuple } from "./state/tuple.ts";

// Events.

export { analyticsHoldBuffer } from "./events/analyticsHoldBuffer.ts";
export { EventEmitter } from "./events/EventEmitter.ts";
export { event, type ListenableEvent } from "./events/event.ts";
export { waitForEvent } from "./events/waitForEvent.ts";

// Logging and diagnostics for developers.

export { Logger, type LogLevel, type LogRecord, logger } from "./logging/Logger.ts";
export { measureState } from "./measuring/MeasureState.ts";
export { createMeasureRun, measured, measuredEntry } from "./measuring/measure.ts";
export { printMeasurements } from "./measuring/printMeasurements.ts";
export { consoleLogger } from "./tracing/ConsoleLogger.ts";
export { devTraceStyled } from "./tracing/DevTracer.ts";
