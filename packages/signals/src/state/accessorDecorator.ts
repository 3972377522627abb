/** A decorator that wraps how an `accessor` field is initialised, read and written. */
export type AccessorDecorator = <This extends object, Value>(
  target: ClassAccessorDecoratorTarget<This, Value>,
  context: ClassAccessorDecoratorContext<This, Value>,
) => ClassAccessorDecoratorResult<This, Value> | undefined;
