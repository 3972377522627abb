/** The parameters with which the viewer has opened this web page. */
export interface LaunchSettings {
  /** The address of the user's file for the viewer. If it is empty, there is no file to show. */
  readonly fileUrl: string;
  readonly title: string;
  /** The server's name for the kind of file. */
  readonly resourceType: string | undefined;
  /** The language of the web page. The translations read it from the address as well. */
  readonly uiLocale: string | undefined;
  /** The region whose formats the viewer uses for dates and numbers. */
  readonly regionalSettings: string | undefined;
  readonly isAnonymous: boolean;
}

/** Reads the parameters from the address of the web page. */
export function parseLaunchSettings(query = location.search): LaunchSettings {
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
