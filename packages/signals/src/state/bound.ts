import { type AnyFunction, type Method, metadataKey } from "./decorators.ts";
import { LazyMember } from "./LazyMember.ts";

/**
 * Binds a method to its object, so that it can be passed as a callback. Reading it always returns the same bound
 * function.
 *
 * The function is created by the first read. The method is replaced by a getter when the first object of the class is
 * created, because only then are all methods of the class defined. A subclass that overrides the method must decorate
 * it again.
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
      // Classes without decorators inherit the metadata of their base class.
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
