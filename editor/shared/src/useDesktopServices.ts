import { DesktopLogger } from "@zorvy/desktop-ipc";
import { assetManager } from "@zorvy/graphics";
import { logger, service } from "@zorvy/signals";
import { AssetManager } from "./assets/AssetManager.ts";
import { DesktopFileActions, desktopActions } from "./desktop/DesktopActions.ts";
import type { DesktopService } from "./desktop/DesktopService.ts";
import { documentHost } from "./host/DocumentHost.ts";

/** Sets up the services of the desktop application. `host` opens and saves the documents of the editor. */
export function useDesktopServices(host: new () => DesktopService): void {
  service.override(logger, DesktopLogger);
  service.override(documentHost, host);
  service.override(assetManager, AssetManager);
  service.override(desktopActions, DesktopFileActions);
}
