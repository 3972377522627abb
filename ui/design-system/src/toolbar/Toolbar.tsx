import { type ComponentProps, type FocusEvent, type KeyboardEvent, useRef } from "react";
import { classNames } from "../classNames.ts";
import { keepFocus } from "../focus/keepFocus.ts";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import "./Toolbar.css";

/**
 * A row of controls with a single tab stop, in which the arrow keys move. Focusing the toolbar focuses one of its
 * controls.
 */
export function Toolbar({ label, className, children, ...rest }: ComponentProps<"div"> & { label: string }) {
  const lastFocused = useRef<HTMLElement>(null);

  const handleFocus = ({ target, currentTarget: bar }: FocusEvent<HTMLElement>) => {
    if (target === bar) {
      const controls = controlsOf(bar);
      (controls.find((control) => control === lastFocused.current) ?? controls[0])?.focus();
    } else if (bar.contains(target)) {
      lastFocused.current = target;
      // Otherwise, Shift+Tab would focus the toolbar, which returns the focus to the control.
      bar.tabIndex = -1;
    }
  };

  return (
    <div
      role="toolbar"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the Tab key reaches the bar, which passes the focus to one of its controls.
      tabIndex={0}
      {...rest}
      className={classNames("tessel-toolbar", className)}
      onFocus={handleFocus}
      onBlur={(event) => (event.currentTarget.tabIndex = 0)}
      onKeyDown={moveFocus}
      onMouseDown={(event) => {
        const target = event.target as Element;
        if (event.currentTarget.contains(target) && !target.matches("input")) keepFocus(event);
      }}
      onPointerDown={(event) => (event.target as Element).closest(":disabled") && keepFocus(event)}
    >
      <ToolbarContext value>{children}</ToolbarContext>
    </div>
  );
}

/** A line between two groups of a toolbar. */
export function ToolbarDivider() {
  return <hr className="tessel-toolbar-divider" aria-orientation="vertical" />;
}

function controlsOf(bar: HTMLElement): HTMLElement[] {
  return [
    ...bar.querySelectorAll<HTMLElement>(":is(button, input):enabled:not([aria-hidden], [aria-hidden] *)"),
  ].filter((control) => control.checkVisibility({ checkVisibilityCSS: true }) && !control.closest("[inert]"));
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const controls = controlsOf(event.currentTarget);
  const index = controls.indexOf(event.target as HTMLElement);
  if (index < 0 || event.shiftKey || event.ctrlKey || event.metaKey || event.altKey || movesCaret(event)) return;
  const next = { ArrowLeft: index - 1, ArrowRight: index + 1, Home: 0, End: -1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  controls.at(next % controls.length)!.focus();
}

/**
 * Whether a field needs the arrow key itself. At the end of its text, or if all text is selected, the key moves to the
 * next control.
 */
function movesCaret({ target, key }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLInputElement)) return false;
  if (key === "ArrowLeft") return target.selectionStart !== 0;
  return key !== "ArrowRight" || target.selectionEnd !== target.value.length;
}
