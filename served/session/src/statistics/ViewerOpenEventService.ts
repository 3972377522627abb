import { OpenEventService, openEventService } from "@zorvy/editor-shared";

/** Counts when the viewer is opened. Also provides the names for events of drafts, which only the viewer has. */
export class ViewerOpenEventService extends OpenEventService {
  /** The source of the file, taken from the scheme of its address. */
  override get surface(): string {
    const address = new URLSearchParams(location.search).get("url") ?? "";
    return /^.+?(?=:\/\/)/.exec(address)?.[0].toLowerCase() ?? "Unknown";
  }

  /** Returns the prefix of events for an active draft, or for a document in which a draft is available. */
  getDraftPrefix(kind: "active" | "available"): string {
    return `${this.domain}${kind === "active" ? "DE" : "VD"}`;
  }
}

export const viewerOpenEventService = openEventService.as(ViewerOpenEventService);
