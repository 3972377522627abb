import { VError } from "@zorvy/utils";
import type { SessionStartParameters } from "./readSessionStartParameters.ts";

export class RuntimeSessionInitializationError extends VError {
  override name = "RuntimeSessionInitializationError";
}

interface Transaction {
  readonly transactionId: string;
  readonly params: SessionStartParameters;
  isConsumed: boolean;
  isReady: boolean;
}

/**
 * Hands a new session over to the services that are rebuilt for it, when a page goes on with another document without
 * being loaded again. There is one such change at a time.
 */
export class RuntimeSessionInitialization {
  #transaction: Transaction | undefined;

  /** Leaves the parameters for the new services. Returns the id of this change. */
  begin(params: SessionStartParameters): string {
    if (this.#transaction) {
      throw new RuntimeSessionInitializationError("Runtime session initialization is already active");
    }
    const transactionId = crypto.randomUUID();
    this.#transaction = { transactionId, params: frozenCopy(params), isConsumed: false, isReady: false };
    return transactionId;
  }

  get hasPending(): boolean {
    return this.#transaction?.isConsumed === false;
  }

  /** What the new services start with; nothing when the page was opened in the ordinary way. */
  consume(): { transactionId: string; params: SessionStartParameters } | undefined {
    const transaction = this.#transaction;
    if (!transaction) return undefined;
    if (transaction.isConsumed) {
      throw new RuntimeSessionInitializationError("Runtime session initialization was already consumed");
    }
    transaction.isConsumed = true;
    return { transactionId: transaction.transactionId, params: transaction.params };
  }

  /** The new document is there. */
  markReady(transactionId: string | undefined): void {
    if (this.#transaction?.isConsumed && this.#transaction.transactionId === transactionId) {
      this.#transaction.isReady = true;
    }
  }

  isReady(transactionId: string): boolean {
    return this.#transaction?.transactionId === transactionId && this.#transaction.isReady;
  }

  /** Ends a change, however it went. */
  clear(transactionId: string): void {
    if (this.#transaction?.transactionId === transactionId) this.#transaction = undefined;
  }
}

function frozenCopy({ session, ...params }: SessionStartParameters): SessionStartParameters {
  const pellix = session?.pellix && Object.freeze({ ...session.pellix });
  return Object.freeze({ ...params, session: session && Object.freeze({ ...session, pellix }) });
}

/** The `RuntimeSessionInitialization` of this page, which outlives the services. */
export const runtimeSessionInitialization = new RuntimeSessionInitialization();
