import type { EditorSettings } from "@zorvy/editor-shared";

export interface SavedCopy {
  readonly name: string;
  /** The address at which the user can open the copy. */
  readonly url: string;
  /** The folder, as shown to the user. */
  readonly path: string;
}

export type HostMode = "EDIT" | "VIEW";

/**
 * The methods that a web page can call in its host, the page that embeds it in a frame. Each host implements only some
 * of them, and may not respond or may return malformed data: give every call a timeout and validate its result.
 */
export interface HostApi {
  /** Called when the document is visible. */
  notifyReady(): void;
  /** Sets whether closing the window would lose data. */
  preventWindowClose(isPrevented: boolean): void;
  /** Opens the dialog in which the user chooses who may see the document. */
  handleShare(): void;
  /** Called when the user has closed the onboarding that offers the previous editor. */
  handleOnboardingClose(): void;
  /** Called by developers to show that onboarding again. */
  handleOnboardingReset(): void;
  handleRename(title: string): void;
  handlePageRefresh(): void;
  /**
   * Called before the user switches between editing and viewing. If `opensOtherEditor`, the host decides whether to
   * switch, and opens the other editor; otherwise the web page changes its mode whatever the result is.
   */
  requestChangeMode(mode: HostMode, opensOtherEditor: boolean): { accepted: boolean; mode?: string } | undefined;
  /** Called when switching to this mode has failed, either in the host or in the web page. */
  postChangeMode(mode: HostMode, isHostError: boolean): void;
  /** Opens the document in the viewer at the user's request. */
  handleRedirectToPagora(): void;
  /** Opens the document in the viewer because this web page can't show it. */
  requestPagoraRedirect(reason: string, details?: Readonly<Record<string, unknown>>): void;

  /**
   * Saves the file at an address of the session's server as a copy in the cloud drive. Fails with an error that may
   * have a `type`.
   */
  saveToStowly(fileName: string, address: string): SavedCopy | undefined;
  /** Like `saveToStowly`, and opens the copy, in a new tab if `isNewTab`. */
  saveToStowlyAndRedirect(fileName: string, address: string, isNewTab: boolean): SavedCopy | undefined;
  /**
   * Opens a session for a document in the cloud drive through the server's address `url`. Returns the server's
   * response.
   */
  switch(url: string, document: string): unknown;

  // Only the host of the viewer has the following two.

  getPgrToken(): { token: string; expiresAt?: string };
  getUserInfo(): { name: string; isAuthenticated: boolean };
}

/** The methods that the host can call in the web page. */
export interface FrameApi {
  postSettings(settings: EditorSettings): void;
  postIsShareDialogOpen(isOpen: boolean): void;
  postIsAdmin(isAdmin: boolean): void;
  postDiscoveryServices(services: unknown): void;
  /** Asks the web page to reload as soon as no data can be lost. */
  postRestart(): void;
}
