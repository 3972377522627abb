/** The milestones of an opening, those before there is a document included. */
export type OpenStages = Partial<
  Record<
    | "openStart"
    | "probeStart"
    | "probeDone"
    | "sniffStart"
    | "sniffDone"
    | "windowCreateStart"
    | "windowCreated"
    | "navigationStart"
    | "readyToShow"
    | "pageLoaded"
    | "initStart"
    | "askFile"
    | "fileReady"
    | "responseReady"
    | "editorReadyReceived",
    number
  >
>;
