import { Popover as Base } from "@base-ui/react/popover";
import { type ReactNode, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import { classNames } from "../classNames.ts";
import type { Anchor, Placement } from "../layers/positioning.ts";
import { t } from "../messages.ts";
import { Popover } from "../popover/Popover.tsx";
import "./OnboardingPopover.css";

export interface OnboardingStep {
  title: string;
  subtitle: ReactNode;
  /** Content above the text, such as a picture. */
  topSlot?: ReactNode;
}

export interface OnboardingPopoverProps {
  items: readonly OnboardingStep[];
  /** The control that the popover explains. */
  anchor: Anchor;
  placement?: Placement;
  /** Whether the user must respond first. Determines the defaults of the next four properties. */
  isModal?: boolean;
  preventInteractOutside?: boolean;
  closeOnInteractOutside?: boolean;
  autoFocus?: boolean;
  containFocus?: boolean;
  isKeyboardDismissDisabled?: boolean;
  /** Adds the class "ShiftOnSidebar", which leaves space for an open sidebar. */
  shiftOnSidebar?: boolean;
  /** Called when the user has finished the last step or dismissed the popover. */
  onClose(wasUnderstood: boolean): void;
  /** Called with the step that the user leaves with "next" or "back". */
  onNextClick?(step: number): void;
  onPrevClick?(step: number): void;
  onCloseClick?(): void;
  /** The texts and accessible names of the buttons. */
  buttonLabels?: Partial<Record<"previous" | "next" | "confirm", string>>;
  ariaLabels?: Partial<Record<"close" | "previous" | "next" | "confirm", string>>;
  /** Attributes of the root element. */
  attributes?: Readonly<Record<`data-${string}`, string | number>>;
  testId?: string;
}

/** An explanation in several steps next to a control. If it isn't modal, it takes neither the focus nor keys. */
export function OnboardingPopover(props: OnboardingPopoverProps) {
  const { items, anchor, placement = "bottom-start", isModal = true, onClose, attributes } = props;
  const { preventInteractOutside = isModal, closeOnInteractOutside = isModal, autoFocus = isModal } = props;
  const { containFocus = isModal, buttonLabels = {}, ariaLabels = {} } = props;
  const [current, setCurrent] = useState(0);
  const isLast = current === items.length - 1;
  const main = isLast ? "confirm" : "next";
  const advance = () => {
    if (isLast) return onClose(true);
    setCurrent(current + 1);
    props.onNextClick?.(current);
  };
  const goBack = () => {
    setCurrent(current - 1);
    props.onPrevClick?.(current);
  };
  return (
    <Popover
      isOpen
      onOpenChange={() => onClose(false)}
      anchor={anchor}
      placement={placement}
      offset={8}
      label={items[0]!.title}
      isModal={preventInteractOutside || (containFocus && "trap-focus")}
      closeOnInteractOutside={closeOnInteractOutside}
      isKeyboardDismissDisabled={props.isKeyboardDismissDisabled}
      takesFocus={autoFocus}
      isUnrequested={!isModal}
      className={classNames("tessel-onboarding", props.shiftOnSidebar && "ShiftOnSidebar")}
      testId={props.testId ?? "tessel-onboarding-popover"}
    >
      <div {...attributes}>
        {items[current]!.topSlot}
        <div className="tessel-onboarding-steps" aria-live="polite">
          {items.map(({ title, subtitle }, index) => (
            <div key={title} data-current={index === current} aria-hidden={index !== current}>
              <h2>{title}</h2>
              <p>{subtitle}</p>
            </div>
          ))}
        </div>
        <div className="tessel-onboarding-buttons">
          {items.length > 1 && (
            <span>
              {current + 1} / {items.length}
            </span>
          )}
          {current > 0 && (
            <Button aria-label={ariaLabels.previous} onClick={goBack}>
              {buttonLabels.previous ?? t("back")}
            </Button>
          )}
          <Button view="brand" aria-label={ariaLabels[main]} onClick={advance}>
            {buttonLabels[main] ?? t(isLast ? "understood" : "next")}
          </Button>
        </div>
        {/* The library only traps the focus if there is a close button. */}
        <Base.Close
          render={<IconButton size="sm" icon="close" label={ariaLabels.close ?? t("close")} />}
          onClick={(event) => {
            event.preventBaseUIHandler();
            props.onCloseClick?.();
            onClose(false);
          }}
        />
      </div>
    </Popover>
  );
}
