import { DocumentKind, documentTypes } from "@zorvy/constants";
import { analytics } from "@zorvy/desktop-ipc";
import { Initable, service, when } from "@zorvy/signals";
import { splitExtension } from "@zorvy/utils";
import { actionTable } from "../actions/ActionTable.ts";
import { appStore } from "../app/AppStore.ts";
import { documentHost } from "../host/DocumentHost.ts";

/** Counts that a page was opened and, after that, the actions that have a path. */
export class OpenEventService extends Initable {
  /** What every event of the page begins with: its editor, and whether the user edits or views. */
  get prefix(): string {
    return `${this.domain}${appStore.isViewMode ? "V" : "E"}`;
  }

  get domain(): string {
    return documentHost.kind === DocumentKind.XLS ? "S" : "D";
  }

  /** Where the page is shown. */
  get surface(): string {
    return "desktop";
  }

  /** Any other extension could be a part of the file's name. */
  get fileFormat(): string {
    const extension = splitExtension(documentHost.resourceName).ext.slice(1).toLowerCase();
    return Object.hasOwn(documentTypes, extension) ? extension : "other";
  }

  /**
   * Counts what happened in this page and is no action. The path ends with who asked for it, "User_action" or
   * "App_action", and then perhaps with what was chosen.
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
