import { type ReactNode, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import type { Anchor, Placement } from "../layers/positioning.ts";
import { t } from "../messages.ts";
import { Popover } from "../popover/Popover.tsx";
import "./OnboardingPopover.css";

export interface OnboardingStep {
  title: string;
  subtitle: ReactNode;
  /** Stands above the text, as a picture. */
  topSlot?: ReactNode;
}

export interface OnboardingPopoverProps {
  items: readonly OnboardingStep[];
  /** The control that it explains. */
  anchor: Anchor;
  placement?: Placement;
  /** The user has read it to its end, or sends it away. */
  onClose(wasUnderstood: boolean): void;
  /** Called with the step that the user leaves by "next". */
  onNextClick?(step: number): void;
  /** Attributes of its element. */
  attributes?: Readonly<Record<`data-${string}`, string | number>>;
  testId?: string;
}

/** Explains something in a few steps, beside a control. The user works on meanwhile: it never takes the focus, nor a key. */
export function OnboardingPopover(props: OnboardingPopoverProps) {
  const { items, anchor, placement = "bottom-start", onClose, onNextClick, attributes } = props;
  const [current, setCurrent] = useState(0);
  const isLast = current === items.length - 1;
  const dismiss = () => onClose(false);
  const goOn = () => {
    if (isLast) return onClose(true);
    setCurrent(current + 1);
    onNextClick?.(current);
  };
  return (
    <Popover
      isOpen
      onOpenChange={dismiss}
      anchor={anchor}
      placement={placement}
      offset={8}
      label={items[0]!.title}
      closeOnInteractOutside={false}
      takesFocus={false}
      isUninvited
      className="tessel-onboarding"
      testId={props.testId ?? "tessel-onboarding-popover"}
    >
      <div {...attributes}>
        {items[current]!.topSlot}
        {/* All steps share one place, which is as high as the longest: so the buttons stay where they are. */}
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
          {current > 0 && <Button onClick={() => setCurrent(current - 1)}>{t("back")}</Button>}
          <Button view="brand" onClick={goOn}>
            {isLast ? t("understood") : t("next")}
          </Button>
        </div>
        <IconButton size="sm" icon="close" label={t("close")} onClick={dismiss} />
      </div>
    </Popover>
  );
}
