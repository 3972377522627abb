import { Button } from "@zorvy/design-system";
import { AccountCard, AccountPage } from "./AccountCard.tsx";
import { accountStore } from "./AccountStore.ts";
import { accountText as t } from "./messages.ts";

/** Greets users who have never signed in here. One click leads past it. */
export function Introduction() {
  return (
    <AccountPage>
      <AccountCard title={t("intro_title")} description={t("intro_description")}>
        <Button view="brand" size="lg" testId="sign-in" onClick={() => accountStore.signIn("introduction")}>
          {t("sign_in")}
        </Button>
        <Button size="lg" testId="skip-sign-in" onClick={() => accountStore.dismissIntroduction()}>
          {t("skip")}
        </Button>
      </AccountCard>
    </AccountPage>
  );
}
