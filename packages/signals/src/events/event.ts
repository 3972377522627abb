import { collectUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";

export type Listener<Value> = (this: void, value: Value) => void;

/** Subscribes a listener and returns the function that ends the subscription. */
export type Connector<Value> = (listener: Listener<Value>) => () => void;

const listenersKey = Symbol("listeners");

/** What all events share, so that an event costs one function. */
abstract class EventMethods<Value> {
  /** Made for the first listener: most events of a document never get one. */
  declare [listenersKey]: Set<Listener<Value>> | undefined;

  /** Calls every listener with the value. */
  fire(this: ListenableEvent<Value>, value: Value): void {
    if (this[listenersKey]) for (const listener of this[listenersKey]) listener(value);
  }

  /** Subscribes a listener for one value only. */
  once(this: ListenableEvent<Value>, listener: Listener<Value>): () => void {
    const end = this((value) => {
      end();
      listener(value);
    });
    return end;
  }

  /** Fires whatever the source fires, another event for instance. */
  connect<Result>(this: ListenableEvent<Value>, source: (listener: Listener<Value>) => Result): Result {
    return source((value) => this.fire(value));
  }

  /** Removes every listener. */
  clear(this: ListenableEvent<Value>): void {
    this[listenersKey]?.clear();
  }

  /** An event that fires only the values that pass the test. */
  filter(this: ListenableEvent<Value>, test: (value: Value) => boolean): ListenableEvent<Value> {
    return deriveEvent(this, (value, fire) => {
      if (test(value)) fire(value);
    });
  }

  /** An event that fires what `transform` makes of the values. */
  map<Mapped>(this: ListenableEvent<Value>, transform: (value: Value) => Mapped): ListenableEvent<Mapped> {
    return deriveEvent(this, (value, fire) => fire(transform(value)));
  }
}
Object.setPrototypeOf(EventMethods.prototype, Function.prototype);

/**
 * Something that happens and can be listened to. Calling it with a listener subscribes the listener, until the returned
 * function is called or the owner of the running code ends.
 */
export interface ListenableEvent<Value> extends Connector<Value>, EventMethods<Value> {}

/** Makes an event. A connector of its own lets it start and stop its source together with its listeners. */
export function event<Value = void>(connector?: Connector<Value>): ListenableEvent<Value> {
  const self: ListenableEvent<Value> = Object.setPrototypeOf(
    (listener: Listener<Value>) => collectUnsubscribe(connector ? connector(listener) : addListener(self, listener)),
    EventMethods.prototype,
  );
  self[listenersKey] = undefined;
  return self;
}

/**
 * Makes an event out of another one: `step` gets each value of the source and fires what it likes. The source is
 * listened to while the derived event has listeners, whoever they belong to.
 */
export function deriveEvent<Source, Value>(
  source: Connector<Source>,
  step: (value: Source, fire: Listener<Value>) => void,
): ListenableEvent<Value> {
  let disconnect: (() => void) | undefined;
  const derived = event<Value>((listener) => {
    const remove = addListener(derived, listener);
    // The first listener's owner must not end the connection for the listeners after it.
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
