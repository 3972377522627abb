import { Destroyable, observable } from "@zorvy/signals";
import type { OfflineQueue } from "../offline/OfflineRecord.ts";
import type { OfflineDocument } from "./OfflineDocument.ts";
import type { IncomingEdit, Transmission } from "./SharedDocument.ts";

/** A bundle of unconfirmed edits. Editors store additional data in it, for example to revert the edits. */
export interface OwnBundle {
  readonly edits: readonly unknown[];
}

type Bundles = readonly (readonly unknown[])[];

interface Pending<Own> {
  /** `null` until the edits have been taken for a transmission. After that, no further edits are added. */
  transmissionId: string | null;
  own: Own;
}

/**
 * Exchanges the edits of a document whose bundles are numbered consecutively. Other users' bundles don't include this
 * web page's unconfirmed edits. Therefore the unconfirmed edits are reverted, and applied again after the received
 * bundles.
 */
export abstract class NumberedExchange<Own extends OwnBundle> extends Destroyable implements OfflineDocument {
  readonly isNumbered = true;
  @observable.ref accessor unconfirmedSize = 0;
  /** Oldest first. */
  #pending: Pending<Own>[] = [];

  abstract textOf(queue: OfflineQueue): string;

  abstract isValidBundle(edit: IncomingEdit): boolean;

  /**
   * Applies other users' bundles before the unconfirmed edits, and returns the adjusted unconfirmed edits. If it
   * throws, nothing has changed.
   */
  protected abstract rebase(foreign: Bundles, own: readonly Own[]): readonly Own[];

  /** Applies bundles of a closed web page before the unconfirmed edits. Returns both, the restored ones first. */
  protected abstract restoreBelow(restored: Bundles, own: readonly Own[]): readonly Own[];

  /** Combines two consecutive bundles. May modify and return the first one. */
  protected abstract join(first: Own, second: Own): Own;

  /** Must be called after each edit in this web page. */
  protected add(own: Own): void {
    const last = this.#pending.at(-1);
    if (last && !last.transmissionId) last.own = this.join(last.own, own);
    else this.#pending.push({ transmissionId: null, own });
    this.#count();
  }

  /** Whether the oldest edits have been taken for a transmission, so that no further edits are added to them. */
  protected get isTaken(): boolean {
    return Boolean(this.#pending[0]?.transmissionId);
  }

  /** Returns the unsent edits to be stored. They are based on the last received bundle. */
  captureQueue(): OfflineQueue {
    return this.#pending.map(({ transmissionId, own }) => [transmissionId, own.edits]);
  }

  /** Restores the unsent edits of a closed web page, in a document that has received the same bundles as that one. */
  restore(queue: OfflineQueue): void {
    const ids = [...queue.map(([transmissionId]) => transmissionId), ...this.#ids];
    const edits = queue.map(([, edits]) => edits);
    this.#pending = this.restoreBelow(edits, this.own).map((own, index) => ({ transmissionId: ids[index]!, own }));
    this.#count();
  }

  takeTransmission(): Transmission | undefined {
    const [next] = this.#pending;
    if (!next) return undefined;
    next.transmissionId ??= crypto.randomUUID();
    return { transmissionId: next.transmissionId, ...this.payloadOf(next.own, next.transmissionId) };
  }

  /** Returns the content of a transmission for a bundle. */
  protected payloadOf(own: Own, _transmissionId: string): Omit<Transmission, "transmissionId"> {
    return { bundle: own.edits };
  }

  /** Returns the number of edits in a bundle. */
  protected sizeOf(own: Own): number {
    return own.edits.length;
  }

  isUnconfirmed(transmissionId: string): boolean {
    return this.#ids.includes(transmissionId);
  }

  confirm(transmissionId: string, bundle: readonly unknown[]): void {
    const index = this.#ids.indexOf(transmissionId);
    if (index === 0) this.settle(this.#pending[0]!.own);
    if (index > 0) {
      // A closed web page had sent it before the edits that are older in this queue. Treat it like a bundle of another
      // user.
      this.#pending[index]!.own = { ...this.#pending[index]!.own, edits: [] };
      this.#rebase([bundle]);
    }
    this.#pending = this.#pending.filter((pending) => pending.transmissionId !== transmissionId);
    this.#count();
  }

  /** Called when the server has confirmed these edits. */
  protected settle(_own: Own): void {}

  receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): void | Promise<void> {
    this.#rebase(edits.map(({ bundle }) => bundle));
    onApplied();
  }

  #rebase(foreign: Bundles): void {
    for (const [index, own] of this.rebase(foreign, this.own).entries()) this.#pending[index]!.own = own;
    // Other users may have made the same edits, so that nothing remains to be sent.
    this.dropEmpty();
  }

  /** Removes bundles without edits. Call this when some may have become empty. */
  protected dropEmpty(): void {
    for (const { own } of this.#pending) if (!this.sizeOf(own)) this.settle(own);
    this.#pending = this.#pending.filter(({ own }) => this.sizeOf(own) > 0);
    this.#count();
  }

  #count(): void {
    this.unconfirmedSize = this.own.reduce((sum, own) => sum + this.sizeOf(own), 0);
  }

  /** The unconfirmed bundles, oldest first. */
  protected get own(): readonly Own[] {
    return this.#pending.map(({ own }) => own);
  }

  get #ids(): readonly (string | null)[] {
    return this.#pending.map(({ transmissionId }) => transmissionId);
  }
}
