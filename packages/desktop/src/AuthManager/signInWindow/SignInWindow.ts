import { createWindow, type Window } from "@zorvy/desktop-shell";
import { err, ok, type Result, withResolvers } from "@zorvy/utils";
import type { AuthConfig } from "../../config/AuthConfig.ts";
import type { SignInFailure } from "../SignInFailure.ts";
import { AccountPages, type AccountPagesResult } from "./AccountPages.ts";
import { decideNavigation } from "./decideNavigation.ts";
import { t } from "./messages.ts";
import type { SignOnProtocol } from "./signOnProtocolOf.ts";

/** All events except `onPageLoaded` end the window. Exactly one of them is fired, and none after `destroy`. */
export interface SignInWindowEvents {
  /** The page of the account service is visible. */
  onPageLoaded(): void;
  onCancel(): void;
  /** The service redirects to the application. The address is secret. */
  onCallback(url: string): void;
  /** The sign-in continues in the user's own browser, on the page of their organisation. */
  onExternal(url: string, protocol: SignOnProtocol): void;
  onFailure(failure: SignInFailure): void;
  /** The window below was closed. */
  onHostClosed(): void;
}

/** Shows the pages of the account service in a private window above the start window. Their data isn't kept. */
export class SignInWindow {
  /** Resolves when the last window has closed. Two open windows would share the service's stored data. */
  static #gone: Promise<void> = Promise.resolve();
  readonly #config: AuthConfig;
  readonly #events: SignInWindowEvents;
  #window: Window | undefined;
  /** Identifies the latest call of `attach`. Opening takes several steps, and the user may cancel between them. */
  #attachment: symbol | undefined;

  constructor(config: AuthConfig, events: SignInWindowEvents) {
    this.#config = config;
    this.#events = events;
  }

  /** Opens the window above `host`. Resolves when its page has loaded. Failures are also reported as events. */
  async attach(host: Window, authorizeUrl: string): Promise<Result<undefined, SignInFailure>> {
    const closed = this.destroy();
    const attachment = Symbol();
    this.#attachment = attachment;
    await closed;
    if (attachment !== this.#attachment) return err("cancelled");
    if (decideNavigation(this.#config, authorizeUrl, { isFirst: true }).kind !== "allow") {
      this.#events.onFailure("invalid-config");
      return err("invalid-config");
    }
    const { x, y, width, height } = await host.findBounds();
    if (attachment !== this.#attachment) return err("cancelled");
    if (host.isDestroyed()) {
      this.#events.onHostClosed();
      return err("cancelled");
    }
    const waitingText = t("waiting");
    const window = createWindow({ width, height, position: { x, y }, show: true, isWebPage: true, waitingText });
    return this.#open(window, host, authorizeUrl);
  }

  /** Closes the window without an event. Resolves when all data that the service stored is deleted. */
  destroy(): Promise<void> {
    const window = this.#window;
    this.#attachment = undefined;
    this.#window = undefined;
    window?.destroy();
    return SignInWindow.#gone;
  }

  #open(window: Window, host: Window, authorizeUrl: string): Promise<Result<undefined, SignInFailure>> {
    this.#window = window;
    const opened = withResolvers<Result<undefined, SignInFailure>>();
    const pages = new AccountPages(window, this.#config, {
      onShown: () => {
        this.#events.onPageLoaded();
        opened.resolve(ok());
      },
      onEnd: (end) => {
        // If they differ, the owner has closed the window itself.
        if (this.#window === window) {
          void this.destroy();
          if (host.isDestroyed()) this.#events.onHostClosed();
          else this.#report(end);
        }
        opened.resolve(err(end.kind === "failure" ? end.failure : "cancelled"));
      },
    });
    const forgetHost = host.on("closed", () => window.destroy());
    SignInWindow.#gone = new Promise((resolve) => {
      window.on("closed", () => {
        forgetHost();
        resolve();
      });
    });
    pages.open(authorizeUrl);
    return opened.promise;
  }

  #report(end: AccountPagesResult): void {
    if (end.kind === "cancel") this.#events.onCancel();
    else if (end.kind === "callback") this.#events.onCallback(end.url);
    else if (end.kind === "external") this.#events.onExternal(end.url, end.protocol);
    else this.#events.onFailure(end.failure);
  }
}
