import type { HelpPages } from "../payloads/helpPages.ts";

/** What the main process has told a page before it began. A page without one finds nothing here. */
export interface FirstState {
  "feature-flags"?: unknown;
  helpPages?: HelpPages;
  /** The page is hidden, and only there to render a document for a printer. */
  printPreparation?: boolean;
}

export function firstState(): FirstState {
  return (globalThis as { rendererStateBootstrap?: FirstState }).rendererStateBootstrap ?? {};
}
