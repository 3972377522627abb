/** The addresses of the support site that a window leads to. It finds them in its first state, as "helpPages". */
export interface HelpPages {
  help?: string;
  "report-problem"?: string;
}
