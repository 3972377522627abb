/** A bundle with the number that the server has given it within a session. */
export interface IncomingEdit {
  readonly sessionId: string;
  readonly bundleId: number;
  readonly bundle: readonly unknown[];
  readonly userId: number;
  readonly timeline: number;
  readonly transmissionId?: string;
}

/** A bundle that is being sent. */
export interface Transmission {
  /** Identifies the bundle in all attempts to send it, even after the web page was closed. */
  readonly transmissionId: string;
  readonly bundle: readonly unknown[];
  /** The changes in ranges that other workbooks import from this one, by name. */
  readonly rangeBundles?: Readonly<Record<string, readonly unknown[]>> | undefined;
}

/** A document that several users can edit. */
export interface SharedDocument {
  /**
   * Whether bundles are numbered consecutively, so that the server refuses one that is sent too late. The document then
   * adjusts it to the earlier bundles and sends it again. If `false`, bundles can be merged in any order, and the
   * server numbers them.
   */
  readonly isNumbered: boolean;
  /** The number of unconfirmed edits, including the latest one. Observable. */
  readonly unconfirmedSize: number;
  /**
   * Returns the oldest unconfirmed edits. No further edits are added to them; later ones form the next transmission.
   */
  takeTransmission(): Transmission | undefined;
  /**
   * Returns all unconfirmed edits in a single transmission, for a web page that may be closed before it can send the
   * edits that follow the current transmission. Returns `undefined` if there are none. Not implemented by documents in
   * which an edit must not be received twice.
   */
  takeEverything?(): Transmission | undefined;
  /** Whether an unconfirmed transmission is from this web page, or from a closed one whose edits were restored. */
  isUnconfirmed(transmissionId: string): boolean;
  /**
   * Called when the server has stored a transmission of this web page. `bundle` follows all bundles that were received
   * before.
   */
  confirm(transmissionId: string, bundle: readonly unknown[]): void;
  /** Whether some received bundles can't be applied, because they depend on edits that were never sent. */
  readonly isIncomplete?: boolean;
  /** Whether the document supports the edits of a bundle. */
  isValidBundle(edit: IncomingEdit): boolean;
  /**
   * Applies bundles of other users in order. May wait for the user to finish an action, and may work in slices. If it
   * fails, none of the bundles are applied, and they are passed again. Calls `onApplied` synchronously when the
   * unconfirmed edits are based on the received ones, because they may be stored right after that.
   */
  receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): void | Promise<void>;
}
