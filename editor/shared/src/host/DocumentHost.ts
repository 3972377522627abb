import type { DocumentKind } from "@zorvy/constants";
import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";

/** Whether all changes are stored. "failed" lasts until a save succeeds. */
export type SaveState = "saved" | "changed" | "saving" | "failed";

/**
 * The connection between an editor and the place where its document is stored: the desktop application, or the server
 * of a session. Loads the document when it is created.
 */
export abstract class DocumentHost extends Initable {
  /** The name of the document, with its extension. */
  @observable.ref accessor resourceName = "";
  @observable.ref accessor hasWriteAccess = true;
  /** Whether the user may copy, print and export the document. */
  @observable.ref accessor isCopyAllowed = true;

  constructor(readonly kind: DocumentKind) {
    super();
  }

  get isSaving(): boolean {
    return false;
  }

  /** `undefined` for a new, unchanged document, and for one that is saved automatically. */
  get saveState(): SaveState | undefined {
    return undefined;
  }

  // The settings of the user and of this document. All four methods reject if the request is refused.

  abstract getUserSettings(): Promise<UserSettings>;
  abstract setUserSettings(changes: Record<string, unknown>): Promise<unknown>;
  abstract getResourceSettings(): Promise<ClientSettings>;
  abstract setResourceSettings(changes: Record<string, unknown>): Promise<unknown>;

  /** Exports the document as a PDF file. Returns whether that succeeded. */
  abstract exportPDF(): Promise<boolean>;

  /** Prints the current document, unless it is already being printed. Resolves when the job has finished. */
  abstract print(): Promise<void>;
}

/** Must be overridden with a concrete class before the service is used. */
export const documentHost = service(DocumentHost as unknown as new () => DocumentHost);
