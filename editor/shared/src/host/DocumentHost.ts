import type { DocumentKind } from "@zorvy/constants";
import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";

/** Whether everything that the user sees is stored. "failed" lasts until it is. */
export type SaveState = "saved" | "changed" | "saving" | "failed";

/**
 * What stands between an editor and the place where its document is kept: the desktop application, or the server of a
 * session. It loads the document when it is created.
 */
export abstract class DocumentHost extends Initable {
  /** The document's name, with its extension. */
  @observable.ref accessor resourceName = "";
  @observable.ref accessor hasWriteAccess = true;
  /** Whether the user may have the document, or parts of it, for themselves. */
  @observable.ref accessor isCopyAllowed = true;

  constructor(readonly kind: DocumentKind) {
    super();
  }

  get isSaving(): boolean {
    return false;
  }

  /** Nothing for a new document that nobody has touched, and for one that saves itself. */
  get saveState(): SaveState | undefined {
    return undefined;
  }

  // The settings of the user, and those of this document. All four reject with the reason when they are refused.

  abstract getUserSettings(): Promise<UserSettings>;
  abstract setUserSettings(changes: Record<string, unknown>): Promise<unknown>;
  abstract getResourceSettings(): Promise<ClientSettings>;
  abstract setResourceSettings(changes: Record<string, unknown>): Promise<unknown>;

  /** Offers the user a PDF file with the document's name. Returns whether it came to that. */
  abstract exportPDF(): Promise<boolean>;

  /** Prints the document as it is now, unless it is being printed. Settles when the job is over. */
  abstract print(): Promise<void>;
}

/** Every page puts its own class in this place before anybody uses the service. */
export const documentHost = service(DocumentHost as unknown as new () => DocumentHost);
