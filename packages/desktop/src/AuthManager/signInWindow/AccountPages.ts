import type { Page, PreventableEvent, Window } from "@zorvy/desktop-shell";
import type { AuthConfig } from "../../config/AuthConfig.ts";
import type { SignInFailure } from "../SignInFailure.ts";
import addCloseButton from "./addCloseButton.ts?script";
import { CLOSE_URL, decideNavigation, type NavigationDecision } from "./decideNavigation.ts";
import { t } from "./messages.ts";

export type AccountPagesResult =
  Exclude<NavigationDecision, { kind: "allow" }> | { kind: "failure"; failure: SignInFailure };

export interface AccountPagesEvents {
  onShown(): void;
  /** Called once. The pages can't navigate any further, and their window can be closed. */
  onEnd(end: AccountPagesResult): void;
}

/** Guides a window through the pages of the account service, and blocks all others. */
export class AccountPages {
  readonly #page: Page;
  readonly #config: AuthConfig;
  readonly #owner: AccountPagesEvents;
  #address = "";
  #wasShown = false;
  #hasEnded = false;

  constructor(window: Window, config: AuthConfig, owner: AccountPagesEvents) {
    this.#page = window.page;
    this.#config = config;
    this.#owner = owner;
    let isOpen = false;
    window.on("ready-to-show", () => (isOpen = true));
    window.on("closed", () => {
      // The user can't have closed a page that never opened.
      if (isOpen) this.#end({ kind: "cancel" });
      else this.#fail("idora-load-failed");
    });
  }

  open(authorizeUrl: string): void {
    this.#follow(this.#page);
    this.#load(authorizeUrl);
  }

  #follow(page: Page): void {
    page.on("navigating", (event, { url, isMainFrame }) => isMainFrame && this.#judge(event, url));
    page.on("redirecting", (event, { url, isMainFrame }) => isMainFrame && this.#judge(event, url));
    page.on("navigated", ({ httpStatus }) => httpStatus >= 400 && this.#fail("idora-load-failed"));
    page.on("load-failed", ({ isMainFrame }) => isMainFrame && this.#fail("idora-load-failed"));
    page.on("process-lost", () => this.#fail("idora-load-failed"));
    page.on("download-refused", () => this.#fail("navigation-blocked"));
    page.onWindowOpen((url) => this.#mayShow(url) && this.#load(url));
    page.on("document-ready", () => {
      if (this.#hasEnded) return;
      const words = [t("close"), CLOSE_URL].map((word) => JSON.stringify(word));
      // Optional: the window itself has a close button, too.
      page.mainFrame.evaluate(`${addCloseButton}(${words})`).catch(() => {});
      if (!this.#wasShown) this.#owner.onShown();
      this.#wasShown = true;
    });
  }

  #judge(event: PreventableEvent, url: string): void {
    if (!this.#mayShow(url)) event.prevent();
  }

  /** Returns whether the window may load an address. Any other address ends the pages. */
  #mayShow(url: string): boolean {
    const verdict = decideNavigation(this.#config, url);
    if (verdict.kind === "allow") return !this.#hasEnded;
    this.#end(verdict);
    return false;
  }

  #load(url: string): void {
    this.#address = url;
    // A load that is replaced by another one isn't a failure.
    this.#page.load(url).catch(() => this.#address === url && this.#fail("idora-load-failed"));
  }

  #fail(failure: SignInFailure): void {
    this.#end({ kind: "failure", failure });
  }

  #end(end: AccountPagesResult): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    // Returns to the browser first, so that it blocks the navigation before the window closes.
    queueMicrotask(() => this.#owner.onEnd(end));
  }
}
