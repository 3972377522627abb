import { assert } from "@zorvy/utils";
import { egFrozen, serializeField } from "./fields.ts";

type IdenticalClass<T> = (abstract new (...args: any[]) => T) & { _typeName: string | undefined };

/** An object that is identified by the name of its type. */
export abstract class EgIdentical {
  /** `undefined` for abstract base classes. */
  static _typeName: string | undefined;

  @serializeField("_tp")
  @egFrozen
  accessor _typeName = (this.constructor as typeof EgIdentical)._typeName;

  static get isImplemented(): boolean {
    return this._typeName !== undefined;
  }

  /** Whether `value` is of this type. For an abstract base, whether it is an instance of a derived class. */
  static is<T extends EgIdentical>(this: IdenticalClass<T>, value: unknown): value is T {
    return (
      value instanceof EgIdentical && (this._typeName ? value._typeName === this._typeName : value instanceof this)
    );
  }

  static asserts<T extends EgIdentical>(this: IdenticalClass<T>, value: unknown, message?: string): asserts value is T {
    assert(EgIdentical.is.call(this, value), message ?? `Strictly expected to be ${this._typeName}`);
  }
}
