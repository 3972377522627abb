/*
 * Prepares the shared service slots for an editing session: first those of any web page, then the
 * logger, frame, session and asset manager of a session.
 */
import { frameStore, localSession } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { logger, service } from "@zorvy/signals";
import { SessionAssetManager } from "../assets/SessionAssetManager.ts";
import { ServerSession } from "../session/ServerSession.ts";
import { SessionLogger } from "../session/SessionLogger.ts";
import { SessionFrameStore } from "./SessionFrameStore.ts";
import { setUpWebPage } from "./setUpWebPage.ts";

/** Replaces services with those that both editors use in an editing session. */
export function setUpSessionServices(): void {
  // None of the services replaced here is among the four below, so neither group undoes the other.
  setUpWebPage();
  service.override(logger, SessionLogger);
  service.override(frameStore, SessionFrameStore);
  service.override(localSession, ServerSession);
  service.override(assetManager, SessionAssetManager);
}
