import type { QueryValues } from "../routes/Route.ts";
import type { StoredDocument } from "./StoredDocument.ts";

/** A user who has a document open. */
export interface TestUser {
  readonly id: number;
  readonly name: string;
  canEdit: boolean;
  /** The default is `true`. */
  canDownload?: boolean;
  isGuest?: boolean;
}

/** A request that was matched to a route. */
export interface TestRequest {
  readonly document: StoredDocument;
  readonly user: TestUser;
  /** The placeholders in the path, except for the request path. */
  readonly values: Readonly<Record<string, string>>;
  readonly query: QueryValues;
  /** The JSON value, or the form data. */
  readonly body: any;
}
