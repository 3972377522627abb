/*
 * Explains why the editor can't be used, and offers to reload the page or copy an error code. The
 * state in `appStore` gives two independent values: the kind of failure, which selects the icon
 * and both texts, and the reason, which goes into the code. The button hands that code to the
 * copying action through `actionTable`. The screen has its own `Toaster`, because it stands in
 * place of the editor and still has to confirm the copying.
 */
import { DocumentKind } from "@zorvy/constants";
import { Button, Icon, Toaster, Typography, toastStore } from "@zorvy/design-system";
import { logger } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import type { Action } from "../actions/Action.ts";
import { actionTable } from "../actions/ActionTable.ts";
import { appStore, DeadlockReason } from "../app/AppStore.ts";
import { documentHost } from "../host/DocumentHost.ts";
import { t } from "./messages.ts";
import "./ErrorScreen.css";

const copyErrorCode: Action<string> = {
  name: "copyErrorCode",
  label: t("copy_error_code"),
  needsNoDocument: true,
  tallyoPath: { Canvas: ["Error_screen", "Copy_error_code", "Button"] },
  async run(code) {
    try {
      await navigator.clipboard.writeText(code);
      const title = t("error_code_copied");
      toastStore.create({ id: "error-code-copied-toast", feedback: "success", title, timeout: 2000 });
    } catch (error) {
      logger.error("Failed to copy error code", "ui", { error });
    }
  },
};

/** Replaces the whole editor if the document can't be loaded, or the editor can't continue. */
export const ErrorScreen = observer(() => {
  const type = appStore.startingScreenLoadingType;
  // A kind of opening failure no longer applies once the document is loaded, and "loading" is no
  // failure at all; both become "stopped". Otherwise the type itself is the message key, so
  // "broken" shows `broken_title` and `broken`.
  const kind = appStore.isDocumentLoaded || type === "loading" ? "stopped" : type;
  // An initialization error takes precedence. Otherwise, indexing the enum by its value gives the
  // name of the reason, so a spreadsheet with no known reason gets "SE-DEFAULT".
  const reason = appStore.initError ?? DeadlockReason[appStore.deadlockReason ?? DeadlockReason.DEFAULT];
  const code = `${documentHost.kind === DocumentKind.XLS ? "SE" : "DE"}-${reason}`;
  return (
    <main className="zrv-starting-screen zrv-error-screen" data-testid="error-screen" data-kind={kind}>
      <Icon name={kind === "passworded" ? "lock" : "warning"} size="lg" />
      <Typography as="h1" typography="heading-lg">
        {t(`${kind}_title`)}
      </Typography>
      <Typography as="p" color="secondary" role="alert">
        {t(kind)}
      </Typography>
      <Typography as="p" color="secondary" typography="body-sm-regular" testId="error-code">
        {t("error_code", { code })}
      </Typography>
      <div className="zrv-error-buttons">
        <Button view="brand" autoFocus onClick={() => location.reload()}>
          {t("retry")}
        </Button>
        <Button data-action={copyErrorCode.name} onClick={() => actionTable.run(copyErrorCode, "Canvas", code)}>
          {t("copy_error_code")}
        </Button>
      </div>
      <Toaster />
    </main>
  );
});
