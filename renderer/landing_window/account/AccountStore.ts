import { toastStore } from "@zorvy/design-system/core";
import { analytics, desktopSessionStore, initialState } from "@zorvy/desktop-ipc";
import { Initable, observable, reaction, service } from "@zorvy/signals";
import { landingApi, responseOf } from "../landingApi.ts";
import { accountText as t } from "./messages.ts";

/** The content of the start window: an introduction to signing in, a running or failed sign-in, or the files. */
export type AccountScreen = "introduction" | "sign-in" | "hub";

/** The state of the user's account, and the actions for signing in and out. */
export class AccountStore extends Initable {
  /** Whether `surface` is known. Builds without an account service always show the files. */
  @observable.ref accessor isReady = !initialState().authEnvironment;
  /** The reason why the last sign-in has failed, until the user has closed the message. */
  @observable.ref accessor failure: string | undefined;
  /** Whether the user has cancelled the sign-in and the application is still ending it. */
  @observable.ref accessor isCancelling = false;
  @observable.ref accessor #needsIntroduction = false;
  #entryPoint = "hub";

  override init(): void {
    super.init();
    if (!initialState().authEnvironment) return;
    this.onDestroy(
      landingApi.AuthCloseRequested.handle((_, ok) => {
        void this.leaveSignIn();
        return ok();
      }),
    );
    reaction(
      () => desktopSessionStore.auth,
      (auth, previous) => {
        const hasFailed = auth?.kind === "anonymous" && previous?.kind === "authorizing" && !this.isCancelling;
        if (hasFailed) this.failure = auth.reason;
        else if (auth?.kind !== "anonymous") this.failure = undefined;
        if (auth?.kind === "authenticated") this.#needsIntroduction = false;
      },
    );
    void this.#load();
  }

  get surface(): AccountScreen {
    const auth = desktopSessionStore.auth?.kind;
    if (this.failure || auth === "authorizing") return "sign-in";
    return this.#needsIntroduction && auth === "anonymous" ? "introduction" : "hub";
  }

  /** The current step of the sign-in. */
  get phase() {
    const { auth } = desktopSessionStore;
    return auth?.kind === "authorizing" ? auth.phase : "loading";
  }

  dismissIntroduction(): void {
    this.#needsIntroduction = false;
    void responseOf(landingApi.DismissAuthIntro.ask());
  }

  /** `entryPoint` is the surface with the pressed button. */
  async signIn(entryPoint = this.#entryPoint): Promise<void> {
    analytics.count(["Hub", "Account", "Sign_in", "Click"]);
    this.#entryPoint = entryPoint;
    const answer = await responseOf(landingApi.StartSignIn.ask(entryPoint));
    const isOver = desktopSessionStore.auth?.kind !== "authorizing";
    if (!answer.ok && answer.error !== "cancelled" && isOver) this.failure = answer.error;
  }

  /** Cancels a sign-in that continues in an external browser, from which the user may never return. */
  cancelInBrowser(): Promise<void> {
    this.#needsIntroduction = false;
    return this.leaveSignIn();
  }

  /** Returns to the previous surface, and ends a running sign-in. */
  async leaveSignIn(): Promise<void> {
    this.failure = undefined;
    if (this.isCancelling || desktopSessionStore.auth?.kind !== "authorizing") return;
    this.isCancelling = true;
    await responseOf(landingApi.CancelSignIn.ask());
    this.isCancelling = false;
  }

  async signOut(): Promise<void> {
    analytics.count(["Hub", "Account", "Sign_out", "Click"]);
    const answer = await responseOf(landingApi.SignOut.ask());
    if (answer.ok) return;
    toastStore.create({ feedback: "danger", title: t("sign_out_failed"), children: t("sign_out_failed_description") });
  }

  async #load(): Promise<void> {
    const [dismissed] = await Promise.all([
      responseOf(landingApi.GetAuthIntroDismissed.ask()),
      desktopSessionStore.connect(landingApi),
    ]);
    this.#needsIntroduction = dismissed.ok && !dismissed.payload;
    this.isReady = true;
  }
}

export const accountStore = service(AccountStore);
