import type { ComponentProps, ElementType, KeyboardEvent, MouseEvent, Ref } from "react";
import { blockClass } from "./blockClass.ts";
import { Keys } from "./button/Keys.ts";
import { noopener } from "./noopener.ts";
import "./Link.css";

export interface LinkProps extends Omit<ComponentProps<"a">, "ref" | "type"> {
  /** An "a" with an address and a "span" without one, unless said otherwise. */
  as?: ElementType;
  type?: "button";
  theme?: "black" | "ghost" | "normal" | "outer" | "pseudo" | "strong";
  view?: "default";
  /** Makes it do something in the page in place of leading away. */
  pseudo?: boolean;
  /** Takes it out of the order of the keyboard. It still leads where it leads. */
  disabled?: boolean;
  innerRef?: Ref<HTMLElement>;
  /** For callers that have no `innerRef`. */
  controlRef?: Ref<HTMLElement>;
}

/** Words, a strip or a picture that lead somewhere. */
export function Link(props: LinkProps) {
  const { as, theme, view, pseudo, disabled, innerRef, controlRef, className, tabIndex, rel, ...rest } = props;
  const Element: ElementType = as ?? (rest.href ? "a" : "span");
  return (
    <Element
      {...rest}
      {...(pseudo && stayingHere(rest))}
      ref={innerRef ?? controlRef}
      rel={noopener(rest.target, rel)}
      aria-disabled={disabled}
      tabIndex={disabled ? -1 : tabIndex}
      className={blockClass("Link", { pseudo, theme, view }, className)}
    />
  );
}

function stayingHere({ onClick, onKeyDown }: Pick<LinkProps, "onClick" | "onKeyDown">) {
  return {
    onClick(event: MouseEvent<HTMLAnchorElement>) {
      event.preventDefault();
      onClick?.(event);
    },
    onKeyDown(event: KeyboardEvent<HTMLAnchorElement>) {
      // The page would scroll.
      if (event.keyCode === Keys.SPACE) event.preventDefault();
      onKeyDown?.(event);
    },
  };
}
