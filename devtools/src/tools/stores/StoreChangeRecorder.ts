import { observable, reaction, runInAction } from "@zorvy/signals";
import { readQuietly, watchMembers } from "@zorvy/signals/inspecting";
import { startTimer } from "@zorvy/utils";
import { previewInline } from "../../values/preview.ts";
import { listStores } from "./listStores.ts";

/** How many events are kept. */
const LIMIT = 2000;
/** The page may change hundreds of members at once, and goes first. */
const SHOW_AFTER_MS = 100;

export interface StoreEvent {
  id: number;
  type: "create" | "update" | "end";
  /** The store, or something that it holds: "viewport.zoom". */
  name: string;
  key?: string;
  oldValue?: string;
  newValue?: string;
}

/** Notes down what happens to the page's stores, from `start` until the function that it returns is called. */
export class StoreChangeRecorder {
  /** The newest comes last. */
  @observable.ref accessor events: readonly StoreEvent[] = [];
  @observable.ref accessor recording = true;
  /** How often each store has changed, whether that was recorded or not. */
  readonly #changes = observable.map<string, number>([], { deep: false });
  /** What stores and the objects in their fields are called. Nothing before they are looked at again. */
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
      readQuietly(() => {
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

  /** Observed by whoever shows the store's state. */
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

/** Getters aren't asked. */
function nameObjects(): ReadonlyMap<object, string> {
  const stores = listStores();
  const fields = stores.flatMap(({ name, instance }) =>
    Object.entries(Object.getOwnPropertyDescriptors(instance)).map(
      ([key, { value }]) => [value, `${name}.${key}`] as const,
    ),
  );
  return new Map([...fields, ...stores.map(({ name, instance }) => [instance, name] as const)]);
}

/** A value that can't be read is no reason for the page to fail. */
function show(value: unknown): string {
  try {
    return previewInline(value);
  } catch (error) {
    return `<error: ${error}>`;
  }
}
