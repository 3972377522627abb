/*
 * Shows the disclaimer text for an `erid` as one short line, in the dark theme's colours whatever
 * theme the page has.
 */
import { classNames } from "@zorvy/design-system";
import { useContext } from "react";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Text } from "../../kit/Text.tsx";
import { ThemeContext } from "../../renderer/contexts.ts";
import { useDisclaimerText } from "./useDisclaimerText.ts";
import "./disclaimer.css";

/** Marks an advertisement that darkens the page, below it. */
export function DisclaimerLine({ erid }: { erid?: string | undefined }) {
  // This is the context's theme, not the constant in cnTheme.ts. If it's undefined, `cnTheme` uses
  // an empty theme.
  const { darkTheme } = useContext(ThemeContext);
  return (
    <div className={classNames("promo-disclaimer-line", cnTheme(darkTheme))}>
      <Text typography="body-short-s" weight="medium">
        {useDisclaimerText(erid)}
      </Text>
    </div>
  );
}
