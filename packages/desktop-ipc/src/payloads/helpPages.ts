/** The support pages that a window links to. Part of its initial state, as "helpPages". */
export interface HelpPages {
  help?: string;
  "report-problem"?: string;
}
