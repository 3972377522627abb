import { OpenEventService, openEventService } from "@zorvy/editor-shared";

/** Counts the opening of a page in the viewer, and has the words for drafts, which there may be only here. */
export class ViewerOpenEventService extends OpenEventService {
  /** Where the file is from, as the scheme of its address says. */
  override get surface(): string {
    const address = new URLSearchParams(location.search).get("url") ?? "";
    return /^.+?(?=:\/\/)/.exec(address)?.[0].toLowerCase() ?? "Unknown";
  }

  /** What the events of a draft begin with, for one that there is and for one that there may be. */
  getDraftPrefix(kind: "active" | "available"): string {
    return `${this.domain}${kind === "active" ? "DE" : "VD"}`;
  }
}

export const viewerOpenEventService = openEventService.as(ViewerOpenEventService);
