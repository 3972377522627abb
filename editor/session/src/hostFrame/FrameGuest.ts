import { documentHost } from "@zorvy/editor-shared";
import { Initable, logger, reaction, service, when } from "@zorvy/signals";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import type { HostApi } from "./HostApi.ts";
import { hostFrame } from "./HostFrame.ts";

/** Keeps the page that frames this one in step with it. It starts when the document is there. */
export class FrameGuest extends Initable {
  override init(): void {
    super.init();
    tell("notifyReady");
    reaction(
      () => sessionAppStore.appMode,
      (mode) => tell("postChangeMode", mode === "Edit" ? "EDIT" : "VIEW"),
    );
    hostFrame().onRestart(() => void this.#restart());
  }

  /** Nothing of the user's work must be lost. A draft has to be saved first. */
  async #restart(): Promise<void> {
    await when(() => documentHost.saveState === undefined || documentHost.saveState === "saved");
    if (this.active) location.reload();
  }
}

export const frameGuest = service(FrameGuest);

/** Tells the host something. It makes no difference to the page whether that is heard. */
export function tell<Name extends keyof HostApi>(name: Name, ...args: Parameters<HostApi[Name]>): void {
  const { api } = hostFrame();
  if (!api) return;
  const operation = api[name] as (...args: unknown[]) => Promise<unknown>;
  operation(...args).catch((error) =>
    logger.warn("The host refuses a message", "service", { error, additional: { name } }),
  );
}
