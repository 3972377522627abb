/*
 * Puts `checkOutgoingBundle` in front of the inherited `send`, using the session store for the
 * document's type and session id.
 */
import { type SendReceipt, SessionRequester, type SessionStore, type UpdatePayload } from "@zorvy/session-client";
import { checkOutgoingBundle } from "./checkOutgoingBundle.ts";

/** Checks each outgoing bundle for characters that can't be saved. */
export class ValidatingRequester extends SessionRequester {
  readonly #session: SessionStore;

  constructor(session: SessionStore, ...options: ConstructorParameters<typeof SessionRequester>) {
    super(...options);
    this.#session = session;
  }

  override send(payload: UpdatePayload, message?: object): Promise<SendReceipt> {
    // Runs synchronously, so an invalid character is logged before the base class gets the
    // payload.
    checkOutgoingBundle(payload, this.#session);
    return super.send(payload, message);
  }
}
