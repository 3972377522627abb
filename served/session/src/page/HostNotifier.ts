import { documentHost, documentTitleStore } from "@zorvy/editor-shared";
import { Initable, reaction, service, when } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { notifyHost } from "../hostFrame/notifyHost.ts";

/** Notifies the host that the document is visible, and of each new name. Started when the document has loaded. */
export class HostNotifier extends Initable {
  override init(): void {
    super.init();
    notifyHost("notifyReady");
    reaction(
      () => documentTitleStore.title,
      (title) => title && notifyHost("handleRename", title),
      { fireImmediately: true },
    );
    hostFrame().on("restart", () => void this.#restart());
  }

  /** Waits until all work of the user is saved. A draft has to be saved as a copy first. */
  async #restart(): Promise<void> {
    await when(() => documentHost.saveState === undefined || documentHost.saveState === "saved");
    if (this.active) location.reload();
  }
}

export const hostNotifier = service(HostNotifier);
