import { collectUnsubscribe } from "../scopes/UnsubscriberScope.ts";

type Listener<Args extends unknown[]> = (this: void, ...args: Args) => void;

/**
 * An object with several named events. `Events` lists the arguments of each: `{ move: [from: number, to: number] }`.
 */
export class EventEmitter<Events extends { [Name in keyof Events]: unknown[] } = Record<string, any[]>> {
  /**
   * The type doesn't depend on the event names, so that an emitter with more events can be assigned to a type with
   * fewer.
   */
  private readonly events = new Map<PropertyKey, Set<Listener<any>>>();

  on<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    const listeners = this.events.get(name);
    if (listeners) listeners.add(listener);
    else this.events.set(name, new Set([listener]));
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    this.events.get(name)?.delete(listener);
  }

  once<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    const removeBoth = () => {
      this.off(name, listener);
      this.off(name, removeBoth);
    };
    this.on(name, listener);
    this.on(name, removeBoth);
  }

  /** Subscribes until the returned function is called or the current scope ends. */
  subscribe<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): () => void {
    this.on(name, listener);
    return collectUnsubscribe(() => this.off(name, listener));
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const listener of this.events.get(name) ?? []) listener(...args);
  }

  clear(): void {
    this.events.clear();
  }
}
