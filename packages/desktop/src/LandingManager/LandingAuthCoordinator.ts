import { system, type Window } from "@zorvy/desktop-shell";
import { logger } from "@zorvy/signals";
import type { Result } from "@zorvy/utils";
import type { AuthManager } from "../AuthManager/AuthManager.ts";
import type { SignInFailure } from "../AuthManager/SignInFailure.ts";
import { SignInWindow } from "../AuthManager/signInWindow/SignInWindow.ts";
import type { AuthConfig } from "../config/AuthConfig.ts";
import { bringToFront } from "../WindowManager/bringToFront.ts";

export interface LandingAuthOptions {
  window: Window;
  manager: AuthManager;
  config: AuthConfig;
  /**
   * Makes the start page leave its sign-in view, which cancels a running sign-in. Returns whether that view was open.
   */
  leaveSignIn(): Promise<boolean>;
}

/** Lets users sign in from the start window, in a separate window above it. */
export class LandingAuthCoordinator {
  readonly #window: Window;
  readonly #manager: AuthManager;
  readonly #leaveSignIn: () => Promise<boolean>;
  readonly #view: SignInWindow;

  constructor({ window, manager, config, leaveSignIn }: LandingAuthOptions) {
    this.#window = window;
    this.#manager = manager;
    this.#leaveSignIn = leaveSignIn;
    this.#view = new SignInWindow(config, {
      onPageLoaded: () => manager.markIdoraLoaded(),
      onCancel: () => this.#run(() => this.#leave()),
      onCallback: (address) => this.#run(() => this.#complete(address)),
      onExternal: (address, protocol) =>
        this.#run(() => manager.openSignInInBrowser(address, protocol, system.openExternal)),
      onFailure: (failure) => manager.failSignIn(failure),
      onHostClosed: () => this.#run(() => manager.cancelSignIn()),
    });
  }

  /** Settles when the page of the account service is visible, or has failed to load. */
  async startSignIn(entryPoint: string): Promise<Result<undefined, SignInFailure>> {
    const started = this.#manager.startSignIn(entryPoint);
    if (!started.ok) return started;
    return this.#view.attach(this.#window, started.payload);
  }

  async cancelSignIn(): Promise<Result<undefined, SignInFailure>> {
    const [cancelled] = await Promise.all([this.#manager.cancelSignIn(), this.#view.destroy()]);
    return cancelled;
  }

  async signOut(): Promise<Result<undefined, SignInFailure>> {
    const [signedOut] = await Promise.all([this.#manager.signOut(), this.#view.destroy()]);
    return signedOut;
  }

  async #complete(address: string): Promise<void> {
    const completed = await this.#manager.completeSignIn(address);
    if (completed.ok) bringToFront(this.#window);
    // The user cancelled on the page of the account service. The restored state may have the reason of an older
    // failure, which must not be shown as a new one.
    else if (completed.error === "cancelled" && this.#manager.snapshot.kind !== "authorizing") await this.#leave();
  }

  async #leave(): Promise<void> {
    if (!(await this.#leaveSignIn())) await this.#manager.cancelSignIn();
  }

  #run(operation: () => Promise<unknown>): void {
    operation().catch((error) => logger.error("Unexpected authorization operation failure", "desktop", { error }));
  }
}
