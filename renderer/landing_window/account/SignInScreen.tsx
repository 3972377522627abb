/*
 * Draws the sign-in surface from the account store's `failure` and `phase`: a failure takes the
 * place of the progress, and otherwise the phase picks a card or the spinner. The buttons call the
 * store, whose changes then render the screen again.
 */
import { Button, IconButton, Spinner } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { AccountCard, AccountPage } from "./AccountCard.tsx";
import { accountStore } from "./AccountStore.ts";
import { failureTexts, accountText as t } from "./messages.ts";

/** The page for a sign-in that continues in another window or has failed. */
export const SignInScreen = observer(() => {
  const { failure, phase } = accountStore;
  // In the browser phase, neither Escape nor a close button is offered. The cancel button remains,
  // and its `cancelInBrowser` also drops the introduction, so that the user doesn't land there
  // again.
  const canClose = phase !== "browser";
  // The listener captures `canClose`, so it has to be registered anew when that changes; otherwise
  // Escape would follow an earlier phase.
  useEffect(() => {
    const leave = ({ key }: KeyboardEvent) => key === "Escape" && canClose && void accountStore.leaveSignIn();
    window.addEventListener("keydown", leave);
    return () => window.removeEventListener("keydown", leave);
  }, [canClose]);
  return (
    <AccountPage>
      {canClose && (
        <IconButton
          className="zrv-account-close"
          icon="close"
          size="lg"
          label={t("auth_close")}
          onClick={() => accountStore.leaveSignIn()}
        />
      )}
      {failure ? <FailureCard failure={failure} /> : <Progress phase={phase} />}
    </AccountPage>
  );
});

function Progress({ phase }: { phase: typeof accountStore.phase }) {
  if (phase === "browser") {
    return (
      <AccountCard role="status" title={t("auth_browser_title")} description={t("auth_browser_description")}>
        <CancelButton onCancel={() => accountStore.cancelInBrowser()} />
      </AccountCard>
    );
  }
  if (phase === "idora") {
    return (
      <AccountCard role="status" title={t("auth_window_title")} description={t("auth_window_description")}>
        <CancelButton onCancel={() => accountStore.leaveSignIn()} />
      </AccountCard>
    );
  }
  return <Spinner size="md" caption={t(phase === "exchanging" ? "auth_exchanging" : "auth_loading")} />;
}

/**
 * Observes the store by itself, because `isCancelling` is read here: the button stays disabled
 * until the cancel request has been answered.
 */
const CancelButton = observer(({ onCancel }: { onCancel(): void }) => (
  <Button view="contrast" size="lg" isDisabled={accountStore.isCancelling} testId="cancel-sign-in" onClick={onCancel}>
    {t("auth_browser_cancel")}
  </Button>
));

/**
 * Trying again passes no entry point, so `signIn` reuses the last one.
 */
function FailureCard({ failure }: { failure: string }) {
  return (
    <AccountCard role="alert" {...failureTexts(failure)}>
      <Button view="contrast" size="lg" autoFocus testId="retry-sign-in" onClick={() => accountStore.signIn()}>
        {t("auth_retry")}
      </Button>
      <Button size="lg" testId="leave-sign-in" onClick={() => accountStore.leaveSignIn()}>
        {t("auth_back")}
      </Button>
    </AccountCard>
  );
}
