/*
 * Turns the state of the update store into what the user sees. The offer follows the visible
 * snapshot and is a banner or, if the update blocks further work, a dialog. The outcome follows
 * the full snapshot and becomes a toast, so it renders nothing itself.
 */
import { Alert, Modal, ModalFrame, Typography, toastStore } from "@zorvy/design-system";
import { desktopUpdateNoticeStore as store } from "@zorvy/desktop-ipc";
import { observer } from "@zorvy/signals/react";
import { type ReactNode, useEffect, useState } from "react";
import { whenTypingPauses } from "../input/whenTypingPauses.ts";
import { t } from "./messages.ts";

/** The notices about updates of the application in every window. */
export const UpdateNotices = observer(() => (
  <>
    <Offer />
    <Outcome />
  </>
));

const Offer = observer(() => {
  const { visibleSnapshot: shown, criticalUpdateState } = store;
  if (shown.kind === "idle") return null;
  const { version } = shown;
  // The installation has begun and there is nothing left to choose, so this banner has no buttons.
  if (shown.kind === "installing") {
    const [title, subtitle] = [t("installing", { version }), t("installing_hint")];
    return <Alert isBanner tone="info" title={title} subtitle={subtitle} testId="update-installing" />;
  }
  // This only changes wording, tone and test ids. Whether the user can go on working depends on
  // `blocksInteraction`.
  const isCritical = criticalUpdateState !== "none";
  const text = t(isCritical ? "critical_update_install" : "install");
  const install = { text, isDisabled: !shown.canInstall, onClick: () => void store.install() };
  if (shown.blocksInteraction) {
    return (
      <AtPause>
        <Modal>
          <ModalFrame
            title={t("required_title")}
            buttons={[{ ...install, view: "brand", testId: "update-install" }]}
            testId="update-required"
          >
            <Typography as="p">{t("restart", { version })}</Typography>
          </ModalFrame>
        </Modal>
      </AtPause>
    );
  }
  // A mandatory update has no "Later" button, even if it isn't critical.
  return (
    <Alert
      isBanner
      tone={isCritical ? "warning" : "info"}
      title={t(isCritical ? "critical_update" : "ready")}
      subtitle={t("restart", { version })}
      actions={[
        { ...install, testId: isCritical ? "desktop-update-critical-install" : "update-install" },
        ...(shown.mandatory ? [] : [{ text: t("later"), onClick: store.dismissReady, testId: "update-later" }]),
      ]}
      testId="update-ready"
    />
  );
});

/** Delays a dialog that the user hasn't requested until typing pauses. */
function AtPause({ children }: { children: ReactNode }) {
  const [isPause, setPause] = useState(false);
  // Waits once per mounting, so the dialog stays once it is shown, even if typing resumes. `void`
  // keeps the promise from being returned, as React expects an effect to return nothing or a
  // cleanup function.
  useEffect(() => void whenTypingPauses().then(() => setPause(true)), []);
  return isPause && children;
}

/** Shows the result of an update once, and confirms that, so that other windows don't repeat it. */
const Outcome = observer(() => {
  const { outcome } = store.snapshot;
  useEffect(() => {
    if (!outcome) return;
    const { kind, notificationId: id } = outcome;
    // The notice of a failure has no time limit, so it isn't missed by a user who is away.
    toastStore.create(
      kind === "installed"
        ? { id, feedback: "success", title: t("installed", { version: outcome.version }) }
        : { id, feedback: "warning", title: t("failed_title"), children: t("failed"), timeout: Infinity },
    );
    // Uses the id of the outcome that was just shown, so the confirmation can't refer to a later
    // one.
    void store.acknowledgeOutcome(id);
  }, [outcome]);
  return null;
});
