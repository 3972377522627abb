/*
 * Shows the legal text of an advertisement as a permanent line, without the icon and popup of
 * `Disclaimer`.
 */
import { classNames } from "@zorvy/design-system";
import { useContext } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Text } from "../../kit/Text.tsx";
import { useDisclaimerText } from "./useDisclaimerText.ts";
import "./disclaimer.css";

/** Marks a promotion with a backdrop as an advertisement, below the promotion. */
export function DisclaimerLine({ erid }: { erid?: string | undefined }) {
  // Both hooks are called within the markup, so neither may end up behind a condition.
  return (
    <div className={classNames("promo-disclaimer-line", cnTheme(useContext(ThemeContext).darkTheme))}>
      <Text typography="body-short-s" weight="medium">
        {useDisclaimerText(erid)}
      </Text>
    </div>
  );
}
