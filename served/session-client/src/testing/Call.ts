import type { QueryValues } from "../routes/Route.ts";
import type { StoredDocument } from "./StoredDocument.ts";

/** Somebody who has a document open. */
export interface TestUser {
  readonly id: number;
  readonly name: string;
  /** The user may change the document. */
  canEdit: boolean;
  /** They may unless this says otherwise. */
  canDownload?: boolean;
  /** Nobody knows who it is. */
  isGuest?: boolean;
}

/** A request that the stand-in has understood. */
export interface Call {
  readonly document: StoredDocument;
  readonly user: TestUser;
  /** The values in its path besides the document's own. */
  readonly values: Readonly<Record<string, string>>;
  readonly query: QueryValues;
  /** The body of JSON, or of a form. */
  readonly body: any;
}
