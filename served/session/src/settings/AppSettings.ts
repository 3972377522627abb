/** The settings that the server writes into each web page that it serves. Not available in the desktop application. */
export interface AppSettings {
  /** The address of the folder of this web page. */
  readonly baseUrl: string;
  readonly environment: string;
  readonly appName: "document" | "spreadsheet";
  readonly exps: readonly unknown[];
  /**
   * Whether the document is edited ("web") or shown in the frame of a host ("viewer"). "standalone" is for text
   * documents only: the web page then loads nothing but its own files from the server, and `StandaloneHost` chooses the
   * document.
   */
  readonly profile: "web" | "viewer" | "standalone";
  /** The algorithm that stores and merges the edits of the document. */
  readonly editing: "legacy" | "crdt";
  /**
   * The origins of hosts that may embed this web page and exchange messages with it, such as "https://host.example".
   * Without it, none may.
   */
  readonly hostOrigins?: readonly string[];
  /** Domains without their top-level domain whose pages may read the telemetry of this web page. */
  readonly telemetryDomains?: readonly string[];
  /** Further services of the operator. Those without settings aren't offered. */
  readonly services?: ServicesSettings;
  /** The services that provide promotions. Without them, none are shown. */
  readonly promotions?: PromotionSettings;
  /** Whether the web page includes the developer tools. */
  readonly devtools?: boolean;
  /** Validated by `parseStaticSettings`. */
  readonly staticSettings?: unknown;
}

/**
 * The operator's services in addition to the document. There are no default addresses, and links are validated where
 * they are shown.
 */
export interface ServicesSettings {
  /** The menu of the operator's other services, which opens from the logo. */
  readonly menu?: {
    /** The https origin from which the user's own list of services is loaded. */
    readonly origin?: string;
    /** The https origin that counts errors of the menu. */
    readonly counter?: string;
    /** The user's region, and the regions in which the menu has more entries. */
    readonly domain?: string;
    readonly homeDomains?: readonly string[];
    /** The region that is used for the operator's staff. */
    readonly staffDomain?: string;
    /**
     * The address of each service by id, and those of "plan", "allServices" and the assistant's new page,
     * "newAssistant". "{domain}" is replaced by the user's region.
     */
    readonly links?: Readonly<Record<string, string>>;
    /** Whether the user has signed in as staff, and whether they prefer the staff's services. */
    readonly is669Sid?: boolean;
    readonly preferCorp?: boolean;
    /** Data about the user until their own list is loaded, in the same format. */
    readonly initData?: Readonly<Record<string, unknown>>;
  };
  /** The onboardings, which introduce new features. */
  readonly onboardings?: {
    /** The page with more information about the editor. */
    readonly detailsLink?: string;
    /** The address that opens the document in the previous editor. */
    readonly otherEditorLink?: string;
  };
  /** The site from which the desktop application can be downloaded. */
  readonly desktopAppUrl?: string;
  /** The ids of the feedback forms for each editor and for the assistant's responses. */
  readonly feedback?: {
    readonly [Subject in "document" | "spreadsheet" | "elvaniAiFeedback"]?: {
      readonly testing: string;
      readonly production: string;
    };
  };
}

/**
 * The services for promotions. There are no default addresses. Each is an https origin without a port, and features
 * whose service is missing are disabled.
 */
export interface PromotionSettings {
  /** The name by which the promotion service knows this application. */
  readonly project: string;
  /** Selects the promotions for a user. */
  readonly selection: string;
  /** Stores which promotions a user has seen. */
  readonly userData?: string;
  /** Counts errors and interactions with promotions. */
  readonly counter?: string;
  /** Receives the forms that users fill in. */
  readonly gateway?: string;
  /** Sells the plans that are promoted. */
  readonly tariffs?: string;
}

export function appSettings(): AppSettings {
  return (globalThis as unknown as { AppSettings: AppSettings }).AppSettings;
}
