/*
 * Renders the onboarding that `onboardingsService` currently selects, next to a visible control
 * that it explains. Once such a control is found, `Explanation` records the onboarding as shown
 * and, after a delay, reports it to `CurrentOnboarding`, which then fills the status element for
 * screen readers. Closing goes back through the service, which may continue with a pending
 * onboarding.
 */
import { Link, OnboardingPopover } from "@zorvy/design-system";
import { documentFocus, Region } from "@zorvy/editor-shared";
import { appSettings } from "@zorvy/session-editor";
import { observer } from "@zorvy/signals/react";
import { startTimer } from "@zorvy/utils";
import { useEffect, useState, useSyncExternalStore } from "react";
import { parseWebUrl } from "../addresses/parseWebUrl.ts";
import { t } from "./messages.ts";
import { OPT_OUT_FLAG, onboardingsService } from "./OnboardingsService.ts";
import { optOutOnboarding } from "./OptOutOnboarding.ts";
import "./CurrentOnboarding.css";

/** In milliseconds. Screen readers only announce changes of an existing element. */
const ANNOUNCING_DELAY = 500;

/** The controls that each onboarding points at. */
const CONTROLS = {
  DRAFT_FIRST_USE: "[data-testid=app-mode], .zrv-file",
  TABLE_OF_CONTENTS_WHATS_NEW: "[data-menu=insert]",
  PICTURE_TEXT_WRAP_WHATS_NEW: ".zrv-toolbar [data-menu=insertPicture], [data-menu=insert]",
  [OPT_OUT_FLAG]: ".zrv-logo",
} as const;

/** Shows the current onboarding next to the control that it explains. */
export const CurrentOnboarding = observer(() => {
  // The cast isn't checked, so each flag that the service can return here needs an entry in
  // `CONTROLS`.
  const flag = onboardingsService.onboardingToShow as keyof typeof CONTROLS | null;
  // The flag that was last announced. Comparing it with the current one empties the status element
  // as soon as the onboarding changes, so that the next title is a new change.
  const [shownFlag, setShownFlag] = useState<typeof flag>(null);
  return (
    <>
      <div className="zrv-onboarding-title" role="status">
        {flag && flag === shownFlag && t(flag)}
      </div>
      {flag && <Explanation key={flag} flag={flag} onShown={setShownFlag} />}
    </>
  );
});

function Explanation({ flag, onShown }: { flag: keyof typeof CONTROLS; onShown(flag: keyof typeof CONTROLS): void }) {
  // The snapshot is the element itself, so a resize only causes a render if another control, or
  // none, is found.
  const anchor = useSyncExternalStore(followWidth, () => findControl(flag));
  const isShown = anchor !== undefined;
  useEffect(() => {
    // While the control is hidden, the onboarding isn't recorded as shown and can still appear
    // later. The effect depends on `isShown` instead of the anchor, so a move to another control
    // doesn't restart the timer.
    if (!isShown) return;
    void onboardingsService.markAsShown(flag);
    if (flag === OPT_OUT_FLAG) optOutOnboarding.handleShown();
    return startTimer(() => onShown(flag), ANNOUNCING_DELAY);
  }, [flag, isShown, onShown]);
  if (!anchor) return null;
  const { detailsLink, otherEditorLink } = appSettings().services?.onboardings ?? {};
  const subtitle = (
    <>
      {t(`${flag}_text`)}
      {flag === OPT_OUT_FLAG && (
        <>
          <OutsideLink address={detailsLink} text={t("details")} onClick={() => optOutOnboarding.count("Check_info")} />
          <OutsideLink
            address={otherEditorLink}
            text={t("other_editor")}
            onClick={() => optOutOnboarding.count("Change_editor")}
          />
        </>
      )}
    </>
  );
  const close = (wasUnderstood: boolean) => {
    // Must be read before closing, because the focused element disappears with the popover. Focus
    // returns to the document only if it was inside, so a user working elsewhere isn't
    // interrupted.
    const hadFocus = document.activeElement?.closest("[data-testid=onboarding]");
    onboardingsService.closeOnboarding();
    if (flag === OPT_OUT_FLAG) optOutOnboarding.handleClosed(wasUnderstood);
    if (hadFocus) documentFocus.focus();
  };
  return (
    <OnboardingPopover
      items={[{ title: t(flag), subtitle }]}
      anchor={anchor}
      isModal={false}
      onClose={close}
      attributes={{ "data-region": Region.Onboarding }}
      testId="onboarding"
    />
  );
}

function OutsideLink({ address, text, onClick }: { address: string | undefined; text: string; onClick(): void }) {
  // Without a usable address, neither the link nor its text is rendered.
  const href = parseWebUrl(address);
  return (
    href && (
      <>
        {" "}
        <Link href={href} target="_blank" rel="noopener noreferrer" onClick={onClick}>
          {text}
        </Link>
      </>
    )
  );
}

/** In a narrow window a control may be hidden, and reappear when the window is resized. */
function findControl(flag: keyof typeof CONTROLS): Element | undefined {
  // Splitting the list makes the order of the selectors count, while a single query would return
  // document order. The picture onboarding thus prefers the toolbar's `insertPicture` and falls
  // back to the `insert` menu if that is hidden.
  return CONTROLS[flag]
    .split(", ")
    .flatMap((selector) => [...document.querySelectorAll(selector)])
    .find((control) => control.checkVisibility());
}

function followWidth(onChange: () => void): () => void {
  window.addEventListener("resize", onChange);
  return () => window.removeEventListener("resize", onChange);
}
