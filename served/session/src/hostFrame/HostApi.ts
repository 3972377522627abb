import type { EditorSettings } from "@zorvy/editor-shared";

/** A document's copy in the user's cloud drive. */
export interface SavedCopy {
  readonly name: string;
  /** Where the user opens it. */
  readonly url: string;
  /** The folder, as the user knows it. */
  readonly path: string;
}

export type HostMode = "EDIT" | "VIEW";

/**
 * What a page can ask of the page that frames it. Each host has its own share of this, and none of it is to be trusted
 * to come, or to have this shape: give every request a limit and check its answer.
 */
export interface HostApi {
  /** The user sees the document. */
  notifyReady(): void;
  /** Whether closing would lose something. */
  preventWindowClose(isPrevented: boolean): void;
  /** Lets the user choose who may see the document. */
  handleShare(): void;
  /** The user knows about the other editor. */
  handleOnboardingClose(): void;
  /** The user is to be told of it once more. Developers ask for this. */
  handleOnboardingReset(): void;
  /** The document is called this. */
  handleRename(title: string): void;
  /** Loads the page anew. */
  handlePageRefresh(): void;
  /**
   * The user is about to go on editing or viewing. In the way to another editor the host decides about that, and opens
   * it; otherwise the page changes its mode by itself, whatever the answer is.
   */
  requestChangeMode(mode: HostMode, isOtherEditor: boolean): { accepted: boolean; mode?: string } | undefined;
  /** The user's change to this mode has failed, on the host's side or on the page's. */
  postChangeMode(mode: HostMode, isHostError: boolean): void;
  /** Leaves the page for the viewer, as the user wants to. */
  handleRedirectToPagora(): void;
  /** Shows a document in the viewer that this page can't open. */
  requestPagoraRedirect(reason: string, details?: Readonly<Record<string, unknown>>): void;

  /**
   * Stores what is found at an address of the session's server as a copy. Fails with an error that may have a `type`.
   */
  saveToStowly(fileName: string, address: string): SavedCopy | undefined;
  /** Does the same and opens the copy, in a new tab if it is to. */
  saveToStowlyAndRedirect(fileName: string, address: string, isNewTab: boolean): SavedCopy | undefined;
  /** Opens a session of a document in the cloud drive by that address of the server, and gives what this answers. */
  switch(url: string, document: string): unknown;

  // Only the viewer's host has these.

  getPgrToken(): { token: string; expiresAt?: string };
  getUserInfo(): { name: string; isAuthenticated: boolean };
}

/** What the host may send into the page. */
export interface FrameApi {
  postSettings(settings: EditorSettings): void;
  postIsShareDialogOpen(isOpen: boolean): void;
  postIsAdmin(isAdmin: boolean): void;
  postDiscoveryServices(services: unknown): void;
  /** Asks the page to load itself again. It does so when nothing can be lost. */
  postRestart(): void;
}
