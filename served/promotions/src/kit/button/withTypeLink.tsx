/*
 * Turns a button of the type "link" into an `a` element, which loses its `href` and its place in
 * the tab order while it is disabled.
 */
import { addNoopener } from "../addNoopener.ts";
import { withBemMod } from "../bem/withBemMod.ts";
import { Keys } from "./Keys.ts";

/**
 * Space doesn't follow a link, so it must not make one look pressed.
 */
const PRESS_KEYS = [Keys.ENTER];

/** Renders a button with the type "link" as a link to `url`. */
export const withTypeLink = withBemMod(
  "Button2",
  { type: "link" },
  (Inner) =>
    ({ type: _, target, rel, url, disabled, tabIndex, ...rest }) => (
      <Inner
        {...rest}
        as="a"
        type={null}
        autoComplete={null}
        pressKeys={PRESS_KEYS}
        href={disabled ? undefined : url}
        tabIndex={disabled ? -1 : tabIndex}
        disabled={disabled}
        target={target}
        rel={addNoopener(target, rel)}
      />
    ),
);
