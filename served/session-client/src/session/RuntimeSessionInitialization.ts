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
 * Passes a new session to the services that are recreated for it, when a web page switches to another document without
 * reloading. Only one switch can be active at a time.
 */
export class RuntimeSessionInitialization {
  #transaction: Transaction | undefined;

  /** Stores the parameters for the new services. Returns the id of the switch. */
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

  /** Returns the parameters for the new services, or `undefined` if the web page was opened normally. */
  consume(): { transactionId: string; params: SessionStartParameters } | undefined {
    const transaction = this.#transaction;
    if (!transaction) return undefined;
    if (transaction.isConsumed) {
      throw new RuntimeSessionInitializationError("Runtime session initialization was already consumed");
    }
    transaction.isConsumed = true;
    return { transactionId: transaction.transactionId, params: transaction.params };
  }

  /** Call this when the new document has loaded. */
  markReady(transactionId: string | undefined): void {
    if (this.#transaction?.isConsumed && this.#transaction.transactionId === transactionId) {
      this.#transaction.isReady = true;
    }
  }

  isReady(transactionId: string): boolean {
    return this.#transaction?.transactionId === transactionId && this.#transaction.isReady;
  }

  /** Ends a switch, whether it succeeded or not. */
  clear(transactionId: string): void {
    if (this.#transaction?.transactionId === transactionId) this.#transaction = undefined;
  }
}

function frozenCopy({ session, ...params }: SessionStartParameters): SessionStartParameters {
  const pellix = session?.pellix && Object.freeze({ ...session.pellix });
  return Object.freeze({ ...params, session: session && Object.freeze({ ...session, pellix }) });
}

/** Shared by the old and the new services. */
export const runtimeSessionInitialization = new RuntimeSessionInitialization();
