import { compareShallow, type IObservableValue, isBoxedObservable } from "mobx";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import type { Initable } from "../lifetimes/Initable.ts";
import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { containerEpoch } from "../services/service.ts";
import { observable } from "../state/observable.ts";
import { reaction } from "../state/reactions.ts";
import { untracked } from "../state/tracking.ts";

/** The argument that a component passes to its store, such as its props. `get` returns the current value. */
export type ArgumentCell<Argument> = IObservableValue<Argument>;

const subscribeToRebuilds = (onRebuild: () => void) => reaction(() => containerEpoch.get(), onRebuild);
const readEpoch = () => containerEpoch.get();

/**
 * Creates a hook that gives each component a separate instance, which is initialised when the component is mounted and
 * destroyed with it: `const useMenuStore = createInstanceHook(MenuStore)`.
 *
 * The constructor receives the argument of the hook as a cell that always contains the latest value.
 */
export function createInstanceHook<Instance extends Initable>(InstanceClass: new () => Instance): () => Instance;
export function createInstanceHook<Instance extends Initable, Argument extends object>(
  InstanceClass: new (cell: ArgumentCell<Argument>) => Instance,
): (argument: Argument | ArgumentCell<Argument>) => Instance;
export function createInstanceHook<Instance extends Initable>(
  InstanceClass: new (cell: any) => Instance,
): (argument?: any) => Instance {
  return (argument) => {
    const epoch = useSyncExternalStore(subscribeToRebuilds, readEpoch);
    // biome-ignore lint/correctness/useExhaustiveDependencies: the instance must only be replaced after the services were rebuilt.
    const mounted = useMemo(() => new MountedInstance(InstanceClass, argument), [epoch]);
    useEffect(() => mounted.mount(), [mounted]);
    useEffect(() => mounted.update(argument), [mounted, argument]);
    return mounted.instance;
  };
}

class MountedInstance<Instance extends Initable> {
  readonly instance: Instance;
  private readonly scope = new UnsubscriberScope();
  private readonly cell: ArgumentCell<any> | undefined;
  private isMounted = false;

  constructor(InstanceClass: new (cell: any) => Instance, argument: object | undefined) {
    this.cell = !argument || isBoxedObservable(argument) ? argument : observable.box(argument, { deep: false });
    this.instance = untracked(() => this.scope.run(() => new InstanceClass(this.cell)));
    this.scope.add(this.instance);
  }

  mount(): () => void {
    this.isMounted = true;
    this.instance.ensureInit();
    return () => {
      this.isMounted = false;
      // In strict mode, React unmounts a new component and mounts it again at once, which must not destroy the
      // instance.
      queueMicrotask(() => {
        if (!this.isMounted) this.scope.unsubscribeAll();
      });
    };
  }

  update(argument: object | undefined): void {
    if (!this.cell || !argument || isBoxedObservable(argument)) return;
    if (!compareShallow(this.cell.get(), argument)) this.cell.set(argument);
  }
}
