/*
 * Replaces comlink's handler for thrown values, so that a `BridgeError` is sent as a plain object
 * and thrown again as a `BridgeError` at the receiving end. Importing the module is enough to
 * install it, and both ends need it.
 */
import { transferHandlers } from "comlink";

interface SentError {
  readonly name: string;
  readonly type: string;
  readonly stack?: string;
  readonly details?: unknown;
}

/** An error that keeps its type and details when it is sent between the web page and its host. */
export class BridgeError extends Error {
  override name = "BridgeError";

  constructor(
    readonly type: string,
    readonly details?: unknown,
  ) {
    super(type);
  }
}

/**
 * Fetched before the replacement below, which hands it every other thrown value.
 */
const plain = transferHandlers.get("throw")!;

transferHandlers.set("throw", {
  ...plain,
  serialize(thrown: unknown) {
    const { value } = thrown as { value: unknown };
    if (!(value instanceof BridgeError)) return plain.serialize(thrown);
    const { name, type, stack, details } = value;
    return [{ bridgeError: { name, type, stack, details } satisfies SentError }, []];
  },
  deserialize(sent: { bridgeError?: SentError }) {
    if (!sent.bridgeError) return plain.deserialize(sent);
    const { type, details, stack } = sent.bridgeError;
    throw Object.assign(new BridgeError(type, details), { stack });
  },
});
