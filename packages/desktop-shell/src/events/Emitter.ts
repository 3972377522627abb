import { EventEmitter } from "@zorvy/signals";

/** An object that others listen to, and that alone raises its events. */
export class Emitter<Events extends { [Name in keyof Events]: unknown[] }> {
  readonly #events = new EventEmitter<Events>();

  /** Returns the function that ends the subscription; it also ends with the owner of the running code. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void {
    return this.#events.subscribe(name, listener);
  }

  protected emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    this.#events.emit(name, ...args);
  }
}
