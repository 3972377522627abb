/*
 * Wraps the shared `Button` with a close icon and a translated name, and leaves the reaction to a
 * click to the caller through `onClick`.
 */
import { Icon } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { CLOSE_COMMON_TEXT, useCommonText } from "../content/texts.ts";
import { Button, type ButtonProps } from "../kit/button/Button.tsx";
import "./CloseButton.css";

const { t } = createMessages({ close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" } });

interface CloseButtonProps extends Pick<ButtonProps, "size" | "view" | "onClick"> {
  testId: string;
  iconSize?: "xs" | "sm" | "lg";
}

/** The close button in the upper right corner of a promotion. */
export function CloseButton({ testId, iconSize = "lg", size = "l", view = "clear", onClick }: CloseButtonProps) {
  // The button shows only an icon, so this is its accessible name. An empty common text also falls
  // back to the translation.
  const name = useCommonText(CLOSE_COMMON_TEXT) || t("close");
  return (
    <Button
      className="promo-close"
      size={size}
      view={view}
      icon={() => <Icon name="close" size={iconSize} />}
      aria-label={name}
      data-test-id={testId}
      onClick={onClick}
    />
  );
}
