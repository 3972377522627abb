/*
 * Connects the start window to the main process. `init` registers the handlers for opening, recent
 * files, recovery, help and the account on one channel table, which is released when the window
 * closes. Renaming and deleting run while a reservation holds the file, and afterwards the
 * desktop's recent list and the recovery copy are brought in line, as is an open editor after a
 * rename. Sign-in goes through a coordinator, which exists only if there is an auth manager and
 * the deployment is `saas`.
 */
import { parse } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import {
  type EndpointHandlers,
  type LandingWindowChannels,
  landingWindowAPI,
  type QuickFolderRole,
  registerHandlers,
  releaseChannelTable,
} from "@zorvy/desktop-ipc";
import { app, system, userFiles, type Window } from "@zorvy/desktop-shell";
import { Initable, logger } from "@zorvy/signals";
import { err, platformFlags } from "@zorvy/utils";
import { authRuntime } from "../AuthManager/AuthRuntime.ts";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { isRecoveryCopySaved } from "../AutoRecoverManager/RecoveryCopy.ts";
import { desktopConfig } from "../config/desktopConfig.ts";
import { openHelpPage } from "../help/helpPages.ts";
import { supportReports } from "../help/SupportReports.ts";
import { fetchImage } from "../network/fetchImage.ts";
import type { FileSettings } from "../SettingsManager/FileSettings.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
import type { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import type { WindowManager } from "../WindowManager/WindowManager.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { LandingAuthCoordinator } from "./LandingAuthCoordinator.ts";
import { listRecentFiles, RECENT_FILES_HUB_LIMIT, refreshSystemRecent } from "./listRecentFiles.ts";
import { quickFolders } from "./quickFolders.ts";
import { deleteRecentFile, forgetRecentFile, locateRecentFile, renameRecentFile } from "./recentFileActions.ts";

/**
 * The methods below each return some of these handlers. `init` spreads three of the tables into
 * one, where a later handler would replace an earlier one of the same name, so the names must
 * differ.
 */
type Handlers = EndpointHandlers<LandingWindowChannels>;

/** The start window in the main process: handles the requests of its renderer until the window closes. */
export class LandingWindowController extends Initable {
  readonly #window: Window;
  readonly #dialog: ZorvyDialog;
  readonly #windows: WindowManager;
  readonly #opener: DocumentOpener;
  readonly #settings: SettingsManager;
  readonly #files: FileSettings;

  constructor(window: Window, windows: WindowManager, opener: DocumentOpener, settings: SettingsManager) {
    super();
    this.#window = window;
    this.#dialog = new ZorvyDialog(window);
    this.#windows = windows;
    this.#opener = opener;
    this.#settings = settings;
    this.#files = settings.files;
  }

  override init(): void {
    super.init();
    const api = landingWindowAPI(this.#window);
    // Closing the window runs the `onDestroy` callbacks, which release the channels and cancel a
    // running sign-in.
    this.#window.on("closed", () => this.destroy());
    this.onDestroy(() => releaseChannelTable(api));
    registerHandlers(api, { ...this.#openingHandlers(), ...this.#recentFileHandlers(), ...this.#recoveryHandlers() });
    // Nothing depends on the page's answer, so a failure is dropped. Without the `catch`, a page
    // that can't answer would cause an unhandled rejection.
    autoRecoverManager.onChanged(() => api.RecoverableDraftsChanged.ask().catch(() => {}));
    supportReports.serve(api);
    updateFeedback.serve(api);
    registerHandlers(api, this.#helpHandlers());
    authRuntime.serve(api);
    this.#serveAccount(api);
  }

  #openingHandlers(): Handlers {
    const opener = this.#opener;
    const { windows, openFileFilters } = desktopConfig();
    return {
      // Offers only kinds that have a configured window, with `DOC` before `XLS`.
      EditableKinds: (_, ok) => ok([DocumentKind.DOC, DocumentKind.XLS].filter((kind) => windows[kind])),
      OpenEmpty: (kind, ok) => opener.openEmpty(kind).then(ok),
      QuickFolders: (_, ok) => quickFolders().then(ok),
      // Succeeds even if the dialog returns no path, since choosing nothing isn't a failure.
      SelectFile: async (place, ok) => {
        const path = await this.#dialog.openLocalFile(openFileFilters, place ? startFolder(place) : undefined);
        if (path) await opener.openFile(path);
        return ok();
      },
      OpenPath: async (path, ok, fail) => {
        // A missing file can still be opened if it has a recovery copy. The request ends with
        // `not-found` only if there is no copy or the lookup fails.
        if ((await locateRecentFile(path)) === "missing") {
          const copy = await autoRecoverManager.findFileCopy(path);
          if (!copy.ok || !copy.payload) return fail("not-found");
        }
        return (await opener.openFile(path)) ? ok() : fail("failed");
      },
    };
  }

  #helpHandlers(): Handlers {
    return {
      OpenExternal: (page, ok) => openHelpPage(page, "landing").then(ok),
      SaveSupportReport: (_, ok) => {
        // The reply doesn't wait for the report, so it says nothing about whether saving
        // succeeded.
        void supportReports.save(this.#window);
        return ok();
      },
    };
  }

  #serveAccount(api: LandingWindowChannels): void {
    const { deployment } = desktopConfig();
    const { manager } = authRuntime;
    // A page that fails to answer counts as one whose sign-in view wasn't open, and the
    // coordinator then cancels the sign-in itself.
    const leaveSignIn = () =>
      api.AuthCloseRequested.ask().then(
        ({ ok }) => ok,
        () => false,
      );
    // Falsy without a manager or in another kind of deployment. The handlers are registered
    // regardless, so the page gets `auth-unavailable` as an answer to its sign-in requests.
    const coordinator =
      manager &&
      deployment.kind === "saas" &&
      new LandingAuthCoordinator({ window: this.#window, manager, config: deployment.auth, leaveSignIn });
    const unavailable = err("auth-unavailable");
    registerHandlers(api, {
      FetchImage: (address) => fetchImage(address),
      GetAuthIntroDismissed: async (_, ok, fail) => {
        const dismissed = await this.#settings.auth.getIntroDismissed();
        // Either the stored setting or the flag in `authRuntime` is enough. `DismissAuthIntro`
        // sets only the flag, and a setting that can't be read fails the request even if the flag
        // is set.
        return dismissed.ok ? ok(dismissed.payload || authRuntime.wasIntroductionLeft) : fail("storage-unavailable");
      },
      DismissAuthIntro: (_, ok) => {
        authRuntime.wasIntroductionLeft = true;
        return ok();
      },
      StartSignIn: (entryPoint) => (coordinator ? coordinator.startSignIn(entryPoint) : unavailable),
      CancelSignIn: () => (coordinator ? coordinator.cancelSignIn() : unavailable),
      SignOut: () => (coordinator ? coordinator.signOut() : unavailable),
    });
    if (!coordinator) return;
    this.onDestroy(() => void coordinator.cancelSignIn());
    // Requests from editor windows start the sign-in above this window. One that is already
    // running serves them too, so that case isn't logged.
    this.#windows.onSignInRequested(async () => {
      const started = await coordinator.startSignIn("hub");
      if (started.ok || started.error === "already-authorizing") return;
      const additional = { error: started.error };
      logger.warn("Failed to start authorization from an editor window", "desktop", { additional });
    });
  }

  #recentFileHandlers(): Handlers {
    const files = this.#files;
    return {
      RecentFiles: async (_, ok) => {
        const recent = await listRecentFiles(files, RECENT_FILES_HUB_LIMIT);
        // A list that can't be read is shown as an empty one.
        return ok(recent.ok ? recent.payload : []);
      },
      LocateRecentFile: (path, ok) => locateRecentFile(path).then(ok),
      ShowInFolder: async (path, ok, fail) => {
        if ((await locateRecentFile(path)) === "missing") return fail("not-found");
        await system.showInFolder(path);
        return ok();
      },
      RenameFile: ({ path, name }) =>
        this.#alone(path, async () => {
          const renamed = await renameRecentFile(files, path, name);
          // Still inside the reservation, which therefore lasts until the recovery copy has
          // followed the file.
          if (renamed.ok) await this.#follow(path, renamed.payload);
          return renamed;
        }),
      DeleteFile: (request) =>
        this.#alone(request.path, async () => {
          const deleted = await deleteRecentFile(files, request);
          // Other successful outcomes than `deleted` leave everything that refers to the path as
          // it is.
          if (deleted.ok && deleted.payload === "deleted") await this.#follow(request.path);
          return deleted;
        }),
      RemoveFromRecent: async (path) => {
        const forgotten = await forgetRecentFile(files, path);
        if (forgotten.ok) await this.#follow(path);
        return forgotten;
      },
    };
  }

  #recoveryHandlers(): Handlers {
    return {
      ListRecoverableDrafts: async (_, ok) => ok({ drafts: await autoRecoverManager.listDrafts() }),
      HasRecoveryCopy: async (path, ok, fail) => {
        const found = await autoRecoverManager.findFileCopy(path);
        if (!found.ok) return fail("unavailable");
        // A copy whose content is already saved counts as none, while a failed lookup is reported
        // as `unavailable` and not as `false`.
        return ok(!!found.payload && !(await isRecoveryCopySaved(found.payload)));
      },
      RestoreRecoveryDraft: async (key, ok, fail) => {
        const opened = await this.#opener.restoreCopy(key);
        // Restoring can outlast the window, and a destroyed one can't show a dialog. The dialog
        // isn't waited for, so the page gets its reply while it is open.
        if (!opened.ok && !this.destroyed)
          void this.#dialog.show({ ...opened.error.getErrorEntry(), fileName: undefined });
        // A successful result with an empty payload also counts as unavailable, but shows no
        // dialog.
        return opened.ok && opened.payload ? ok() : fail("unavailable");
      },
      DiscardRecoveryDraft: async (key, ok, fail) =>
        (await autoRecoverManager.discardDraft(key)).ok ? ok() : fail("unavailable"),
    };
  }

  /** Waits for running saves, which would otherwise restore a file that is being renamed or deleted. */
  async #alone<Outcome>(path: string, work: () => Promise<Outcome>) {
    // The reservation is held under the key from `findKey`, not the path as given, so whatever
    // else reserves the file must use the same key.
    return this.#windows.reservations.hold(await userFiles.findKey(path), work, err("denied"));
  }

  /** Updates everything else that refers to the path of a file that was renamed or removed from the list. */
  async #follow(path: string, newPath?: string): Promise<void> {
    void refreshSystemRecent(this.#files);
    // Editors are matched by the exact old path, and only after a rename. Without a new path, an
    // open editor keeps the path it has.
    if (newPath) this.#windows.editors.find(({ document }) => document.path === path)?.document.followRename(newPath);
    await autoRecoverManager.moveFileCopy(path, newPath);
  }
}

/**
 * On Windows, `disk` is the root of the drive with the home folder: `C:\Users\a` gives `C:\`.
 * Elsewhere it is the home folder itself.
 */
function startFolder(place: QuickFolderRole | "disk"): string {
  if (place !== "disk") return app.path(place);
  return platformFlags.isWindows ? parse(app.path("home")).root : app.path("home");
}
