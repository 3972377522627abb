import { documentHost, documentTitleStore } from "@zorvy/editor-shared";
import { Initable, reaction, service, when } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { tell } from "../hostFrame/tell.ts";

/** Keeps the page that frames this one in step with it. It starts when the document is there. */
export class FrameGuest extends Initable {
  override init(): void {
    super.init();
    tell("notifyReady");
    reaction(
      () => documentTitleStore.title,
      (title) => title && tell("handleRename", title),
      { fireImmediately: true },
    );
    hostFrame().on("restart", () => void this.#restart());
  }

  /** Nothing of the user's work must be lost. A draft has to be saved first. */
  async #restart(): Promise<void> {
    await when(() => documentHost.saveState === undefined || documentHost.saveState === "saved");
    if (this.active) location.reload();
  }
}

export const frameGuest = service(FrameGuest);
