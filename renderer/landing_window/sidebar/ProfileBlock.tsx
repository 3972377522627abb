/*
 * Shows the account session as a profile menu, an entry for trying again, an entry for signing in,
 * or nothing. `ProfileBlock` chooses among them from the session store and, as an observer,
 * chooses again when the store changes. No state is kept here: the actions call the session or
 * account store, and the display follows from what these change.
 */
import { Avatar, Button, DropdownMenu, initialsOf, type MenuItem, NavigationList } from "@zorvy/design-system";
import { analytics, desktopSessionStore } from "@zorvy/desktop-ipc";
import { observer } from "@zorvy/signals/react";
import { accountStore } from "../account/AccountStore.ts";
import { accountText as t } from "../account/messages.ts";

/** The signed-in user or a button for signing in. Empty in builds without an account service. */
export const ProfileBlock = observer(() => {
  const { auth, profile, phase } = desktopSessionStore;
  // This check comes first, so a user with a profile keeps the menu, and with it the command for
  // signing out, even if `phase` is `error`.
  if (profile) return <ProfileMenu />;
  if (phase === "error") {
    const retry: MenuItem = {
      itemKey: "retry",
      label: t("account_failed"),
      icon: "refresh",
      testId: "reload-account",
      onAction: () => desktopSessionStore.reload(),
    };
    return <NavigationList label={t("profile_menu")} items={[retry]} />;
  }
  // A missing `auth` ends here too, because `undefined` differs from `"anonymous"`. The entry for
  // signing in needs a definite anonymous state.
  if (auth?.kind !== "anonymous") return null;
  const signIn: MenuItem = {
    itemKey: "sign-in",
    label: t("sign_in"),
    icon: "user",
    testId: "sign-in",
    onAction: () => accountStore.signIn("hub"),
  };
  return <NavigationList label={t("profile_menu")} items={[signIn]} />;
});

const ProfileMenu = observer(() => {
  const { profile, avatar } = desktopSessionStore;
  // The assertion holds because `ProfileBlock` renders this only with a profile. Without one, the
  // destructuring would throw.
  const { name, email } = profile!;
  const signOut: MenuItem = {
    itemKey: "sign-out",
    label: t("sign_out"),
    testId: "sign-out",
    onAction: () => accountStore.signOut(),
  };
  return (
    <DropdownMenu
      placement="top-start"
      onOpen={() => analytics.count(["Hub", "Account", "Menu", "Click"])}
      items={[signOut]}
      trigger={
        <Button view="flat" className="zrv-profile" aria-label={t("profile_menu")} testId="profile">
          <Avatar name={name} src={avatar} monogram={{ letters: initialsOf(name), color: "#D6E4FF" }} />
          <span className="zrv-profile-text">
            <span className="tessel-line">{name}</span>
            <span className="tessel-line">{email}</span>
          </span>
        </Button>
      }
    />
  );
});
