import { observable, reaction, runInAction } from "@zorvy/signals";
import { readWithoutSideEffects, watchMembers } from "@zorvy/signals/inspecting";
import { startTimer } from "@zorvy/utils";
import { previewInline } from "../../values/preview.ts";
import { listStores } from "./listStores.ts";

/** The maximum number of events that are kept. */
const LIMIT = 2000;
/** The view updates with a delay, as hundreds of members may change at once. */
const SHOW_AFTER_MS = 100;

export interface StoreEvent {
  id: number;
  type: "create" | "update" | "end";
  /** The store or an object in one of its fields, such as "viewport.zoom". */
  name: string;
  key?: string;
  oldValue?: string;
  newValue?: string;
}

/** Records changes of stores, from `start` until the function that it returns is called. */
export class StoreChangeRecorder {
  /** The newest comes last. */
  @observable.ref accessor events: readonly StoreEvent[] = [];
  @observable.ref accessor recording = true;
  /** The number of changes by store, including those while recording was paused. */
  readonly #changes = observable.map<string, number>([], { deep: false });
  /** The names of stores and of the objects in their fields. `undefined` when they must be read again. */
  #names: ReadonlyMap<object, string> | undefined;
  #fresh: StoreEvent[] = [];
  #changed = new Set<string>();
  #cancelShowing: (() => void) | undefined;
  #nextId = 0;

  start(): () => void {
    const endStores = reaction(
      listStores,
      (stores, former = stores) => {
        this.#names = undefined;
        const missingIn = (others: typeof stores) => (store: (typeof stores)[number]) =>
          !others.some(({ instance }) => instance === store.instance);
        for (const { name } of former.filter(missingIn(stores))) this.#add({ type: "end", name });
        for (const { name } of stores.filter(missingIn(former))) this.#add({ type: "create", name });
      },
      { fireImmediately: true },
    );
    const endMembers = watchMembers((owner, member, value, previous) =>
      readWithoutSideEffects(() => {
        this.#names ??= nameObjects();
        const name = this.#names.get(owner);
        if (!name) return;
        this.#add({ type: "update", name, key: String(member), oldValue: show(previous), newValue: show(value) });
      }),
    );
    return () => {
      endStores();
      endMembers();
      this.#names = undefined;
      this.#cancelShowing?.();
      this.#cancelShowing = undefined;
    };
  }

  clear(): void {
    this.#fresh = [];
    this.events = [];
  }

  /** Observed by the component that shows the store. */
  changesOf(store: string): number {
    return this.#changes.get(store) ?? 0;
  }

  #add(event: Omit<StoreEvent, "id">): void {
    this.#changed.add(event.name.replace(/\..*/, ""));
    if (this.recording) this.#fresh.push({ ...event, id: this.#nextId++ });
    if (this.#fresh.length > 2 * LIMIT) this.#fresh = this.#fresh.slice(-LIMIT);
    this.#cancelShowing ??= startTimer(() => this.#show(), SHOW_AFTER_MS);
  }

  #show(): void {
    this.#cancelShowing = undefined;
    runInAction(() => {
      for (const name of this.#changed) this.#changes.set(name, this.changesOf(name) + 1);
      if (this.#fresh.length) this.events = [...this.events, ...this.#fresh].slice(-LIMIT);
    });
    this.#changed.clear();
    this.#fresh = [];
    this.#names = undefined;
  }
}

/** Getters aren't called. */
function nameObjects(): ReadonlyMap<object, string> {
  const stores = listStores();
  const fields = stores.flatMap(({ name, instance }) =>
    Object.entries(Object.getOwnPropertyDescriptors(instance)).map(
      ([key, { value }]) => [value, `${name}.${key}`] as const,
    ),
  );
  return new Map([...fields, ...stores.map(({ name, instance }) => [instance, name] as const)]);
}

/** Getters of a value can throw. */
function show(value: unknown): string {
  try {
    return previewInline(value);
  } catch (error) {
    return `<error: ${error}>`;
  }
}
