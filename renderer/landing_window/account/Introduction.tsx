import { Button } from "@zorvy/design-system";
import { AccountCard, AccountPage } from "./AccountCard.tsx";
import { accountStore } from "./AccountStore.ts";
import { accountText as t } from "./messages.ts";

/** An introduction for users who have never signed in on this computer. It can be skipped with one click. */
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
