import { frameStore, localSession, openEventService } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { ServedFrameStore } from "../page/ServedFrameStore.ts";
import { setUpWebPage } from "../page/setUpWebPage.ts";
import { ViewerOpenEventService } from "../statistics/ViewerOpenEventService.ts";
import { ViewerAssetManager } from "./ViewerAssetManager.ts";
import { ViewerSession } from "./ViewerSession.ts";

/** Replaces services with those of a web page in the viewer, which has no editing session. */
export function setUpViewerServices(): void {
  setUpWebPage();
  service.override(frameStore, ServedFrameStore);
  service.override(localSession, ViewerSession);
  service.override(openEventService, ViewerOpenEventService);
  service.override(assetManager, ViewerAssetManager);
}
