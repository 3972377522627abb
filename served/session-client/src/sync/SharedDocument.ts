/** Edits that belong together, as the server has numbered them within a session. */
export interface IncomingEdit {
  readonly sessionId: string;
  readonly bundleId: number;
  readonly bundle: readonly unknown[];
  readonly userId: number;
  readonly timeline: number;
  readonly transmissionId?: string;
}

/** Edits of this page on their way. */
export interface Transmission {
  /** Stays as it is in every attempt, also after the page was closed in between. */
  readonly transmissionId: string;
  readonly bundle: readonly unknown[];
  /** What it changes in the ranges that other workbooks import from this one, by their names. */
  readonly rangeBundles?: Readonly<Record<string, readonly unknown[]>> | undefined;
}

/** What a document does to be edited by several users. */
export interface SharedDocument {
  /**
   * Bundles follow each other by number, and one that comes too late is refused. The document then sends it again as it
   * has become by what came before. Without this, bundles can be merged in any order, and the server numbers them.
   */
  readonly isNumbered: boolean;
  /**
   * How many edits the server hasn't confirmed, those of this moment included, as bundles list them. It is observed.
   */
  readonly unconfirmedSize: number;
  /**
   * The oldest edits that the server hasn't confirmed. Once they are taken, no further edits join them; those make the
   * next transmission.
   */
  takeTransmission(): Transmission | undefined;
  /**
   * All that the server hasn't confirmed, for a page that may be gone before it could send the rest behind what is on
   * its way. Nothing if there is no such rest. Where others must not get an edit twice, there is no such transmission.
   */
  takeEverything?(): Transmission | undefined;
  /**
   * Whether a transmission is of this page and hasn't been confirmed, also when it was sent before the page was closed.
   */
  isUnconfirmed(transmissionId: string): boolean;
  /** The server has stored a transmission of this page, with this bundle, after all that was received before. */
  confirm(transmissionId: string, bundle: readonly unknown[]): void;
  /** Some of what was received can't be applied, as it rests on edits that nobody has sent. */
  readonly isIncomplete?: boolean;
  /** Whether the document can apply an edit at all. */
  isValidBundle(edit: IncomingEdit): boolean;
  /**
   * Applies edits of others in their order. It may wait for the user to finish something, and work in slices. When it
   * fails, nothing of them is left, and it gets them again. `onApplied` is called in the same step in which the unsent
   * edits come to rest on them, as these may be stored right after it.
   */
  receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): void | Promise<void>;
}
