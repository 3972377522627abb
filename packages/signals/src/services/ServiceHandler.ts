import { Destroyable } from "../lifetimes/Destroyable.ts";
import { Initable } from "../lifetimes/Initable.ts";
import { currentReactivity, runInReactivity } from "../scopes/reactivity.ts";
import type { LazyAtom } from "../state/LazyAtom.ts";
import { untracked } from "../state/tracking.ts";
import { type ServiceClass, ServiceState } from "./ServiceState.ts";
import { rootZone, zoneScope } from "./Zone.ts";

/** The key under which a service's proxy returns its handler. */
export const handlerKey: unique symbol = Symbol("service");

/** One declared service: the instances it has in the zones, and the traps of the proxy that stands for them. */
export class ServiceHandler implements ProxyHandler<object> {
  /** Set while no service may be created by being read: says when that is, and what to do instead. */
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

  /** The service in the current zone. A zone starts with the class and the configuration of the root zone. */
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
    // Whoever reads a service first must not leave a mark on it: not as its owner, not as an observer, and in the root
    // zone, where everybody shares the instance, not by being plain.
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

  /** Ends the instance's work, but keeps it readable. Returns the signal of its readers, if there is an instance. */
  runDestroyCallbacks(): LazyAtom | undefined {
    const { state } = this;
    if (state.instance === undefined) return;
    state.unsubscriber.unsubscribeAll();
    return state.instanceAtom;
  }

  /** Forgets the instance; the next read makes a new one. */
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
