import { collectUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";

export type Listener<Value> = (this: void, value: Value) => void;

export type Connector<Value> = (listener: Listener<Value>) => () => void;

const listenersKey = Symbol("listeners");

/** The shared methods of all events, so that an event is just one function. */
abstract class EventMethods<Value> {
  /** Created for the first listener: most events of a document never have one. */
  declare [listenersKey]: Set<Listener<Value>> | undefined;

  fire(this: ListenableEvent<Value>, value: Value): void {
    if (this[listenersKey]) for (const listener of this[listenersKey]) listener(value);
  }

  /** Subscribes a listener for the next value only. */
  once(this: ListenableEvent<Value>, listener: Listener<Value>): () => void {
    const end = this((value) => {
      end();
      listener(value);
    });
    return end;
  }

  /** Forwards all values of another event or source. */
  connect<Result>(this: ListenableEvent<Value>, source: (listener: Listener<Value>) => Result): Result {
    return source((value) => this.fire(value));
  }

  clear(this: ListenableEvent<Value>): void {
    this[listenersKey]?.clear();
  }

  /** Returns an event that only fires the values that pass the test. */
  filter(this: ListenableEvent<Value>, test: (value: Value) => boolean): ListenableEvent<Value> {
    return deriveEvent(this, (value, fire) => {
      if (test(value)) fire(value);
    });
  }

  /** Returns an event that fires the transformed values. */
  map<Mapped>(this: ListenableEvent<Value>, transform: (value: Value) => Mapped): ListenableEvent<Mapped> {
    return deriveEvent(this, (value, fire) => fire(transform(value)));
  }
}
Object.setPrototypeOf(EventMethods.prototype, Function.prototype);

/**
 * An event with one kind of value. Calling it subscribes a listener until the returned function is called or the
 * current scope ends.
 */
export interface ListenableEvent<Value> extends Connector<Value>, EventMethods<Value> {}

/**
 * Creates an event. With a `connector`, the event gets its values from a source that is started and stopped with the
 * listeners.
 */
export function event<Value = void>(connector?: Connector<Value>): ListenableEvent<Value> {
  const self: ListenableEvent<Value> = Object.setPrototypeOf(
    (listener: Listener<Value>) => collectUnsubscribe(connector ? connector(listener) : addListener(self, listener)),
    EventMethods.prototype,
  );
  self[listenersKey] = undefined;
  return self;
}

/**
 * Derives an event from another one: `step` receives each value of the source and may fire any number of values. The
 * source is subscribed only while the derived event has listeners.
 */
export function deriveEvent<Source, Value>(
  source: Connector<Source>,
  step: (value: Source, fire: Listener<Value>) => void,
): ListenableEvent<Value> {
  let disconnect: (() => void) | undefined;
  const derived = event<Value>((listener) => {
    const remove = addListener(derived, listener);
    // Uses a separate scope, because the scope of the first listener must not end the connection for the others.
    disconnect ??= new UnsubscriberScope().run(() => source((value) => step(value, fire)));
    return () => {
      remove();
      if (derived[listenersKey]?.size) return;
      disconnect?.();
      disconnect = undefined;
    };
  });
  const fire = (value: Value) => derived.fire(value);
  return derived;
}

function addListener<Value>(target: ListenableEvent<Value>, listener: Listener<Value>): () => void {
  const listeners = (target[listenersKey] ??= new Set());
  listeners.add(listener);
  return () => listeners.delete(listener);
}
