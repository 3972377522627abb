/** The times of the stages of opening, including those before there is a document. */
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
