import { type AuthState, type DesktopSession, type EditorWindowChannels, registerHandlers } from "@zorvy/desktop-ipc";
import { logger, observable, reaction, service } from "@zorvy/signals";
import { err, ok, type Result } from "@zorvy/utils";
import { desktopConfig } from "../config/desktopConfig.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { usageStatistics } from "../usageStatistics/UsageStatistics.ts";
import type { AuthManager } from "./AuthManager.ts";

/** The user's account, shared by the whole application. Most editions have no accounts. */
export class AuthRuntime {
  /** The state of the account that is sent to windows. */
  @observable.ref accessor session: DesktopSession = { auth: { kind: "unavailable", reason: "disabled" }, revision: 0 };
  /**
   * Whether the user has left the introduction in this run. It is shown at each start until the user has signed in
   * once.
   */
  wasIntroductionLeft = false;
  /** `undefined` for editions without accounts, and if the device settings are damaged. */
  manager: AuthManager | undefined;
  #initialized: Promise<Result<AuthManager | undefined, "storage-unavailable">> | undefined;

  /**
   * Starts restoring the stored session, without waiting for the result or the network. Later calls return the result
   * of the first.
   */
  initialize(settings: SettingsManager): Promise<Result<AuthManager | undefined, "storage-unavailable">> {
    return (this.#initialized ??= this.#initialize(settings));
  }

  async #initialize(settings: SettingsManager): Promise<Result<AuthManager | undefined, "storage-unavailable">> {
    const { deployment, identity } = desktopConfig();
    if (deployment.kind !== "saas") return ok(undefined);
    this.#publish({ kind: "restoring" });
    // Only the edition with accounts loads this code.
    const loading = import("./createAuthManager.ts");
    const deviceId = await settings.auth.getOrCreateDeviceId();
    if (!deviceId.ok) {
      const message = "Desktop authorization is unavailable because device settings could not be loaded";
      logger.warn(message, "desktop");
      this.#publish({ kind: "unavailable", reason: "initialization-failed" });
      return err("storage-unavailable");
    }
    const { createAuthManager } = await loading;
    const device = { deviceId: deviceId.payload, deviceName: identity.productName };
    const manager = createAuthManager(deployment, device, settings.rootPath);
    this.manager = manager;
    manager.subscribe((auth) => {
      this.#publish(auth);
      usageStatistics.accountId = auth.kind === "authenticated" ? auth.profile.id : undefined;
      if (auth.kind === "authenticated") void this.#dismissIntro(settings);
    });
    manager.restore().catch((error) => logger.error("Unexpected authorization restore failure", "desktop", { error }));
    return ok(manager);
  }

  /** Sends the account state to a renderer whenever it changes, until the current owner is destroyed. */
  serve(api: Pick<EditorWindowChannels, "GetDesktopSessionSnapshot" | "DesktopSessionChanged">): void {
    registerHandlers(api, { GetDesktopSessionSnapshot: (_, ok) => ok(this.session) });
    reaction(
      () => this.session,
      (session) => api.DesktopSessionChanged.ask(session).catch(() => {}),
    );
  }

  /** Handles the address that a browser returns with. Returns whether a sign-in was waiting for it. */
  completeBrowserSignIn(address: string): boolean {
    const completion = this.manager?.completeBrowserSignIn(address);
    completion?.catch((error) => {
      logger.error("Unexpected browser authorization completion failure", "desktop", { error });
    });
    return completion !== undefined;
  }

  async #dismissIntro({ auth }: SettingsManager): Promise<void> {
    const dismissed = await auth.dismissIntro();
    if (dismissed.ok) return;
    const { error } = dismissed;
    logger.warn("Failed to persist the completed authorization introduction", "desktop", { error });
  }

  #publish(auth: AuthState): void {
    this.session = { auth, revision: this.session.revision + 1 };
  }
}

export const authRuntime = service(AuthRuntime);
