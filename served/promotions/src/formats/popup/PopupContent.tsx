/*
 * Lays out the graphics, texts, form fields and buttons of a popup, and keeps no state. PopupPromo
 * and MultistepPopupPromo work out the texts and click handlers and pass them in. An empty title,
 * description or second button text leaves out its element, but the main button is rendered in any
 * case.
 */
import type { LeadForm } from "../../content/useLeadForm.ts";
import { Button, type ButtonProps } from "../../kit/button/Button.tsx";
import { Text } from "../../kit/Text.tsx";
import { LeadFields } from "../form/LeadFields.tsx";
import { GraphicsWrapper, type GraphicsWrapperProps } from "../graphics/GraphicsWrapper.tsx";

export interface PopupButton {
  text: string;
  /**
   * If undefined, the second button becomes "pseudo" and the main one "brand".
   */
  view: string | undefined;
  onClick: ButtonProps["onClick"];
}

export interface PopupContentProps extends Pick<GraphicsWrapperProps, "image" | "animation"> {
  title: string;
  description: string;
  /** Hidden if its text is empty. */
  secondButton: PopupButton;
  /**
   * With an empty text it is still there, but no longer takes the full width.
   */
  mainButton: PopupButton;
  /**
   * Only disables the main button while canSend is false. Sending is up to the caller, who must
   * pass the form's send as that button's onClick.
   */
  form?: LeadForm | undefined;
}

/** The contents of a popup, or of one of its steps. */
export function PopupContent(props: PopupContentProps) {
  const { image, animation, title, description, secondButton, mainButton, form } = props;
  return (
    <>
      <GraphicsWrapper image={image} animation={animation} className="promo-popup-graphics" />
      <div className="promo-popup-texts">
        {title && (
          <Text as="h2" typography="subheader-xl" weight="medium" align="center">
            {title}
          </Text>
        )}
        {description && (
          <Text as="p" typography="body-short-xl" align="center">
            {description}
          </Text>
        )}
        <LeadFields form={form} />
      </div>
      <div className="promo-popup-buttons">
        {secondButton.text && (
          <Button
            size="l"
            view={secondButton.view ?? "pseudo"}
            width="max"
            data-test-id="promopopup-CancelButton"
            onClick={secondButton.onClick}
          >
            {secondButton.text}
          </Button>
        )}
        <Button
          size="l"
          view={mainButton.view ?? "brand"}
          width={mainButton.text ? "max" : undefined}
          disabled={form && !form.canSend}
          data-test-id="promopopup-ActionButton"
          onClick={mainButton.onClick}
        >
          {mainButton.text}
        </Button>
      </div>
    </>
  );
}
