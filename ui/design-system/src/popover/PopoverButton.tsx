import { type ComponentProps, cloneElement, type ReactElement, type ReactNode, Suspense, useState } from "react";
import { Popover, type PopoverProps } from "./Popover.tsx";

export interface PopoverButtonProps extends Pick<PopoverProps, "label" | "placement" | "className" | "testId"> {
  /** A button of the design system. */
  trigger: ReactElement<ComponentProps<"button">>;
  /** Called only while the panel is open. May return a lazy component. */
  children(close: () => void): ReactNode;
}

/** A button that opens and closes a panel below it. For a list of commands use `DropdownMenu`. */
export function PopoverButton({ trigger, children, ...popover }: PopoverButtonProps) {
  const [anchor, setAnchor] = useState<Element>();
  const close = () => setAnchor(undefined);
  return (
    <>
      {cloneElement(trigger, {
        "aria-haspopup": "dialog",
        "aria-expanded": anchor !== undefined,
        onClick: (event) => setAnchor(anchor ? undefined : event.currentTarget),
      })}
      {anchor && (
        <Suspense>
          <Popover {...popover} isOpen needsSelection anchor={anchor} onOpenChange={close}>
            {children(close)}
          </Popover>
        </Suspense>
      )}
    </>
  );
}
