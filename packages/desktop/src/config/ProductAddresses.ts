/** Addresses of the product's website and support. Menu items and lines whose address is missing are hidden. */
export interface ProductAddresses {
  website?: string;
  supportEmail?: string;
  /** The help pages of the start window and of the two editors. */
  help?: { hub?: string; document?: string; spreadsheet?: string };
  /** The page for reporting problems. "{language}" in it is replaced with "ru" or "en". */
  troubleshooting?: string;
  /** The beginning of a ticket's address, to which its key is added. Only shown to developers. */
  tickets?: string;
}

/** The web analytics counter for usage statistics. */
export interface AnalyticsCounter {
  origin: string;
  id: string;
  /** The origin of the page addresses that windows are counted under. */
  webOrigin: string;
  /** The page address that a launch is counted under. */
  launchPage: string;
}
