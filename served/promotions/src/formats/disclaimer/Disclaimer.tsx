/*
 * Shows a short label and an info button, whose popup holds the legal text. A single state,
 * `isOpen`, drives the popup, but the environment decides what changes it: the pointer and the
 * focus on a desktop, or clicks on a touch platform. With touch, the popup also reports touches
 * through `handleTouchElsewhere`, which has to ignore the first one after opening.
 */
import { classNames, Icon } from "@zorvy/design-system";
import { type MouseEvent, useContext, useRef, useState } from "react";
import { EnvironmentContext, ThemeContext } from "../../content/contexts.ts";
import { AD_FOR_DISCLAIMER, useCommonText } from "../../content/texts.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { type Direction, Popup } from "../../kit/Popup.tsx";
import { Text } from "../../kit/Text.tsx";
import type { PromoFormat } from "../../records/Promo.ts";
import { useDisclaimerText } from "./useDisclaimerText.ts";
import "./disclaimer.css";

export interface DisclaimerProps {
  /** Used in the test ids. */
  promoFormat: PromoFormat;
  /**
   * Without it, or if it is empty, the details end before the "erid:" part.
   */
  erid: string | undefined;
  popupDirection: readonly Direction[];
  className?: string;
}

/** Marks a promotion as an advertisement. Hovering, focusing or touching the icon shows the details. */
export function Disclaimer({ promoFormat, erid, popupDirection, className }: DisclaimerProps) {
  const label = useCommonText(AD_FOR_DISCLAIMER);
  // Also the accessible name of the button, so that screen readers get the details without the
  // popup being open.
  const details = useDisclaimerText(erid);
  const isTouch = useContext(EnvironmentContext).platform === "touch";
  const { darkTheme } = useContext(ThemeContext);
  const sign = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  /**
   * Whether the popup has just been opened by a touch. The first touch elsewhere doesn't close it then, because users
   * often touch twice.
   */
  const isFresh = useRef(false);

  const open = () => setOpen(true);
  const close = () => setOpen(false);
  // Used with touch only. Stopping the event keeps a click on the icon from also reaching the
  // click handlers of the elements around it.
  const toggle = (event: MouseEvent) => {
    event.stopPropagation();
    // True if this click opens the popup, false if it closes it. Both lines read the `isOpen` of
    // the same render, so they agree.
    isFresh.current = !isOpen;
    setOpen(!isOpen);
  };
  // Serves touches on the popup as well as outside it. After opening, `isFresh` is true: the first
  // touch only clears it, and the second one closes the popup.
  const handleTouchElsewhere = () => {
    if (!isFresh.current) close();
    isFresh.current = false;
  };

  return (
    <div className={classNames("promo-disclaimer", className)} data-test-id={`promo${promoFormat}-Disclaimer`}>
      <Text typography="body-short-s">{label}</Text>
      <button
        type="button"
        ref={sign}
        aria-label={details}
        {...(isTouch ? { onClick: toggle } : { onMouseEnter: open, onMouseLeave: close, onFocus: open, onBlur: close })}
      >
        <Icon name="info" />
      </button>
      <Popup
        visible={isOpen}
        anchor={sign}
        direction={popupDirection}
        onClose={isTouch ? handleTouchElsewhere : undefined}
        onClick={isTouch ? handleTouchElsewhere : undefined}
        className={cnTheme(darkTheme)}
        data-test-id={`promo${promoFormat}-Disclaimer-Popup`}
      >
        <Text typography="body-short-s" weight="medium">
          {details}
        </Text>
      </Popup>
    </div>
  );
}
