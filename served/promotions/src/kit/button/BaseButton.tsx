/*
 * Renders the element behind the kit's buttons and tracks whether it is being pressed. `render`
 * sorts the props: some become class names, ARIA attributes or content, some are dropped, and the
 * rest go to the element. The key and mouse handlers update the `pressed` state and then call the
 * caller's handler of the same name. Wrappers choose the element, the keys and further class names
 * through the props, so a prop that `render` no longer takes out would end up on the element.
 */
import {
  type ElementType,
  type FocusEvent,
  type HTMLAttributes,
  type KeyboardEvent,
  type MouseEvent,
  PureComponent,
  type ReactNode,
  type Ref,
} from "react";
import { classnames } from "../bem/classnames.ts";
import { cn } from "../bem/cn.ts";
import { mergeAllRefs } from "../registry/references.ts";
import { isKeyCode, Keys } from "./Keys.ts";
import "./Button.css";

export const cnButton = cn("Button2");

/** Renders an icon with these class names. */
export type IconProvider = (className: string) => ReactNode;
type KeyList = Parameters<typeof isKeyCode>[1];

export interface BaseButtonProps extends Omit<HTMLAttributes<HTMLElement>, "autoComplete"> {
  /** The element or component to render. */
  as?: ElementType;
  /**
   * Null leaves the attribute out, as for a link. Undefined gives "button", which keeps a button
   * in a form from submitting it.
   */
  type?: string | null;
  autoComplete?: string | null;
  /** The keys that press the button, and the keys whose default action is prevented. */
  pressKeys?: KeyList;
  prvntKeys?: KeyList;
  /** Whether the button is switched on. */
  checked?: boolean;
  /** Whether the action that the button has started is still running. The button is disabled until then. */
  progress?: boolean;
  /**
   * Sets `disabled` and `aria-disabled`, whereas `progress` sets `disabled` and `aria-busy`.
   */
  disabled?: boolean | undefined;
  icon?: IconProvider;
  iconLeft?: IconProvider;
  iconRight?: IconProvider;
  addonBefore?: ReactNode;
  addonAfter?: ReactNode;
  innerRef?: Ref<HTMLElement>;
  controlRef?: Ref<HTMLElement>;

  // Used by the wrappers.

  view?: string | undefined;
  size?: string;
  theme?: string;
  /**
   * Like `pin` and `width`, dropped by `render`, so a wrapper has to turn it into a class name
   * first.
   */
  baseline?: boolean;
  pin?: string;
  width?: string | undefined;
}

/** The design system's names for the views and themes of this kit. */
const VIEWS: Readonly<Record<string, string>> = {
  action: "brand",
  brand: "brand",
  clear: "flat",
  danger: "danger",
  link: "link",
  premium: "brand",
  websearch: "brand",
};

/** A button without modifiers. Components use `Button`, which is based on it. */
export class BaseButton extends PureComponent<BaseButtonProps, { pressed: boolean }> {
  static displayName = cnButton();
  override state = { pressed: false };
  readonly #element = { current: null as HTMLElement | null };

