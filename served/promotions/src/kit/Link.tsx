import type { ComponentProps, ElementType, KeyboardEvent, MouseEvent, Ref } from "react";
import { addNoopener } from "./addNoopener.ts";
import { blockClass } from "./blockClass.ts";
import { Keys } from "./button/Keys.ts";
import "./Link.css";

export interface LinkProps extends Omit<ComponentProps<"a">, "ref" | "type"> {
  /** The default is "a" with an address, and "span" without one. */
  as?: ElementType;
  type?: "button";
  theme?: "black" | "ghost" | "normal" | "outer" | "pseudo" | "strong";
  view?: "default";
  /** Whether the link performs an action in the page instead of navigating. */
  pseudo?: boolean;
  /** Removes the link from the tab order. It can still be clicked. */
  disabled?: boolean;
  innerRef?: Ref<HTMLElement>;
  /** For callers that don't support `innerRef`. */
  controlRef?: Ref<HTMLElement>;
}

/** A link, for example with text, a bar or a picture. */
export function Link(props: LinkProps) {
  const { as, theme, view, pseudo, disabled, innerRef, controlRef, className, tabIndex, rel, ...rest } = props;
  const Element: ElementType = as ?? (rest.href ? "a" : "span");
  return (
    <Element
      {...rest}
      {...(pseudo && preventNavigation(rest))}
      ref={innerRef ?? controlRef}
      rel={addNoopener(rest.target, rel)}
      aria-disabled={disabled}
      tabIndex={disabled ? -1 : tabIndex}
      className={blockClass("Link", { pseudo, theme, view }, className)}
    />
  );
}

function preventNavigation({ onClick, onKeyDown }: Pick<LinkProps, "onClick" | "onKeyDown">) {
  return {
    onClick(event: MouseEvent<HTMLAnchorElement>) {
      event.preventDefault();
      onClick?.(event);
    },
    onKeyDown(event: KeyboardEvent<HTMLAnchorElement>) {
      // Prevents the page from scrolling.
      if (event.keyCode === Keys.SPACE) event.preventDefault();
      onKeyDown?.(event);
    },
  };
}
