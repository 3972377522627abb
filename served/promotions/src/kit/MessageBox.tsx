/*
 * Builds a message box from a backdrop, the content, a row of buttons and a corner element, and
 * can place it next to an anchor. `MessageBox` only draws. `PositionedMessage` divides its props
 * between the popup, which determines the position, and the box inside it. The popup hands back a
 * ref for the tail, which connects the two. `Corner` and `Wrapper` are building blocks that
 * callers pass in as parts of a message.
 */
import type { CloseHandler } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import type { ComponentProps, ComponentType, ReactNode, Ref } from "react";
import { blockClass } from "./blockClass.ts";
import { Popup, type PopupProps } from "./Popup.tsx";
import { Registry } from "./registry/Registry.ts";
import { useRegistry, withRegistry } from "./registry/withRegistry.ts";
import "./MessageBox.css";

const { t } = createMessages({ close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" } });

/**
 * Both tails stand on the bottom edge of their `viewBox` and point up. The tip of "default" is at
 * y = 11 of 20, that of "rounded" at y = 16 of 24.
 */
const TAILS = {
  default: { viewBox: "0 0 20 20", path: "M20 20H0c5 0 7.949-3.872 10-9 2.051 5.128 5 9 10 9z" },
  rounded: { viewBox: "0 0 24 24", path: "M12 16c3 0 6 8 12 8H0c6 0 9-8 12-8z" },
};
const CROSS =
  "M8 0a8 8 0 0 0-8 8 8 8 0 0 0 8 8 8 8 0 0 0 8-8 8 8 0 0 0-8-8zM4.995 3.934L8 6.94l3.005-3.005 1.06 1.061L9.06 8l3.006 3.005-1.061 1.06L8 9.062l-3.005 3.005-1.06-1.061L6.938 8 3.934 4.995l1.06-1.06z";

export interface MessageBoxProps extends ComponentProps<"div"> {
  /** The buttons below the message. */
  actions?: ReactNode;
  /** A background picture. */
  background?: ReactNode;
  /**
   * Rendered last and outside of the content, for example a `Corner`.
   */
  corner?: ReactNode;
  hasTail?: boolean;
  tailType?: keyof typeof TAILS;
  /**
   * Lets the code that positions the box find its tail. It is attached only if `hasTail` is set.
   */
  tailRef?: Ref<SVGSVGElement>;
  onClose?: CloseHandler | undefined;
  /** Whether to show a close button if `onClose` is set. The default is `true`. */
  hasClose?: boolean;
  /** The accessible name of the close button. */
  closeText?: string;
  layout?: "plain" | "functional";
  opaque?: boolean;
  size?: "l" | "m" | "s";
  view?: "default" | "inverse" | "promo";
}

/** A message in a box. `--custom-bg-color` sets its background. */
export function MessageBox(props: MessageBoxProps) {
  // Whatever isn't taken out in these three steps ends up in `rest`, and so as an attribute of the
  // outer `<div>`. A new prop of the box has to be added here too.
  const { actions, background, corner, hasTail, tailType = "default", tailRef, onClose, ...others } = props;
  const { hasClose = true, closeText = t("close"), layout = "plain", opaque, size, view, ...box } = others;
  const { className, children, ...rest } = box;
  // Without `onClose` there is nothing to call, so `hasClose` alone shows no button. The modifier
  // `hasClose` in the class follows this result and not the prop.
  const isClosable = hasClose && onClose !== undefined;
  const tail = TAILS[tailType];
  return (
    <div
      {...rest}
      className={blockClass("MessageBox", { opaque, layout, hasClose: isClosable, size, view }, className)}
    >
      <div className="MessageBox-Backdrop">
        {hasTail && (
          <svg ref={tailRef} className="MessageBox-Tail" viewBox={tail.viewBox} aria-hidden>
            <path d={tail.path} />
          </svg>
        )}
        {background && <div className="MessageBox-Background">{background}</div>}
      </div>
      <div className="MessageBox-Content">
        {children}
        {isClosable && (
          <button
            type="button"
            className="MessageBox-Close"
            aria-label={closeText}
            onClick={({ nativeEvent }) => onClose(nativeEvent, "click")}
          >
            <svg viewBox="0 0 16 16" fill="currentColor" aria-hidden>
              <path d={CROSS} />
            </svg>
          </button>
        )}
      </div>
      {actions && <div className="MessageBox-Buttons">{actions}</div>}
      {corner}
    </div>
  );
}

interface CornerProps {
  side: `${"bottom" | "top"}-${"left" | "right"}`;
  width: number;
  height?: number;
  children?: ReactNode;
}

/** An element at a corner of a message, a third of which is outside of the box. */
export function Corner({ side, width, height = width, children }: CornerProps) {
  const [vertical, horizontal] = side.split("-") as [string, string];
  // Negative distances push the element outwards, rounded down to whole pixels. With the side
  // "top-left", a width of 32 and a height of 20, `left` is -10 and `top` is -6.
  const place = { [horizontal]: -Math.floor(width / 3), [vertical]: -Math.floor(height / 3) };
  return (
    <span className="MessageBox-Corner" style={{ width, height, ...place }}>
      {children}
    </span>
  );
}

interface WrapperProps {
  align?: "left" | "center" | "right";
  /** Elements before and after the text, such as icons. */
  leading?: ReactNode;
  trailing?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** The text of a message, with optional elements next to it. */
export function Wrapper({ align = "left", leading, trailing, className, children }: WrapperProps) {
  return (
    <div className={blockClass("MessageBox-TextWrap", { align }, className)}>
      {leading && <div className="MessageBox-TextLeft">{leading}</div>}
      {children && <div className="MessageBox-Text">{children}</div>}
      {trailing && <div className="MessageBox-TextRight">{trailing}</div>}
    </div>
  );
}

/**
 * The props that go to the popup unchanged. One that is added here must also be taken out of the
 * props in `PositionedMessage`, or it would land on the `<div>` of the box.
 */
type Placing = "visible" | "keepMounted" | "anchor" | "boundary" | "direction" | "modifiers" | "motionless" | "scope";
export interface MessageBoxPopupProps
  extends Omit<MessageBoxProps, "tailRef">,
    Pick<PopupProps, Placing | "offset" | "tailOffset" | "marginThreshold" | "zIndex"> {}

/** A message box with a tail that points at an element. */
export const MessageBoxPopup: ComponentType<MessageBoxPopupProps> = withRegistry(
  new Registry({ id: "MessageBox" }).set("Popup", Popup),
)(PositionedMessage);

/**
 * Has to be a function declaration: `MessageBoxPopup` above uses it while the module is still
 * loading, when a `const` down here would not be initialised yet.
 */
function PositionedMessage(props: MessageBoxPopupProps) {
  const { visible, keepMounted, anchor, boundary, direction, modifiers, motionless, scope, ...others } = props;
  const { offset, tailOffset, marginThreshold, zIndex, ...box } = others;
  const { Popup: Box } = useRegistry("MessageBox");
  const place = { visible, keepMounted, anchor, boundary, direction, modifiers, motionless, scope };
  // Leaves out props that weren't given instead of passing them on as `undefined`. Other falsy
  // values remain: of `visible: false`, `zIndex: 0` and `offset: undefined`, only `offset` is
  // dropped.
  const given = Object.entries({ ...place, offset, tailOffset, marginThreshold, zIndex }).filter(
    ([, value]) => value !== undefined,
  );
  // `hasTail` stays in `box`, so the popup draws no tail of its own and positions the one of the
  // message through `tailRef`. `onClose` goes to both, as the popup and the close button can each
  // end the message.
  return (
    <Box {...Object.fromEntries(given)} onClose={box.onClose} nonvisual className="MessageBoxPopup">
      {(tailRef: Ref<SVGSVGElement>) => <MessageBox {...box} tailRef={tailRef} />}
    </Box>
  );
}
