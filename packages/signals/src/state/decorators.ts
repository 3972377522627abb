/** Any function. For code that only calls, binds or names it. */
export type AnyFunction = (...args: any[]) => any;

export type Method<This, Args extends unknown[], Result> = (this: This, ...args: Args) => Result;

/** The key of the metadata that the decorators of a class share. Runtimes lack the standard symbol so far. */
export const metadataKey: symbol = Symbol.metadata ?? Symbol.for("Symbol.metadata");

/** A decorator that wraps the initialiser, getter and setter of an `accessor` field. */
export type AccessorDecorator = <This extends object, Value>(
  target: ClassAccessorDecoratorTarget<This, Value>,
  context: ClassAccessorDecoratorContext<This, Value>,
) => ClassAccessorDecoratorResult<This, Value> | undefined;
