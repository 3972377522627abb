import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import type { AnyFunction } from "../state/decorators.ts";
import { LazyAtom } from "../state/LazyAtom.ts";

export type ServiceClass<Instance extends object = any> = new () => Instance;

/** The state of one service in one zone. */
export class ServiceState {
  instance: any;
  /** The clean-ups of the instance and of everything that it has started. */
  readonly unsubscriber = new UnsubscriberScope();
  /** Observed by all readers of the service. Changes when a rebuild has replaced the instance. */
  readonly instanceAtom: LazyAtom;
  readonly #methods = new Map<AnyFunction, AnyFunction>();

  constructor(
    public FinalClass: ServiceClass,
    readonly configures: ((service: any) => void)[],
  ) {
    this.instanceAtom = new LazyAtom(FinalClass.name);
  }

  /**
   * Reads a member of the instance. Methods are bound to the instance instead of the service's proxy, because the proxy
   * has no private members and is slower.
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

  /** Removes an instance after it has ended. */
  clear(): void {
    this.instance = undefined;
    this.#methods.clear();
  }
}

/** Whether a function is a method of the instance's class. Functions in fields, such as events, are values. */
function isMethod(instance: object, key: PropertyKey, value: AnyFunction): boolean {
  if (Object.hasOwn(instance, key)) return false;
  let prototype = Object.getPrototypeOf(instance);
  while (prototype && !Object.hasOwn(prototype, key)) prototype = Object.getPrototypeOf(prototype);
  return Object.getOwnPropertyDescriptor(prototype ?? {}, key)?.value === value;
}
