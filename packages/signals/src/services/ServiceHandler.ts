import { Destroyable } from "../lifetimes/Destroyable.ts";
import { Initable } from "../lifetimes/Initable.ts";
import { currentReactivity, runInReactivity } from "../scopes/reactivity.ts";
import type { LazyAtom } from "../state/LazyAtom.ts";
import { untracked } from "../state/tracking.ts";
import { type ServiceClass, ServiceState } from "./ServiceState.ts";
import { rootZone, zoneScope } from "./Zone.ts";

/** The key under which a service's proxy returns its handler. */
export const handlerKey: unique symbol = Symbol("service");

/** A declared service: its instances in the zones, and the traps of the proxy that represents them. */
export class ServiceHandler implements ProxyHandler<object> {
  /**
   * If set, reading a service without an instance throws an error that contains this text. Says when that is, and what
   * to do instead.
   */
  static refusal: string | undefined;

  readonly proxy: any = new Proxy({}, this);
  readonly #template: ServiceState;
  readonly #replaceable: boolean;
  readonly #view = () => this.proxy;

  constructor(
    DeclaredClass: ServiceClass,
    replaceable: boolean,
    readonly id: number | undefined,
  ) {
    this.#template = new ServiceState(DeclaredClass, []);
    this.#replaceable = replaceable;
    rootZone.states.set(this, this.#template);
  }

  /**
   * The state of the service in the current zone. In a new zone, it begins with the class and configuration of the root
   * zone.
   */
  get state(): ServiceState {
    const { states } = zoneScope.get();
    let state = states.get(this);
    if (!state) {
      const { FinalClass, configures } = rootZone.states.get(this) ?? this.#template;
      states.set(this, (state = new ServiceState(FinalClass, [...configures])));
    }
    return state;
  }

  ensureInstantiate(): ServiceState {
    const { state } = this;
    if (state.instance !== undefined) return state;
    if (ServiceHandler.refusal) {
      throw new Error(`Service ${state.FinalClass.name} was lazily instantiated ${ServiceHandler.refusal}`);
    }
    // The code that first reads a service must not affect it: it neither owns nor observes the new instance. In the
    // root zone, where all code shares the instance, it doesn't determine the reactivity either.
    const reactivity = zoneScope.get() === rootZone ? { reactive: true } : currentReactivity();
    untracked(() => runInReactivity(reactivity, () => state.unsubscriber.run(() => this.#instantiate(state))));
    return state;
  }

  #instantiate(state: ServiceState): void {
    const instance = new state.FinalClass();
    this.#register(state, instance);
    for (const configure of state.configures) configure(this.proxy);
    if (instance instanceof Initable) instance.runInit();
    else if (typeof instance.init === "function") {
      const cleanup = instance.init();
      if (typeof cleanup === "function") state.unsubscriber.add(cleanup);
    }
    if (instance instanceof Destroyable) state.unsubscriber.add(instance);
  }

  #register(state: ServiceState, instance: object): void {
    state.clear();
    state.instance = instance;
    zoneScope.get().services.add(this);
  }

  override(FinalClass: ServiceClass): void {
    const { state } = this;
    if (state.instance !== undefined) {
      if (!this.#replaceable) throw new Error(`You should override service ${FinalClass.name} before its instantiate`);
      state.unsubscriber.unsubscribeAll();
      state.clear();
    }
    state.FinalClass = FinalClass;
  }

  mock(instance: object): void {
    this.#register(this.state, instance);
  }

  /**
   * Ends the instance, but keeps it readable. Returns the signal for its readers, or `undefined` if there was no
   * instance.
   */
  runDestroyCallbacks(): LazyAtom | undefined {
    const { state } = this;
    if (state.instance === undefined) return;
    state.unsubscriber.unsubscribeAll();
    return state.instanceAtom;
  }

  /** Removes the instance. The next read creates a new one. */
  clearAfterDestroy(): void {
    const zone = zoneScope.get();
    zone.states.get(this)?.clear();
    zone.states.delete(this);
    zone.services.delete(this);
  }

  get(_target: object, key: PropertyKey): unknown {
    if (key === handlerKey) return this;
    if (key === "as") return this.#view;
    const { state } = this;
    if (typeof key !== "symbol") state.instanceAtom.reportObserved();
    if (state.instance === undefined) this.ensureInstantiate();
    return state.read(key);
  }

  set(_target: object, key: PropertyKey, value: unknown): boolean {
    this.ensureInstantiate().instance[key] = value;
    return true;
  }

  has(_target: object, key: PropertyKey): boolean {
    return key in this.ensureInstantiate().instance;
  }

  ownKeys(): string[] {
    return Object.keys(this.ensureInstantiate().instance);
  }

  getOwnPropertyDescriptor(_target: object, key: PropertyKey): PropertyDescriptor | undefined {
    const descriptor = Object.getOwnPropertyDescriptor(this.ensureInstantiate().instance, key);
    return descriptor && { ...descriptor, configurable: true };
  }

  defineProperty(_target: object, key: PropertyKey, descriptor: PropertyDescriptor): boolean {
    return Reflect.defineProperty(this.ensureInstantiate().instance, key, descriptor);
  }

  deleteProperty(_target: object, key: PropertyKey): boolean {
    return Reflect.deleteProperty(this.ensureInstantiate().instance, key);
  }
}
