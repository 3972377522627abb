/*
 * Shows one popover at a time beside the control that it explains. The service's current flag
 * selects the title, the text and the selectors of the anchor, and nothing is drawn while there is
 * no flag or no visible control. Closing goes back through the service, which also learns when a
 * flag is shown.
 */
import { Link, OnboardingPopover } from "@zorvy/design-system";
import { documentFocus, Region } from "@zorvy/editor-shared";
import { appSettings, hostFrame } from "@zorvy/session-editor";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { webAddress } from "../addresses/webAddress.ts";
import { t } from "./messages.ts";
import { OPT_OUT, onboardingsService } from "./OnboardingsService.ts";

/** What each of them explains. */
const CONTROLS = {
  DRAFT_FIRST_USE: "[data-testid=app-mode], .zrv-file",
  TABLE_OF_CONTENTS_WHATS_NEW: "[data-menu=insert]",
  PICTURE_TEXT_WRAP_WHATS_NEW: ".zrv-toolbar [data-menu=insertPicture], [data-menu=insert]",
  [OPT_OUT]: ".zrv-logo",
} as const;

/** Explains what is new, beside its control. */
export const CurrentOnboarding = observer(() => {
  const flag = onboardingsService.onboardingToShow as keyof typeof CONTROLS | null;
  return flag && <Explanation key={flag} flag={flag} />;
});

function Explanation({ flag }: { flag: keyof typeof CONTROLS }) {
  // The hook stands before the early return because React needs the same hooks in each render.
  // `void` keeps the promise from being taken for a cleanup function.
  useEffect(() => void onboardingsService.markAsShown(flag), [flag]);
  // Splitting keeps the order of preference, where a joint query would give the order of the page:
  // a visible picture button in the toolbar wins over the insert menu.
  const anchor = CONTROLS[flag]
    .split(", ")
    .flatMap((selector) => [...document.querySelectorAll(selector)])
    .find((control) => control.checkVisibility());
  if (!anchor) return null;
  const details = webAddress(appSettings().services?.onboardings?.detailsLink);
  const subtitle = (
    <>
      {t(`${flag}_text`)}{" "}
      {flag === OPT_OUT && details && (
        <Link href={details} target="_blank" rel="noopener noreferrer">
          {t("details")}
        </Link>
      )}
    </>
  );
  const close = () => {
    // Read before closing, which can remove the focused element. Someone who is working elsewhere
    // keeps their focus.
    const hadFocus = document.activeElement?.closest("[data-testid=onboarding]");
    onboardingsService.closeOnboarding();
    if (flag === OPT_OUT) void hostFrame().api?.handleOnboardingClose();
    if (hadFocus) documentFocus.focus();
  };
  return (
    <OnboardingPopover
      items={[{ title: t(flag), subtitle }]}
      anchor={anchor}
      onClose={close}
      attributes={{ "data-region": Region.Onboarding }}
      testId="onboarding"
    />
  );
}
