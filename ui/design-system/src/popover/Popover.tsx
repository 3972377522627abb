import { Popover as Base } from "@base-ui/react/popover";
import { type CSSProperties, type KeyboardEvent, type ReactNode, useLayoutEffect } from "react";
import { classNames } from "../classNames.ts";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import { wrapTabFocus } from "../layers/focusRegion.ts";
import { layerStack } from "../layers/LayerStack.ts";
import { type Anchor, type AnchorRect, isOnAnchor, type Placement, positioning } from "../layers/positioning.ts";
import { useFocusReturn, useInitialFocus, useLayer } from "../layers/useLayer.ts";
import "./Popover.css";

export interface PopoverProps {
  isOpen: boolean;
  /** Called with `false` when the popover should close. */
  onOpenChange?(isOpen: boolean): void;
  anchor: Anchor;
  /** The accessible name. */
  label: string;
  placement?: Placement;
  /** Distance from the anchor, and shift along its edge. */
  offset?: number;
  crossOffset?: number;
  /** The area that must contain the popover, if it isn't the window: an element or a rectangle. */
  boundary?: Element | Required<AnchorRect>;
  /** The parent element. Default: the body. */
  scope?: HTMLElement;
  /** Whether a click or focus outside closes the popover, except for its anchor. Default: `true`. */
  closeOnInteractOutside?: boolean;
  isKeyboardDismissDisabled?: boolean;
  /**
   * Whether the user can't use the rest of the page: not at all (`true`), or only not with the keyboard ("trap-focus").
   */
  isModal?: boolean | "trap-focus";
  /** `false` for a popover at the caret, which doesn't interrupt typing. */
  takesFocus?: boolean;
  /** Whether the popover has opened without a user action. Escape then only closes it if it has the focus. */
  isUnrequested?: boolean;
  /**
   * Whether actions in the popover apply to the selection of the document. Edits of other users are then delayed for a
   * moment.
   */
  needsSelection?: boolean;
  className?: string;
  style?: CSSProperties;
  testId?: string;
  children: ReactNode;
}

/** A panel next to an element, a rectangle or a point. `PopoverButton` combines it with a button. */
export function Popover(props: PopoverProps) {
  return props.isOpen ? <OpenPopover {...props} /> : null;
}

function OpenPopover(props: PopoverProps) {
  const { anchor, onOpenChange, placement = "bottom-start", offset = 4 } = props;
  const { closeOnInteractOutside = true, takesFocus = true, isUnrequested = false, needsSelection = false } = props;
  const { isModal = false, isKeyboardDismissDisabled = false } = props;
  const keeper = useFocusReturn();
  const keyboard = useInitialFocus();
  useLayer(!isUnrequested, () => isKeyboardDismissDisabled || onOpenChange?.(false), { isModal: isModal !== false });
  useLayoutEffect(() => (needsSelection ? layerStack.requireSelection() : undefined), [needsSelection]);

  const handleDismissal = (_: boolean, details: Base.Root.ChangeEventDetails) => {
    const { event } = details;
    const target = event instanceof FocusEvent ? event.relatedTarget : event.target;
    if (closeOnInteractOutside && !isOnAnchor(anchor, target)) onOpenChange?.(false);
    else details.cancel();
  };

  // If a key returns the focus to the document, the library would keep the popover open, so that it covers the typed
  // text.
  const closeBehindUser = ({ relatedTarget }: { relatedTarget: EventTarget | null }) => {
    const isLeft = takesFocus && closeOnInteractOutside && keeper.isOpener(relatedTarget);
    if (isLeft && !isOnAnchor(anchor, relatedTarget)) onOpenChange?.(false);
  };

  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || isKeyboardDismissDisabled) return;
    event.preventDefault();
    event.stopPropagation();
    onOpenChange?.(false);
  };

  return (
    <Base.Root open modal={isModal} onOpenChange={handleDismissal}>
      <Base.Portal container={props.scope} onKeyDown={wrapTabFocus}>
        <Base.Positioner
          {...positioning(placement, offset, anchor)}
          alignOffset={props.crossOffset}
          collisionBoundary={props.boundary}
        >
          <Base.Popup
            ref={takesFocus ? keyboard : undefined}
            className={classNames("tessel-floating tessel-popover", props.className)}
            style={props.style}
            aria-label={props.label}
            data-testid={props.testId}
            initialFocus={false}
            finalFocus={false}
            onBlur={closeBehindUser}
            onKeyDown={isUnrequested ? closeOnEscape : undefined}
          >
            <ToolbarContext value={false}>{props.children}</ToolbarContext>
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
