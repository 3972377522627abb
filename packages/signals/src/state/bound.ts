import { type AnyFunction, type Method, metadataKey } from "./decorators.ts";
import { LazyMember } from "./LazyMember.ts";

/**
 * A method that can be handed around as a callback: reading it gives a copy bound to its object, always the same one.
 *
 * The copy is made by the first read. The methods of a class are complete only when its first object is made, so that
 * is when the method gives way to a getter. A subclass that overrides the method marks its own one again.
 */
export function bound<This extends object, Args extends unknown[], Result>(
  _method: Method<This, Args, Result>,
  { name, metadata, addInitializer }: ClassMethodDecoratorContext<This, Method<This, Args, Result>>,
): void {
  const label = String(name);
  let installed = false;
  addInitializer(
    named(function (this: This) {
      if (installed) return;
      installed = true;
      let owner = Object.getPrototypeOf(this);
      // Classes without decorators inherit the metadata of their base.
      while (!Object.hasOwn(owner.constructor, metadataKey) || owner.constructor[metadataKey] !== metadata) {
        owner = Object.getPrototypeOf(owner);
      }
      const method: AnyFunction = owner[name];
      const copies = new LazyMember((instance) => named(method.bind(instance), `Bound(${label})`));
      Object.defineProperty(owner, name, {
        configurable: true,
        get(this: object) {
          return this === owner ? method : copies.of(this);
        },
        set(this: object, value: unknown) {
          Object.defineProperty(this, name, { value, configurable: true, enumerable: true, writable: true });
        },
      });
    }, `BoundMethodInitializer(${label})`),
  );
}

function named<Fn extends AnyFunction>(fn: Fn, name: string): Fn {
  return Object.defineProperty(fn, "name", { value: name, configurable: true });
}
