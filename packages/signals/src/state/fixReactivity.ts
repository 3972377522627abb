import { metadataKey } from "./decorators.ts";
import { reactivityOf } from "./LazyMember.ts";

const fixedKey = Symbol("fixedReactivity");

/** Marks a class whose constructor calls `reactivityOf`, so that its decorated members needn't. */
export function markReactivityFixed(DeclaredClass: object): void {
  Object.defineProperty(DeclaredClass, metadataKey, { value: Object.freeze({ [fixedKey]: true }) });
}

/** Fixes the reactivity of an object whose first decorated member is a getter or a method. */
export function fixReactivityOfMethods({
  metadata,
  static: isStatic,
  addInitializer,
}: ClassMethodDecoratorContext<any, any> | ClassGetterDecoratorContext<any, any>): void {
  if (isStatic || metadata[fixedKey]) return;
  metadata[fixedKey] = true;
  addInitializer(function () {
    reactivityOf(this);
  });
}

/**
 * Returns the initialiser that fixes the reactivity of a new object. Only the first decorated member of a class gets
 * it, because each initialiser takes time for every object.
 */
export function createReactivityInitializer<This extends object, Value>({
  metadata,
  static: isStatic,
}: ClassAccessorDecoratorContext<This, Value>): ((this: This, value: Value) => Value) | undefined {
  if (isStatic || metadata[fixedKey]) return undefined;
  metadata[fixedKey] = true;
  return function (value) {
    reactivityOf(this);
    return value;
  };
}
