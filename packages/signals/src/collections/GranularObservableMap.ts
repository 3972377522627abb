/*
 * Splits the signals of a map by what is read: the value of a key, its presence, or the list of
 * keys. Iterating observes the list and then, through get, each value it reaches. Changes to one
 * key go through reportChanged, while clear has a signal of its own.
 */
import { createAtom, type IAtom, transaction } from "mobx";
import { LazyAtom } from "../state/LazyAtom.ts";
import { isTracking } from "../state/tracking.ts";

/** An observable map with a signal for each key: a change only notifies the readers of that key. */
export class GranularObservableMap<Key, Value> extends Map<Key, Value> {
  private readonly valueAtoms = new KeyAtoms<Key>("GranularObservableMap.value");
  /**
   * Kept apart from the values, so that replacing a value doesn't run the readers of has.
   */
  private readonly presenceAtoms = new KeyAtoms<Key>("GranularObservableMap.presence");
  private readonly keysAtom = new LazyAtom("GranularObservableMap.keys");
  /** Notifies the readers of all keys when the map is cleared. */
  private readonly clearAtom = new LazyAtom("GranularObservableMap.clear");

  constructor(entries: Iterable<readonly [Key, Value]> = []) {
    super();
    for (const [key, value] of entries) super.set(key, value);
  }

  override set(key: Key, value: Value): this {
    // Has to be asked before the value is stored, as the key is present afterwards.
    const isNew = !super.has(key);
    // Object.is treats NaN as equal to NaN, so storing it again notifies nobody.
    if (!isNew && Object.is(super.get(key), value)) return this;
    super.set(key, value);
    this.reportChanged(key, isNew);
    return this;
  }

  override delete(key: Key): boolean {
    const deleted = super.delete(key);
    if (deleted) this.reportChanged(key, true);
    return deleted;
  }

  override clear(): void {
    if (!super.size) return;
    super.clear();
    // A reaction that observes both atoms runs once, after both reports.
    transaction(() => {
      this.clearAtom.reportChanged();
      this.keysAtom.reportChanged();
    });
  }

  override get(key: Key): Value | undefined {
    this.valueAtoms.reportObserved(key);
    // Lets clear reach this reader without a report for each key.
    this.clearAtom.reportObserved();
    return super.get(key);
  }

  override has(key: Key): boolean {
    this.presenceAtoms.reportObserved(key);
    this.clearAtom.reportObserved();
    return super.has(key);
  }

  override get size(): number {
    this.keysAtom.reportObserved();
    return super.size;
  }

  override keys(): MapIterator<Key> {
    this.keysAtom.reportObserved();
    return super.keys();
  }

  /**
   * As a generator, it observes nothing until it is advanced. A loop that stops early depends on
   * the list of keys but only on the values it got to.
   */
  override *values(): MapIterator<Value> {
    for (const key of this.keys()) yield this.get(key)!;
  }

  override *entries(): MapIterator<[Key, Value]> {
    for (const key of this.keys()) yield [key, this.get(key)!];
  }

  override [Symbol.iterator](): MapIterator<[Key, Value]> {
    return this.entries();
  }

  override forEach(callback: (value: Value, key: Key, map: Map<Key, Value>) => void, thisArg?: unknown): void {
    for (const [key, value] of this) callback.call(thisArg, value, key, this);
  }

  private reportChanged(key: Key, presenceToo: boolean): void {
    transaction(() => {
      // Also reported for a new key, because get may have returned undefined to a reader before.
      this.valueAtoms.reportChanged(key);
      if (!presenceToo) return;
      this.presenceAtoms.reportChanged(key);
      this.keysAtom.reportChanged();
    });
  }
}

/** The signals of the observed keys. */
class KeyAtoms<Key> {
  private readonly atoms = new Map<Key, IAtom>();

  constructor(private readonly name: string) {}

  reportObserved(key: Key): void {
    // Outside of tracking nothing would observe the atom, so it would stay in the map without ever
    // being removed.
    if (!isTracking()) return;
    let atom = this.atoms.get(key);
    // MobX calls the last function when the atom loses its last observer, so the map only holds
    // keys in use.
    if (!atom) this.atoms.set(key, (atom = createAtom(this.name, undefined, () => this.atoms.delete(key))));
    atom.reportObserved();
  }

  reportChanged(key: Key): void {
    // A key without an atom has no observers to notify.
    this.atoms.get(key)?.reportChanged();
  }
}
