/** What the server has written into a page that it serves. The pages of the desktop application have nothing of it. */
export interface AppSettings {
  /** The address of the page's own folder. */
  readonly baseUrl: string;
  readonly environment: string;
  readonly appName: "document" | "spreadsheet";
  readonly exps: readonly unknown[];
  /**
   * Whether the document is edited, or only viewed in the frame of another page. A text can also be "standalone": its
   * page needs no server but for its own files, and shows what `StandaloneHost` finds.
   */
  readonly profile: "web" | "viewer" | "standalone";
  /** How its edits are kept and merged. */
  readonly editing: "legacy" | "crdt";
  /**
   * The pages that may frame this one and talk with it, as "https://host.example". There are none unless it says so.
   */
  readonly hostOrigins?: readonly string[];
  /** The domains, without their endings, whose pages may read this one's telemetry. */
  readonly telemetryDomains?: readonly string[];
  /** What the operator of the server offers beside the document. Whatever isn't there isn't offered. */
  readonly services?: ServicesSettings;
  /** Where the page gets promotions from. Without it there are none. */
  readonly promotions?: PromotionSettings;
  /** Whether the page brings its developer tools. */
  readonly devtools?: boolean;
  /** Checked by who reads them. */
  readonly staticSettings?: unknown;
}

/**
 * What the operator offers beside a document. There are no default addresses, and links are checked where they are
 * shown.
 */
export interface ServicesSettings {
  /** The menu of the other services that opens from the logo. */
  readonly menu?: {
    /** Where the user's own list is asked for: an https origin. */
    readonly origin?: string;
    /** Where the menu's errors are counted: an https origin, too. */
    readonly counter?: string;
    /** The user's region, and the regions that see more. */
    readonly domain?: string;
    readonly homeDomains?: readonly string[];
    /** Stands for the region of those who work for the operator. */
    readonly staffDomain?: string;
    /**
     * The address of each service by its id, and those of "plan", "allServices" and the assistant's new page,
     * "newAssistant". "{domain}" stands for the user's region.
     */
    readonly links?: Readonly<Record<string, string>>;
    /** The user has signed in as the operator's staff do, and prefers to see what is for them. */
    readonly is669Sid?: boolean;
    readonly preferCorp?: boolean;
    /** What is known of the user before their own list comes, in the same form. */
    readonly initData?: Readonly<Record<string, unknown>>;
  };
  /** What explains new features. */
  readonly onboardings?: {
    /** Tells more about the editor. */
    readonly detailsLink?: string;
    /** Opens the document in the editor that its users had before. */
    readonly otherEditorLink?: string;
  };
  /** The site that offers the desktop application. */
  readonly desktopAppUrl?: string;
  /** The ids of the forms in which users say what they think: of an editor, and of the assistant's answers. */
  readonly feedback?: {
    readonly [Subject in "document" | "spreadsheet" | "elvaniAiFeedback"]?: {
      readonly testing: string;
      readonly production: string;
    };
  };
}

/**
 * Where the services of promotions are. There are no default addresses: each is an https origin without a port, and
 * what lacks one isn't done.
 */
export interface PromotionSettings {
  /** The surface on which promotions are shown, as their service knows it. */
  readonly project: string;
  /** Chooses the promotions for a user. */
  readonly selection: string;
  /** Keeps what users have seen. */
  readonly userData?: string;
  /** Counts errors, and what users do with promotions. */
  readonly counter?: string;
  /** Takes what users fill in. */
  readonly gateway?: string;
  /** Sells what promotions are about. */
  readonly tariffs?: string;
}

export function appSettings(): AppSettings {
  return (globalThis as unknown as { AppSettings: AppSettings }).AppSettings;
}
