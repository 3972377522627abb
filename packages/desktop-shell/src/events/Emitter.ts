import { EventEmitter } from "@zorvy/signals";

/** An object that can be subscribed to, and that alone fires its events. */
export class Emitter<Events extends { [Name in keyof Events]: unknown[] }> {
  readonly #events = new EventEmitter<Events>();

  /** Returns the function that unsubscribes the listener. The subscription also ends with the current owner. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void {
    return this.#events.subscribe(name, listener);
  }

  protected emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    this.#events.emit(name, ...args);
  }
}
