import type { HelpPages } from "../payloads/helpPages.ts";

/** What the main process has told a page before it began. A page without one finds nothing here. */
export interface FirstState {
  /** The account service that users can sign in to. Most builds have none. */
  authEnvironment?: "production" | "testing" | null;
  /** Only developers' windows have it. The tools can be switched on and off while the page is open. */
  devtools?: { enabled: boolean; tickets?: string };
  "feature-flags"?: unknown;
  helpPages?: HelpPages;
  /** Whether a server answers formulas, through "formula-server:ask". */
  hasFormulaServer?: boolean;
  /** The page is hidden, and only there to render a document for a printer. */
  printPreparation?: boolean;
}

export function firstState(): FirstState {
  return (globalThis as { rendererStateBootstrap?: FirstState }).rendererStateBootstrap ?? {};
}