  override render(): ReactNode {
    const {
      as: Part = "button",
      type = "button",
      autoComplete = "off",
      pressKeys: _,
      prvntKeys: __,
      checked,
      progress,
      disabled,
      icon,
      iconLeft = icon,
      iconRight,
      addonBefore,
      addonAfter,
      innerRef,
      controlRef,
      view = "",
      theme = "",
      baseline: ___,
      pin: ____,
      width: _____,
      className,
      children,
      ...rest
    } = this.props;
    const { pressed } = this.state;
    // `#element` needs the element for `#handleClick`. A component in `as` gets the merged
    // reference as `innerRef` instead of `ref`.
    const reference = mergeAllRefs(this.#element, innerRef, controlRef);
    // The number 0 counts as text, but null, false, true and an empty string don't, so they leave
    // no empty text element behind.
    const hasText = children === 0 || (Boolean(children) && children !== true);
    // Reads the prop and not the variable, which falls back to `icon`. Next to text, `iconLeft`
    // gets "Button2-Icon_side_left", but `icon` gets no side.
    const isLeft = hasText && this.props.iconLeft;
    return (
      <Part
        {...rest}
        {...(typeof Part === "string" ? { ref: reference } : { innerRef: reference })}
        type={type}
        disabled={progress || disabled}
        className={classnames("tessel-button", cnButton({ checked, progress, pressed }, [className]))}
        data-view={VIEWS[view || theme] ?? "neutral"}
        onKeyDown={this.#handleKeyDown}
        onKeyUp={this.#handleKeyUp}
        onClick={this.#handleClick}
        onMouseDown={this.#handleMouseDown}
        onMouseUp={this.#handleMouseUp}
        onMouseLeave={this.#handleMouseLeave}
        onBlur={this.#handleBlur}
        aria-pressed={checked}
        aria-disabled={disabled}
        aria-busy={progress}
        autoComplete={autoComplete}
      >
        {addonBefore}
        {iconLeft && <ButtonIcon provider={iconLeft} side={isLeft ? "left" : undefined} />}
        {iconRight && <ButtonIcon provider={iconRight} side={hasText ? "right" : undefined} />}
        {hasText && <ButtonText>{children}</ButtonText>}
        {addonAfter}
      </Part>
    );
  }

  readonly #handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (this.#presses(event)) {
      this.setState({ pressed: true });
      // When a key goes down, its default action is prevented only if the key also presses the
      // button. `#handleKeyUp` has no such condition.
      if (this.#isPrevented(event)) event.preventDefault();
    }
    this.props.onKeyDown?.(event);
  };

  readonly #handleKeyUp = (event: KeyboardEvent<HTMLElement>) => {
    if (this.#isPrevented(event)) event.preventDefault();
    if (this.#presses(event)) this.#release();
    this.props.onKeyUp?.(event);
  };

  readonly #handleClick = (event: MouseEvent<HTMLElement>) => {
    // Makes up for the focus that `#handleMouseDown` may have prevented. It comes before the
    // caller's handler, so that `onClick` can still move the focus elsewhere.
    this.#element.current?.focus();
    this.props.onClick?.(event);
  };

  /** Prevents some browsers from focusing a surrounding element. The click then focuses the button. */
  readonly #handleMouseDown = (event: MouseEvent<HTMLElement>) => {
    // Also matches Chrome, whose user agent contains "Safari".
    if (/safari/i.test(navigator.userAgent)) event.preventDefault();
    this.setState({ pressed: true });
    this.props.onMouseDown?.(event);
  };

  readonly #handleMouseUp = (event: MouseEvent<HTMLElement>) => {
    this.#release();
    this.props.onMouseUp?.(event);
  };

  /**
   * If the pointer leaves while the mouse button is down, the mouse is released elsewhere, and the
   * button would stay pressed.
   */
  readonly #handleMouseLeave = (event: MouseEvent<HTMLElement>) => {
    this.#release();
    this.props.onMouseLeave?.(event);
  };

  /**
   * After the focus has moved, another element receives the key's release.
   */
  readonly #handleBlur = (event: FocusEvent<HTMLElement>) => {
    this.#release();
    this.props.onBlur?.(event);
  };

  /**
   * Costs no rendering if the button isn't pressed, because `PureComponent` compares the state.
   */
  #release(): void {
    this.setState({ pressed: false });
  }

  /**
   * An empty `pressKeys` list means that no key presses the button. Only a missing one selects
   * Space and Enter.
   */
  #presses({ keyCode }: KeyboardEvent): boolean {
    return isKeyCode(keyCode, this.props.pressKeys ?? [Keys.SPACE, Keys.ENTER]);
  }

  #isPrevented({ keyCode }: KeyboardEvent): boolean {
    return isKeyCode(keyCode, this.props.prvntKeys ?? []);
  }
}

interface ButtonIconProps {
  provider: IconProvider;
  side?: "left" | "right" | undefined;
  className?: string;
}

export function ButtonIcon({ provider, side, className }: ButtonIconProps): ReactNode {
  return provider(cnButton("Icon", { side }, [className]));
}

/** Truncates a string with an ellipsis if necessary. Other children have their own layout. */
export function ButtonText({ children, className, ...rest }: HTMLAttributes<HTMLSpanElement>) {
  // A number or a list, such as the children `{count} items`, doesn't get this class name.
  const line = typeof children === "string" ? "tessel-line" : undefined;
  return (
    <span {...rest} className={cnButton("Text", null, [line, className])}>
      {children}
    </span>
  );
}
