import type { HelpPages } from "../payloads/helpPages.ts";

/** The initial state that the main process gives a renderer. All members are `undefined` without a main process. */
export interface InitialState {
  /** The account environment that users can sign in to. Most builds have none. */
  authEnvironment?: "production" | "testing" | null;
  /** Only set in the developers' build. The tools can be enabled and disabled while the window is open. */
  devtools?: { enabled: boolean; tickets?: string };
  "feature-flags"?: unknown;
  helpPages?: HelpPages;
  /** Whether a server for formulas is available through "formula-server:ask". */
  hasFormulaServer?: boolean;
  /** Whether the window is hidden and only renders a document for printing. */
  printPreparation?: boolean;
}

export function initialState(): InitialState {
  return (globalThis as { rendererStateBootstrap?: InitialState }).rendererStateBootstrap ?? {};
}
