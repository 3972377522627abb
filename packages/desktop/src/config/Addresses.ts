/** Where users find the product and help with it. An entry or a line that would lead to a missing one isn't shown. */
export interface Addresses {
  website?: string;
  supportEmail?: string;
  /** The help pages of the start window and of the two editors. */
  help?: { hub?: string; document?: string; spreadsheet?: string };
  /** Where a problem is reported. "{language}" in it stands for "ru" or "en". */
  troubleshooting?: string;
  /** What becomes the address of a ticket with its key behind it. Only developers see it. */
  tickets?: string;
}

/** The web counter that hears how the application is used. */
export interface Counter {
  origin: string;
  id: string;
  /** The origin of the pages that the windows are counted as. */
  webOrigin: string;
  /** The page that a start is counted as. */
  launchPage: string;
}
