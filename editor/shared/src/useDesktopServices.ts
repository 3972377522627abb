import { DesktopLogger } from "@zorvy/desktop-ipc";
import { assetManager } from "@zorvy/graphics";
import { logger, service } from "@zorvy/signals";
import { AssetManager } from "./assets/AssetManager.ts";
import { DesktopFileActions, desktopActions } from "./desktop/DesktopActions.ts";
import type { DesktopService } from "./desktop/DesktopService.ts";
import { documentHost } from "./host/DocumentHost.ts";

/** Makes this a page of the desktop application, whose document the host opens and saves. */
export function useDesktopServices(host: new () => DesktopService): void {
  service.override(logger, DesktopLogger);
  service.override(documentHost, host);
  service.override(assetManager, AssetManager);
  service.override(desktopActions, DesktopFileActions);
}
