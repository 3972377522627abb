/** What the server has written into a page that it serves. The pages of the desktop application have nothing of it. */
export interface AppSettings {
  /** The address of the page's own folder. */
  readonly baseUrl: string;
  readonly environment: string;
  readonly appName: "document" | "spreadsheet";
  readonly exps: readonly unknown[];
  /** Whether the document is edited, or only viewed in the frame of another page. */
  readonly profile: "web" | "viewer";
  /** How its edits are kept and merged. */
  readonly editing: "legacy" | "crdt";
  /** The pages that may frame this one and talk with it, as "https://host.example". There are none unless it says so. */
  readonly hostOrigins?: readonly string[];
  /** The domains, without their endings, whose pages may read this one's telemetry. */
  readonly telemetryDomains?: readonly string[];
  /** Checked by who reads them. */
  readonly staticSettings?: unknown;
}

export function appSettings(): AppSettings {
  return (globalThis as unknown as { AppSettings: AppSettings }).AppSettings;
}
