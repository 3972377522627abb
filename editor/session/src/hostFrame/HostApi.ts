import type { EditorSettings } from "@zorvy/editor-shared";

/** A document's copy in the user's cloud drive. */
export interface SavedCopy {
  readonly name: string;
  /** Where the user opens it. */
  readonly url: string;
  /** The folder, as the user knows it. */
  readonly path: string;
}

/**
 * What a page can ask of the page that frames it. Each host has its own share of this, and none of it is to be trusted to
 * come, or to have this shape: give every request a limit and check its answer.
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
  /** The user goes on editing or viewing. */
  postChangeMode(mode: "EDIT" | "VIEW"): void;

  /** Stores what is found at an address of the session's server as a copy. Fails with an error that may have a `type`. */
  saveToStowly(fileName: string, address: string): SavedCopy | undefined;
  /** Opens a session of a document in the cloud drive, and answers as the server does after a reconnect. */
  switch(url: string): unknown;

  // Only the viewer's host has these.

  getPgrToken(): { token: string; expiresAt?: string };
  getUserInfo(): { name: string; isAuthenticated: boolean };
  /** Shows the document in another way, as this page can't. */
  idoraRedirect(reason: string, details?: Readonly<Record<string, unknown>>): void;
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
