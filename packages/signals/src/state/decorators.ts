/** Any function, where only calling, binding and naming matter. */
export type AnyFunction = (...args: any[]) => any;

export type Method<This, Args extends unknown[], Result> = (this: This, ...args: Args) => Result;

/** Where a class keeps the record that its decorators share. Runtimes don't have the official symbol yet. */
export const metadataKey: symbol = Symbol.metadata ?? Symbol.for("Symbol.metadata");

/** A decorator that wraps how an `accessor` field is initialised, read and written. */
export type AccessorDecorator = <This extends object, Value>(
  target: ClassAccessorDecoratorTarget<This, Value>,
  context: ClassAccessorDecoratorContext<This, Value>,
) => ClassAccessorDecoratorResult<This, Value> | undefined;
