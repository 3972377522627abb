/*
 * Draws the warning button that folds and unfolds the persistent notices. It has no state of its
 * own and follows the toast store.
 */
import { ToolbarButton, toastStore } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import "./NoticesButton.css";

const { t } = createMessages({
  changed: {
    ru: "Ваши правки изменены",
    en: "Your edits were changed",
    tr: "Düzenlemeleriniz değişti",
    kk: "Өңдеулеріңіз өзгертілді",
  },
});

/** Expands or collapses the permanent notices. */
export const NoticesButton = observer(() => {
  // One persistent notice on display counts as expanded. The click passes this same value to
  // `setFolded`, so `true` folds them and `false` unfolds them.
  const isExpanded = toastStore.shown.some(({ isPersistent }) => isPersistent);
  return (
    <ToolbarButton
      className="zrv-notices-button"
      data-tone="warning"
      icon="warning"
      label={t("changed")}
      testId="lasting-notices"
      aria-expanded={isExpanded}
      onClick={() => toastStore.setFolded(isExpanded)}
    >
      {t("changed")}
    </ToolbarButton>
  );
});
