import { Initable } from "@zorvy/signals";
import { assert } from "@zorvy/utils";

/**
 * An object that is recognised by its type name. Comparing names instead of classes lets modules check each other's
 * nodes without importing them.
 */
export class Identical extends Initable {
  /** The name of the type; `undefined` for an abstract base class. */
  static _typeName: string | undefined;

  get _typeName(): string {
    return (this.constructor as typeof Identical)._typeName!;
  }

  static get isImplemented(): boolean {
    return this._typeName !== undefined;
  }

  /** Whether the value is of this type; for an abstract base, whether its class derives from it. */
  static is<T extends Identical>(this: IdenticalClass<T>, value: unknown): value is T {
    return value instanceof Identical && (this._typeName ? value._typeName === this._typeName : value instanceof this);
  }

  static asserts<T extends Identical>(this: IdenticalClass<T>, value: unknown, message?: string): asserts value is T {
    assert(Identical.is.call(this, value), message ?? `Strictly expected to be ${this._typeName}`);
  }
}

type IdenticalClass<T> = (abstract new (...args: any[]) => T) & { _typeName: string | undefined };
