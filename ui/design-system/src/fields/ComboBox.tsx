import { type KeyboardEvent, use, useId, useMemo, useRef, useState } from "react";
import { classNames } from "../classNames.ts";
import { ToolbarContext } from "../focus/ToolbarContext.ts";
import { Icon } from "../icons/Icon.tsx";
import { layerStack } from "../layers/LayerStack.ts";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import { rowsOf } from "../menus/sectionsOf.ts";
import { Popover } from "../popover/Popover.tsx";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import { ComboList, optionId } from "./ComboList.tsx";
import type { FieldProps } from "./Field.tsx";
import { TextField } from "./TextField.tsx";
import { rowStepOfKey, useActiveRow } from "./useActiveRow.ts";

export interface ComboBoxProps extends FieldProps {
  /** The text while the user isn't typing. Empty for a selection with several values. */
  value: string;
  /**
   * Returns the rows for the typed text, or all rows before the user types. Their `onAction` is called when they are
   * chosen. Only called while the list is open.
   */
  items(typed: string | undefined): MenuEntries;
  /**
   * Called when the user has entered a text instead of choosing a row. Returning `false` rejects the text: it stays in
   * the field, which is marked as invalid.
   */
  onEnterText?(text: string): boolean;
  /** Whether Enter chooses the first row. For lists that are filtered by the typed text. */
  prefersFirstRow?: boolean;
  placeholder?: string;
}

/**
 * A text field with a list. In a toolbar, the focus returns to the document afterwards, and leaving the field discards
 * the text. In a form, leaving the field accepts the text.
 */
export function ComboBox({ value, items, onEnterText, prefersFirstRow, ...field }: ComboBoxProps) {
  const isInToolbar = use(ToolbarContext);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  const [isOpen, setOpen] = useState(false);
  const [typed, setTyped] = useState<string>();
  const [isRefused, setRefused] = useState(false);

  const entries = useMemo(() => (isOpen ? items(typed) : []), [isOpen, items, typed]);
  const rows = rowsOf(entries).filter((row) => !row.isDisabled);
  const suggested = typed === undefined ? rows.find((row) => row.isSelected) : prefersFirstRow && typed && rows[0];
  const { active, walk, point } = useActiveRow(rows, suggested || undefined);

  const reset = (text?: string) => {
    setOpen(text !== undefined);
    setTyped(text);
    point(undefined);
    setRefused(false);
  };

  const finish = () => {
    reset();
    if (isInToolbar) layerStack.focusDocument();
  };

  const choose = (row: MenuItem) => {
    finish();
    row.onAction?.();
  };

  const enter = () => {
    if (active) choose(active);
    else if (typed === undefined || onEnterText?.(typed)) finish();
    else setRefused(true);
  };

  const leave = () => {
    // A row that is only under the pointer isn't chosen.
    if (!isInToolbar && typed !== undefined) {
      if (suggested) suggested.onAction?.();
      else onEnterText?.(typed);
    }
    reset();
  };

  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // The list must close before the focus moves, because Tab would otherwise enter it.
    if (event.key === "Tab") return leave();
    const steps = rowStepOfKey(event.key);
    if (steps && isOpen) walk(steps);
    else if (steps) setOpen(true);
    else if (event.key === "Enter" && (isOpen || isInToolbar)) enter();
    else return;
    event.preventDefault();
  };

  const openByPointer = () => {
    input.current!.focus();
    input.current!.select();
    setOpen(true);
  };

  return (
    <>
      <TextField
        {...field}
        {...(field.isLabelHidden && tooltipAttributes({ content: field.label }))}
        {...(isRefused && { "aria-invalid": true })}
        ref={input}
        className={classNames("tessel-combo-box", field.className)}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={active && optionId(listId, active)}
        value={typed ?? value}
        onChange={reset}
        onKeyDown={handleKey}
        onFocus={(event) => event.target.select()}
        onBlur={leave}
        onMouseDown={(event) => {
          // The first click selects the text, and later ones place the caret.
          if (isOpen || event.button) return;
          event.preventDefault();
          openByPointer();
        }}
        endSlot={
          <span
            className="tessel-combo-arrow"
            aria-hidden
            onMouseDown={(event) => {
              event.preventDefault();
              if (isOpen) finish();
              else if (!field.isDisabled) openByPointer();
            }}
          >
            <Icon name="chevronDown" size="xs" />
          </span>
        }
      />
      {isOpen && (
        <Popover
          isOpen
          needsSelection
          onOpenChange={finish}
          anchor={input.current!.parentElement!}
          label={field.label}
          className="tessel-combo-popover"
          takesFocus={false}
          closeOnInteractOutside={false}
        >
          <ComboList
            key={typed}
            id={listId}
            label={field.label}
            {...{ entries, active }}
            onPoint={point}
            onChoose={choose}
          />
        </Popover>
      )}
    </>
  );
}
