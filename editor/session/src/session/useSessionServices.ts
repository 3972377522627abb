import { appStore, frameStore, localSession } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { SessionAssetManager } from "../assets/SessionAssetManager.ts";
import { ServerSession } from "./ServerSession.ts";
import { SessionAppStore } from "./SessionAppStore.ts";
import { SessionFrameStore } from "./SessionFrameStore.ts";

/** Puts what both editors have in common in a served page in the places of their services. */
export function useSessionServices(): void {
  service.override(appStore, SessionAppStore);
  service.override(frameStore, SessionFrameStore);
  service.override(localSession, ServerSession);
  service.override(assetManager, SessionAssetManager);
}
