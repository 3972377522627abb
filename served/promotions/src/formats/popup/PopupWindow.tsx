/*
 * Provides the modal frame that popups with and without steps share: the background image, the
 * close button and the optional disclaimer line around the children. It keeps no open state.
 * Closing only calls back, and the dialog is visible for as long as the caller passes a true
 * isActive.
 */
import { classNames } from "@zorvy/design-system";
import { type ReactNode, useContext } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import { useBackground } from "../../content/pictures.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { Modal } from "../../kit/Modal.tsx";
import type { Promo } from "../../records/Promo.ts";
import { CloseButton } from "../CloseButton.tsx";
import { DisclaimerLine } from "../disclaimer/DisclaimerLine.tsx";
import "../background.css";
import "./popup.css";

export interface PopupWindowProps {
  promo: Promo;
  isActive: boolean | undefined;
  /** The accessible name. */
  title: string;
  /** The registration id of the advertisement. */
  erid?: string | undefined;
  /**
   * Joins the theme class on the Modal itself, not on the inner element.
   */
  className?: string;
  onClose(): void;
  /**
   * Kept apart from onClose so that the two can be reported differently: the cross as "Close
   * button / Click", Escape or a click beside the dialog as "Outside click or ESC keypress".
   */
  onCloseButtonClick(): void;
  children: ReactNode;
}

/** The modal dialog for a promotion. */
export function PopupWindow(props: PopupWindowProps) {
  const { theme } = useContext(ThemeContext);
  // An undefined isActive hides the dialog here, whereas a tooltip treats it as true.
  const { promo, isActive = false, title, erid, className, onClose, onCloseButtonClick, children } = props;
  const { image } = useBackground(promo.backgroundNames, promo.background);
  return (
    <Modal
      visible={isActive}
      theme="normal"
      zIndexGroupLevel={1}
      label={title}
      onClose={onClose}
      className={classNames(cnTheme(theme), className)}
      data-test-id="promopopup"
      data-promo-name={promo.name}
    >
      <div className="promo-popup">
        {image && <Image {...image} className="promo-background" />}
        {children}
        <CloseButton testId="promopopup-CloseButton" onClick={onCloseButtonClick} />
      </div>
      {promo.isDisclaimerVisible && <DisclaimerLine erid={erid} />}
    </Modal>
  );
}
