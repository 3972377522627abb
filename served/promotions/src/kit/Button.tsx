import { Button as Base, type ButtonProps as BaseProps, type ButtonView, classNames } from "@zorvy/design-system";
import type { ComponentProps } from "react";
import { blockClass } from "./blockClass.ts";
import { noopener } from "./noopener.ts";
import "./Button.css";

const VIEWS: Readonly<Record<string, ButtonView>> = {
  action: "brand",
  brand: "brand",
  clear: "flat",
  default: "neutral",
  premium: "brand",
  pseudo: "neutral",
  raised: "neutral",
};

export interface ButtonProps extends Omit<BaseProps, "view" | "size" | "type"> {
  /** "action", "brand", "clear", "default", "premium", "pseudo" or "raised". What else a service names is "default". */
  view?: string | undefined;
  size?: "s" | "m" | "l" | "xl" | "xxl";
  /** Whether it fills its row. */
  width?: "max" | undefined;
  /** The shape of its two ends. */
  pin?: "circle-circle";
  /** What it has begun goes on. It can't be pressed again until that is over. */
  progress?: boolean;
  /** "link" makes it a link to `url`. */
  type?: "button" | "submit" | "link";
  url?: string;
  target?: string;
  rel?: string;
}

/** The button of all promotions. One that shows only an icon has it as its child, and needs an `aria-label`. */
export function Button(props: ButtonProps) {
  const { view: name, size = "m", width, pin, progress, type = "button", url, target, rel, className, ...rest } = props;
  const view = name && Object.hasOwn(VIEWS, name) ? name : "default";
  const names = blockClass("Button2", { view, size, width, pin, progress }, className);
  const children = (
    <>
      {view === "premium" && <PremiumBackground progress={progress} />}
      {typeof rest.children === "string" ? <span className="tessel-line">{rest.children}</span> : rest.children}
    </>
  );
  if (type !== "link") {
    const isDisabled = rest.isDisabled || progress;
    return (
      <Base {...rest} type={type} view={VIEWS[view]!} isDisabled={isDisabled} aria-busy={progress} className={names}>
        {children}
      </Base>
    );
  }
  const { isDisabled, isPressed, iconLeft, iconRight, testId, ...link } = rest;
  return (
    <a
      {...(link as ComponentProps<"a">)}
      data-testid={testId}
      href={isDisabled ? undefined : url}
      target={target}
      rel={noopener(target, rel)}
      tabIndex={isDisabled ? -1 : link.tabIndex}
      aria-disabled={isDisabled}
      aria-busy={progress}
      className={classNames("tessel-button", names)}
      data-view={VIEWS[view]}
      data-size="md"
    >
      {children}
    </a>
  );
}

/** Lights that move behind the words. */
function PremiumBackground({ progress }: { progress: boolean | undefined }) {
  return (
    <span className="Button2-Background" aria-hidden>
      <span className="Button2-Layer1" />
      <span className="Button2-Layer2" />
      <span className="Button2-Layer3" />
      {progress && <span className="Button2-LayerProgress" />}
    </span>
  );
}
