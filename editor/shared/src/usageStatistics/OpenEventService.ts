import { DocumentKind, documentTypes } from "@zorvy/constants";
import { analytics } from "@zorvy/desktop-ipc";
import { Initable, service, when } from "@zorvy/signals";
import { splitExtension } from "@zorvy/utils";
import { actionTable } from "../actions/ActionTable.ts";
import { appStore } from "../app/AppStore.ts";
import { documentHost } from "../host/DocumentHost.ts";

/** Counts that a document was opened and, after that, the actions with a path. */
export class OpenEventService extends Initable {
  /** The first part of all paths: the editor, and whether the user edits or views. */
  get prefix(): string {
    return `${this.domain}${appStore.isViewMode ? "V" : "E"}`;
  }

  get domain(): string {
    return documentHost.kind === DocumentKind.XLS ? "S" : "D";
  }

  /** The application that shows the editor. */
  get surface(): string {
    return "desktop";
  }

  /** Other extensions are reported as "other", because they could be a part of the file name. */
  get fileFormat(): string {
    const extension = splitExtension(documentHost.resourceName).ext.slice(1).toLowerCase();
    return Object.hasOwn(documentTypes, extension) ? extension : "other";
  }

  /**
   * Counts an event that isn't an action. The path ends with the caller, "User_action" or "App_action", and optionally
   * the chosen value.
   */
  count(...path: readonly string[]): void {
    analytics.count([this.prefix, ...path]);
  }

  override init(): void {
    super.init();
    const release = analytics.hold();
    this.onDestroy(release);
    actionTable.counted((path) => this.count(...path));
    when(
      () => documentHost.resourceName !== "",
      () => {
        analytics.countFirst([this.prefix, "Page", this.surface, this.fileFormat, "App_action"]);
        release();
      },
    );
  }
}

export const openEventService = service(OpenEventService);
