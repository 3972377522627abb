import { Popover as Base } from "@base-ui/react/popover";
import { type CSSProperties, type KeyboardEvent, type ReactNode, useLayoutEffect } from "react";
import { classNames } from "../classNames.ts";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import { goRound } from "../layers/enterPlace.ts";
import { layerStack } from "../layers/LayerStack.ts";
import { type Anchor, type AnchorRect, isOnAnchor, type Placement, positioning } from "../layers/positioning.ts";
import { useFocusReturn, useKeyboard, useLayer } from "../layers/useLayer.ts";
import "./Popover.css";

export interface PopoverProps {
  isOpen: boolean;
  /** Called with false when it asks to be closed. */
  onOpenChange?(isOpen: boolean): void;
  anchor: Anchor;
  /** Its name for a screen reader. */
  label: string;
  placement?: Placement;
  /** The distance from the anchor, and the shift along it. */
  offset?: number;
  crossOffset?: number;
  /** What it stays inside, in place of the window: an element, or a part of the window. */
  boundary?: Element | Required<AnchorRect>;
  /** What it is rendered into, in place of the body. */
  scope?: HTMLElement;
  /** Whether a click or the focus elsewhere closes it; true unless said otherwise. Its anchor doesn't count. */
  closeOnInteractOutside?: boolean;
  isKeyboardDismissDisabled?: boolean;
  /** Whether it keeps the user from the page: from all of it, or only the keyboard. */
  isModal?: boolean | "trap-focus";
  /** Off for a pop-up at the caret, under which the user types on. */
  takesFocus?: boolean;
  /**
   * It has come by itself. Escape only closes it while it has the focus, and elsewhere goes to what the user is doing.
   */
  isUninvited?: boolean;
  /** What the user does in it is for what is selected in the document. Edits of other users wait for a moment. */
  countsOnPlace?: boolean;
  className?: string;
  style?: CSSProperties;
  testId?: string;
  children: ReactNode;
}

/** A panel that floats beside an element, a rectangle or a point. `PopoverButton` is one with its button. */
export function Popover(props: PopoverProps) {
  return props.isOpen ? <OpenPopover {...props} /> : null;
}

function OpenPopover(props: PopoverProps) {
  const { anchor, onOpenChange, placement = "bottom-start", offset = 4 } = props;
  const { closeOnInteractOutside = true, takesFocus = true, isUninvited = false, countsOnPlace = false } = props;
  const { isModal = false, isKeyboardDismissDisabled = false } = props;
  const keeper = useFocusReturn();
  const keyboard = useKeyboard();
  useLayer(!isUninvited, () => isKeyboardDismissDisabled || onOpenChange?.(false), { isModal: isModal !== false });
  useLayoutEffect(() => (countsOnPlace ? layerStack.countOnPlace() : undefined), [countsOnPlace]);

  const handleDismissal = (_: boolean, details: Base.Root.ChangeEventDetails) => {
    const { event } = details;
    const target = event instanceof FocusEvent ? event.relatedTarget : event.target;
    if (closeOnInteractOutside && !isOnAnchor(anchor, target)) onOpenChange?.(false);
    else details.cancel();
  };

  // The library lets it stay open over the document when a key leads there from it, and hide what is typed then.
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
      <Base.Portal container={props.scope} onKeyDown={goRound}>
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
            onKeyDown={isUninvited ? closeOnEscape : undefined}
          >
            <ToolbarContext value={false}>{props.children}</ToolbarContext>
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
