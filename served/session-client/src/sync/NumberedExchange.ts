import { Destroyable, observable } from "@zorvy/signals";
import type { OfflineQueue } from "../offline/OfflineRecord.ts";
import type { OfflineDocument } from "./OfflineDocument.ts";
import type { IncomingEdit, Transmission } from "./SharedDocument.ts";

/** Edits of this page that the server hasn't confirmed. Editors keep more beside them, to take them back. */
export interface OwnBundle {
  readonly edits: readonly unknown[];
}

type Bundles = readonly (readonly unknown[])[];

interface Pending<Own> {
  /** Once it has one, no more edits join. */
  transmissionId: string | null;
  own: Own;
}

/**
 * Exchanges the edits of a document whose bundles follow each other by number. Others' bundles are made for a document
 * without this page's unconfirmed edits, so these are taken back for them, and made again as they fit then.
 */
export abstract class NumberedExchange<Own extends OwnBundle> extends Destroyable implements OfflineDocument {
  readonly isNumbered = true;
  @observable.ref accessor unconfirmedSize = 0;
  /** Oldest first. */
  #pending: Pending<Own>[] = [];

  abstract textOf(queue: OfflineQueue): string;

  /** Whether the document can apply an edit at all. */
  abstract isValidBundle(edit: IncomingEdit): boolean;

  /**
   * Applies bundles of others below one's own, and returns these as they have become. When it throws, nothing has
   * changed.
   */
  protected abstract rebase(foreign: Bundles, own: readonly Own[]): readonly Own[];

  /** Applies bundles that an earlier page has left below one's own. Returns both, the restored ones first. */
  protected abstract restoreBelow(restored: Bundles, own: readonly Own[]): readonly Own[];

  /** One bundle that does what two do in a row. It may be the first one, grown. */
  protected abstract join(first: Own, second: Own): Own;

  /** Has to be told of each change of this page, after it was made. */
  protected add(own: Own): void {
    const last = this.#pending.at(-1);
    if (last && !last.transmissionId) last.own = this.join(last.own, own);
    else this.#pending.push({ transmissionId: null, own });
    this.#count();
  }

  /** Whether the oldest edits were taken, so that no others join them. */
  protected get isTaken(): boolean {
    return Boolean(this.#pending[0]?.transmissionId);
  }

  /** What has to outlive the page. It fits the document up to the last bundle that was received. */
  captureQueue(): OfflineQueue {
    return this.#pending.map(({ transmissionId, own }) => [transmissionId, own.edits]);
  }

  /**
   * Takes up what was left by a page that was closed too early, in a document with the same bundles of others as that
   * one had.
   */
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

  /** What is sent of an own bundle. */
  protected payloadOf(own: Own, _transmissionId: string): Omit<Transmission, "transmissionId"> {
    return { bundle: own.edits };
  }

  /** How many edits that are. */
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
      // A page that was closed has sent it before what is pending here. In that place it is like one of others.
      this.#pending[index]!.own = { ...this.#pending[index]!.own, edits: [] };
      this.#rebase([bundle]);
    }
    this.#pending = this.#pending.filter((pending) => pending.transmissionId !== transmissionId);
    this.#count();
  }

  /** The document at the server has these edits now. */
  protected settle(_own: Own): void {}

  receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): void | Promise<void> {
    this.#rebase(edits.map(({ bundle }) => bundle));
    onApplied();
  }

  #rebase(foreign: Bundles): void {
    for (const [index, own] of this.rebase(foreign, this.own).entries()) this.#pending[index]!.own = own;
    // Others may have done the same as this page.
    this.dropEmpty();
  }

  /** To be called when there may be nothing left to send of some edits. */
  protected dropEmpty(): void {
    for (const { own } of this.#pending) if (!this.sizeOf(own)) this.settle(own);
    this.#pending = this.#pending.filter(({ own }) => this.sizeOf(own) > 0);
    this.#count();
  }

  #count(): void {
    this.unconfirmedSize = this.own.reduce((sum, own) => sum + this.sizeOf(own), 0);
  }

  /** What the server hasn't confirmed, oldest first. */
  protected get own(): readonly Own[] {
    return this.#pending.map(({ own }) => own);
  }

  get #ids(): readonly (string | null)[] {
    return this.#pending.map(({ transmissionId }) => transmissionId);
  }
}
