import { DocumentHost, documentHost } from "@zorvy/editor-shared";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";

/** What stands around a document that came from a server, whether it is edited there or only viewed. */
export abstract class ServedHost extends DocumentHost {
  /** The document as it is in this page. */
  protected abstract copy(): Promise<DocumentCopy>;

  /** Leaves that with the server, and returns the address where others can fetch it. */
  abstract uploadCopy(): Promise<string>;
}

/** The service `documentHost`, as it is in a page that a server serves. */
export const servedHost = documentHost.as(ServedHost);
