import {
  desktopService,
  isPrintPreparationRenderer,
  localSession,
  sha256Of,
  toPictureBlob,
} from "@zorvy/editor-shared";
import type { SyncRequester } from "@zorvy/session-client";
import { event, logger } from "@zorvy/signals";
import { startTimer, unwrap, VError } from "@zorvy/utils";
import { UNEDITED_STATUS } from "../session/uneditedStatus.ts";
import { UnsupportedRequests, warnOfUnsupported } from "./UnsupportedRequests.ts";

/** The only session of a local file. The file is its snapshot. */
export const DESKTOP_SESSION = { sessionId: "1", lastBundleId: 0, sessionIndex: 0, timeline: 1 };

/** Three hours in milliseconds. The expiry has no effect. */
const LIFETIME = 10_800_000;
const PERMISSIONS = { edit: true, view: true, download: true };
const ACCESS = { token: "desktop", requestPath: "/test/path" };
/** The user id of the pictures that are kept in the web page. */
const OWN_USER = 1;

interface OwnAsset {
  readonly hash: string;
  readonly status: "SAFE";
  readonly index: number;
  readonly size: number;
  readonly userId: number;
}

type Bundle = Pick<Parameters<SyncRequester["send"]>[0], "bundleId" | "bundle" | "assetIndexes">;

/** Takes the place of a session's server: sends each bundle to the desktop application, which accepts all of them. */
export class RequesterDesktop extends UnsupportedRequests implements SyncRequester {
  readonly isExportAvailable = true;
  /** Fired when a picture of the user has been stored, after `uploadAsset` has returned. */
  readonly onAssetStatus = event<OwnAsset>();
  readonly #files = new Map<number, Blob>();
  readonly #pellix = {
    url: "wss://desktop.invalid",
    service: "zorvy",
    user: "1",
    sign: "desktop",
    ts: `${Date.now() + LIFETIME}`,
    fetchHistory: true,
  };
  #lastBundleId = 0;

  async getSessions() {
    return [DESKTOP_SESSION];
  }

  async getTimelineHistory() {
    return [];
  }

  async reconnect() {
    return { ...ACCESS, join: this.#join, ttl: Date.now() + LIFETIME, type: undefined, mode: "EDIT" };
  }

  async auth() {
    return { ...ACCESS, response: this.#join };
  }

  async switch(): Promise<never> {
    throw new VError("Document session switch is not available on desktop");
  }

  async changeMode({ editor }: { editor: boolean }) {
    return { updated: true, requestedEditor: editor, mode: editor ? "WOPI_EDIT" : "WOPI_VIEW" };
  }

  async pellixSign() {
    return this.#pellix;
  }

  async pollStatusSync() {
    return { status: "ACTIVE", info: this.#status };
  }

  async pollPermissionsSync() {
    return PERMISSIONS;
  }

  ping = isDone;
  close = isDone;
  pollStatus = isDone;
  pollPermissions = isDone;

  async pingOffline() {
    return new Response();
  }

  abortAllRequests(): void {}

  async getStaticSettings(): Promise<void> {}

  async aiTextLimits() {
    return null;
  }

  // Requests for the document and its edits:

  /** The document has only one file, so the name is ignored. */
  async snapshotDownload(_file: { fileName: string }) {
    const opened = await desktopService.conversion.request("openDocument", null);
    return unwrap(opened, (reason) => new VError(`${reason}`)).chunk;
  }

  async snapshotDownloadStream(): Promise<never> {
    warnOfUnsupported("snapshotDownloadStream");
    throw new VError("Snapshot stream download is not supported on desktop");
  }

  async snapshotDownloadAssetBundle(): Promise<never> {
    warnOfUnsupported("snapshotDownloadAssetBundle");
    throw new VError("Asset bundle download is not supported on desktop");
  }

  async send({ bundleId = this.#lastBundleId + 1, bundle, assetIndexes = [] }: Bundle) {
    await desktopService.api.UpdateFile.ask({ bundleId, bundle, assetIndexes });
    this.#lastBundleId = bundleId;
    return { bundleId };
  }

  update(bundle: Bundle) {
    return this.send(bundle);
  }

  async pushUpdate(bundle: Bundle) {
    return { ...(await this.send(bundle)), update: "SUCCEEDED" };
  }

  exchange(bundle: Bundle) {
    return this.pushUpdate(bundle);
  }

  /** There are no other users to relay messages to. */
  async relay() {
    return "dropped";
  }

  async relayEvent(): Promise<void> {}

  /** The application renames the file itself. */
  async rename(name: string) {
    return name;
  }

  // Requests for pictures. Those of the file come from the application, and those of the user from this web page.

  async downloadAsset({ userId, index }: { userId?: number; index?: number }): Promise<Blob | null> {
    if (index === undefined) return null;
    if (userId === undefined || isPrintPreparationRenderer()) {
      const bytes = await desktopService.getAsset({ ...(userId !== undefined && { userId }), index });
      return bytes ? toPictureBlob(bytes) : null;
    }
    return (userId === OWN_USER && this.#files.get(index)) || null;
  }

  downloadRecoveryAsset(reference: { userId?: number; index?: number }) {
    return this.downloadAsset(reference);
  }

  async uploadAsset(index: number, file: Blob): Promise<OwnAsset> {
    this.#files.set(index, file);
    const asset = { hash: await sha256Of(file), status: "SAFE", index, size: 0, userId: OWN_USER } as const;
    startTimer(() => this.onAssetStatus.fire(asset), 0);
    return asset;
  }

  /** The application fetches the picture, because the web page can't access the web itself. */
  async uploadAssetByURL({ url, index }: { url: string; index: number }) {
    const fetched = await desktopService.api.FetchPastedImage.ask(url).catch(() => undefined);
    if (fetched?.ok) await this.uploadAsset(index, toPictureBlob(fetched.payload));
    return null;
  }

  async touchAsset() {
    return { status: "SAFE", hash: "", size: 0, contentType: "application/octet-stream" };
  }

  // Requests for the settings of the user or, with `forResource`, of the file:

  userSettings(forResource = false): Promise<object> {
    return forResource ? desktopService.getResourceSettings() : desktopService.getUserSettings();
  }

  async userSetting(key: string, forResource = false): Promise<unknown> {
    return new Map(Object.entries(await this.userSettings(forResource))).get(key) || null;
  }

  /** Returns whether the setting was stored. */
  async updateUserSettings(key: string, value: unknown, forResource = false): Promise<boolean> {
    logger.info(`Set ${forResource ? "resource" : "user"} setting "${key}" to "${value}"`, "desktop");
    const changes = { [key]: value };
    const stored = forResource ? desktopService.setResourceSettings(changes) : desktopService.setUserSettings(changes);
    return stored.then(isDone, () => false);
  }

  get #join() {
    const { userId } = localSession;
    return {
      anonymous: false,
      resourceName: desktopService.resourceName,
      sessionId: DESKTOP_SESSION.sessionId,
      userId,
      sessionIndex: 0,
      sessionInitialized: true,
      permissions: PERMISSIONS,
      pellix: this.#pellix,
      wopiUserId: `${userId}`,
    };
  }

  get #status() {
    return {
      ...UNEDITED_STATUS,
      currentBundleId: 1,
      currentSnapshotBundleId: 1,
      currentSnapshotVersion: "1.0.0",
      resourceName: desktopService.resourceName,
    };
  }
}

async function isDone() {
  return true;
}
