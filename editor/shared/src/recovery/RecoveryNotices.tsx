/*
 * Shows the state of the shared recovery store as two banners and a dialog, and has typing led to
 * the choice while they are mounted. The banners observe the store and render nothing when they
 * have nothing to tell. Their buttons and close handlers call the store or the save action, and
 * the changed state renders them anew.
 */
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { AlertView } from "../controls/AlertView.tsx";
import { desktopActions } from "../desktop/DesktopActions.ts";
import { fileRecoveryChoiceStore as store } from "./FileRecoveryChoiceStore.ts";
import { formatVersionTimes, t } from "./messages.ts";
import { RecoveryChoiceDialog } from "./RecoveryChoiceDialog.tsx";
import { redirectTypingToChoice } from "./redirectTypingToChoice.ts";

/** The banners and the dialog for recovery copies. */
export function RecoveryNotices() {
  // The empty dependency list starts the redirection once per mount, and the abort on unmounting
  // is its signal to end.
  useEffect(() => {
    const ended = new AbortController();
    redirectTypingToChoice(ended.signal);
    return () => ended.abort();
  }, []);
  return (
    <>
      <CopyBanner />
      <FailureBanner />
      <RecoveryChoiceDialog />
    </>
  );
}

/**
 * As a function, this looks up its label during rendering and not when the module loads.
 */
const saveAction = () => ({ text: t("save"), onClick: () => desktopActions.save() });

const CopyBanner = observer(() => {
  const { document, documentVisible } = store;
  if (!document || !documentVisible) return null;
  const { kind } = document;
  const values = formatVersionTimes(document);
  const choose = { text: t("choose"), testId: "recovery-choose", onClick: () => store.requestChoice() };
  // The kind also names the messages: "pending" takes its texts from `pending_title` and
  // `pending`, so a new kind needs both keys.
  return (
    <AlertView
      tone={kind === "pending" ? "warning" : "info"}
      title={t(`${kind}_title`, values)}
      subtitle={t(kind, values)}
      actions={[kind === "pending" ? choose : saveAction()]}
      onClose={store.dismissDocument}
      testId={`recovery-${kind}`}
    />
  );
});

const FailureBanner = observer(() => {
  const { kind } = store.status;
  // A dismissed warning stays hidden until `apply` receives another kind of failure.
  if (kind === "ready" || !store.warningVisible) return null;
  return (
    <AlertView
      tone="warning"
      title={t("failing_title")}
      subtitle={t(kind)}
      actions={[saveAction()]}
      onClose={store.dismissWarning}
      testId={`recovery-${kind}`}
    />
  );
});
