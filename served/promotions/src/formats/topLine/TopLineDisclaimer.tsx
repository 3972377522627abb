/*
 * Renders the advertisement label as a button, with a popup for the details attached to it. Mouse
 * and focus events set one shared flag, which alone controls the popup. The details are also the
 * button's description, so screen readers get them while the popup is closed.
 */
import { useContext, useRef, useState } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import { AD_FOR_DISCLAIMER, useCommonText } from "../../content/texts.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Link } from "../../kit/Link.tsx";
import { Popup } from "../../kit/Popup.tsx";
import { Text } from "../../kit/Text.tsx";
import { useDisclaimerText } from "../disclaimer/useDisclaimerText.ts";

/** Marks the bar as an advertisement. Hovering or focusing the label shows the details. */
export function TopLineDisclaimer({ erid }: { erid: string | undefined }) {
  // The popup gets the dark or the light theme according to isDark, not the theme value that the
  // other formats put on their root.
  const { isDark, darkTheme, lightTheme } = useContext(ThemeContext);
  const label = useCommonText(AD_FOR_DISCLAIMER);
  const details = useDisclaimerText(erid);
  // The popup is positioned by this element, which Link hands over through innerRef.
  const words = useRef<HTMLElement>(null);
  // The last event wins: if the mouse leaves while the label still has the focus, the details
  // close.
  const [isOpen, setOpen] = useState(false);
  const open = () => setOpen(true);
  const close = () => setOpen(false);
  return (
    <>
      <Link
        as="button"
        type="button"
        innerRef={words}
        className="promo-top-line-disclaimer"
        aria-description={details}
        data-test-id="promotopline-Disclaimer"
        onMouseEnter={open}
        onMouseLeave={close}
        onFocus={open}
        onBlur={close}
      >
        <Text typography="body-short-s">{label}</Text>
      </Link>
      <Popup
        visible={isOpen}
        anchor={words}
        direction={["bottom-start", "bottom", "bottom-end"]}
        className={cnTheme(isDark ? darkTheme : lightTheme)}
        data-test-id="promotopline-Disclaimer-Popup"
      >
        <Text typography="body-short-s" weight="medium">
          {details}
        </Text>
      </Popup>
    </>
  );
}
