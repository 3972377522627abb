import { metadataKey } from "./decorators.ts";
import { reactivityOf } from "./LazyMember.ts";

const settledKey = Symbol("settledReactivity");

/** Says that the constructor of a class asks for `reactivityOf`, so that its decorated members needn't do so. */
export function markSettled(DeclaredClass: object): void {
  Object.defineProperty(DeclaredClass, metadataKey, { value: Object.freeze({ [settledKey]: true }) });
}

/** Decides the same for an object whose first decorated member is a getter or a method. */
export function settleAtFirst({
  metadata,
  static: isStatic,
  addInitializer,
}: ClassMethodDecoratorContext<any, any> | ClassGetterDecoratorContext<any, any>): void {
  if (isStatic || metadata[settledKey]) return;
  metadata[settledKey] = true;
  addInitializer(function () {
    reactivityOf(this);
  });
}

/**
 * The initialiser that decides, when an object is made, whether it is reactive. The first decorated member of a class
 * gets it; for the others there is none, as each costs time with every object.
 */
export function settleReactivity<This extends object, Value>({
  metadata,
  static: isStatic,
}: ClassAccessorDecoratorContext<This, Value>): ((this: This, value: Value) => Value) | undefined {
  if (isStatic || metadata[settledKey]) return undefined;
  metadata[settledKey] = true;
  return function (value) {
    reactivityOf(this);
    return value;
  };
}
