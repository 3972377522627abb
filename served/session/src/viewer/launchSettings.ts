/** What the viewer has opened this page with. */
export interface LaunchSettings {
  /** Where the viewer finds the user's file. Without it there is nothing to show. */
  readonly fileUrl: string;
  readonly title: string;
  /** The server's own word for the kind of the file. */
  readonly resourceType: string | undefined;
  /** The language of the page, which its texts find in the address, too. */
  readonly uiLocale: string | undefined;
  /** The region by which the viewer writes dates and numbers. */
  readonly regionalSettings: string | undefined;
  readonly isAnonymous: boolean;
}

/** Reads them from the page's address, which stays as it is. */
export function launchSettings(query = location.search): LaunchSettings {
  const address = new URLSearchParams(query);
  const read = (name: string) => address.get(name) ?? undefined;
  return {
    fileUrl: read("url") ?? "",
    title: read("title") ?? "",
    resourceType: read("type"),
    uiLocale: read("ui"),
    regionalSettings: read("rs"),
    isAnonymous: read("anonymous") === "true",
  };
}
