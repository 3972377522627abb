import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import type { AnyFunction } from "../state/decorators.ts";
import { LazyAtom } from "../state/LazyAtom.ts";

export type ServiceClass<Instance extends object = any> = new () => Instance;

/** What one service is in one zone. */
export class ServiceState {
  instance: any;
  /** Ends the instance and everything that its start has begun. */
  readonly unsubscriber = new UnsubscriberScope();
  /** Observed by the readers of the service, changed when a rebuild has replaced the instance. */
  readonly instanceAtom: LazyAtom;
  readonly #methods = new Map<AnyFunction, AnyFunction>();

  constructor(
    public FinalClass: ServiceClass,
    readonly configures: ((service: any) => void)[],
  ) {
    this.instanceAtom = new LazyAtom(FinalClass.name);
  }

  /**
   * Reads a member of the instance. Methods come bound to it and not to the service's proxy, since private members
   * exist on the instance alone, and the method's own reads are quick this way.
   */
  read(key: PropertyKey): unknown {
    const value = this.instance[key];
    if (typeof value !== "function") return value;
    const known = this.#methods.get(value);
    if (known) return known;
    if (!isMethod(this.instance, key, value)) return value;
    const method = value.bind(this.instance);
    this.#methods.set(value, method);
    return method;
  }

  /** Lets go of an instance that has ended. */
  clear(): void {
    this.instance = undefined;
    this.#methods.clear();
  }
}

/** Whether a function belongs to the instance's class. Functions kept in fields, such as events, are values. */
function isMethod(instance: object, key: PropertyKey, value: AnyFunction): boolean {
  if (Object.hasOwn(instance, key)) return false;
  let prototype = Object.getPrototypeOf(instance);
  while (prototype && !Object.hasOwn(prototype, key)) prototype = Object.getPrototypeOf(prototype);
  return Object.getOwnPropertyDescriptor(prototype ?? {}, key)?.value === value;
}
