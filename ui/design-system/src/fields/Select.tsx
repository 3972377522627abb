/*
 * Renders two fields that open a popup list, one for a single row and one for several. Both turn
 * their selection props into an array of rows and pass it to a shared field, which reports choices
 * as an array of keys that each wrapper converts for its own callback. The shared field owns the
 * open state and changes it through one handler, so that the focus keeper follows each opening and
 * closing. The popup's rows are a component of their own, whose mounting notifies the layer stack.
 */
import { Select as Base } from "@base-ui/react/select";
import { Fragment, type ReactNode, useLayoutEffect, useState } from "react";
import { useToolbarTabIndex } from "../focus/ToolbarContext.ts";
import { Icon } from "../icons/Icon.tsx";
import { layerStack } from "../layers/LayerStack.ts";
import { PopupFocusKeeper } from "../layers/PopupFocusKeeper.ts";
import { positioning } from "../layers/positioning.ts";
import { useLayer } from "../layers/useLayer.ts";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import { MenuRow } from "../menus/MenuRow.tsx";
import { rowsOf, sectionsOf } from "../menus/sectionsOf.ts";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import { Field, type FieldProps } from "./Field.tsx";

interface ListProps extends FieldProps {
  items: MenuEntries;
  /** Shown while nothing is selected. */
  placeholder?: string;
  /** Width of the list in pixels, or "fit" for the width of the field. By default, the list fits its rows. */
  popupWidth?: number | "fit";
}

export interface SelectProps<Key extends string> extends ListProps {
  /** By default, the row with `isSelected` is selected. */
  selectedKey?: Key;
  /** The `onAction` of the row is called, too. */
  onChange?(key: Key): void;
}

/** A field for choosing one row of a list. */
export function Select<Key extends string>({ selectedKey, onChange, ...list }: SelectProps<Key>) {
  const rows = rowsOf(list.items);
  // A `selectedKey` without a matching row selects nothing and shows the placeholder. `isSelected`
  // counts only while the key is `undefined`.
  const selected = rows.find((row) => (selectedKey === undefined ? row.isSelected : row.itemKey === selectedKey));
  // The shared field passes an array even for a single choice, so the first key is taken.
  // `onChange` runs before the action of the row.
  const choose = ([key]: string[]) => {
    onChange?.(key as Key);
    rows.find((row) => row.itemKey === key)?.onAction?.();
  };
  return <SelectField {...list} selected={selected ? [selected] : []} onChange={choose} />;
}

export interface MultiSelectProps<Key extends string> extends ListProps {
  selectedKeys: readonly Key[];
  onChange(keys: Key[]): void;
}

/** A field for choosing any number of rows. Its list stays open after a choice. */
export function MultiSelect<Key extends string>({ selectedKeys, onChange, ...list }: MultiSelectProps<Key>) {
  // Filtering the rows, not the keys, gives the labels the order of the list. Keys without a row
  // are dropped here and don't reach the library.
  const selected = rowsOf(list.items).filter((row) => selectedKeys.includes(row.itemKey as Key));
  return <SelectField {...list} isMultiple selected={selected} onChange={(keys) => onChange(keys as Key[])} />;
}

/**
 * `selected` holds at most one row unless `isMultiple` is set. An empty array means that nothing
 * is selected.
 */
function SelectField(
  props: ListProps & { isMultiple?: boolean; selected: MenuItem[]; onChange(keys: string[]): void },
) {
  const { items, placeholder, popupWidth, isMultiple = false, selected, onChange, ...field } = props;
  const [isOpen, setOpen] = useState(false);
  // The initializer function creates one keeper for the lifetime of the field, so the opener
  // remembered on opening is still known on closing.
  const [keeper] = useState(() => new PopupFocusKeeper());
  const tabIndex = useToolbarTabIndex();
  const keys = selected.map((row) => row.itemKey);

  // Called by the library and by the layer. The opener is remembered on opening, because closing
  // depends on it to return the focus.
  const handleOpenChange = (opens: boolean) => {
    setOpen(opens);
    if (opens) keeper.rememberOpener();
    else keeper.returnFocusLater();
  };
  // Unlike an ordinary closing, this also returns the focus at once instead of only later.
  const finish = () => {
    handleOpenChange(false);
    keeper.returnFocus();
  };
  useLayer(isOpen, () => handleOpenChange(false), { finish });

  return (
    <Field {...field}>
      {(control) => (
        <Base.Root<string, boolean>
          modal={false}
          multiple={isMultiple}
          disabled={field.isDisabled}
          open={isOpen}
          onOpenChange={handleOpenChange}
          value={isMultiple ? keys : (keys[0] ?? null)}
          // The library reports `null` if the selected value is removed from the list, which isn't a choice by the
          // user.
          onValueChange={(value) => value !== null && onChange([value].flat())}
        >
          <Base.Trigger
            {...control}
            {...(field.isLabelHidden && tooltipAttributes({ content: field.label }))}
            className="tessel-control tessel-select"
            tabIndex={tabIndex ?? 0}
          >
            {!isMultiple && (selected[0]?.startSlot ?? (selected[0]?.icon && <Icon name={selected[0].icon} />))}
            <span className="tessel-line" data-placeholder={selected.length ? undefined : ""}>
              {selected.length ? listLabels(selected) : placeholder}
            </span>
            <Icon name="chevronDown" size="xs" />
          </Base.Trigger>
          <Base.Portal>
            <Base.Positioner {...positioning("bottom-start", 4)} alignItemWithTrigger={false}>
              <Base.Popup
                className="tessel-floating tessel-menu tessel-list"
                style={{ width: popupWidth === "fit" ? "var(--anchor-width)" : popupWidth }}
                aria-label={field.label}
                finalFocus={false}
              >
                <Options items={items} selectedKeys={keys} />
              </Base.Popup>
            </Base.Positioner>
          </Base.Portal>
        </Base.Root>
      )}
    </Field>
  );
}

function Options({ items, selectedKeys }: { items: MenuEntries; selectedKeys: string[] }) {
  // The empty dependency list runs this once per mount, after the rows are in the DOM and before
  // the browser paints.
  useLayoutEffect(() => layerStack.requireSelection(), []);
  // The inner `items` shadows the prop and holds only the rows of one section.
  return sectionsOf(items).map(({ itemKey, label, items, hasLineAbove }) => (
    <Base.Group key={itemKey}>
      {hasLineAbove && <div className="tessel-menu-divider" />}
      {label && <Base.GroupLabel className="tessel-menu-heading">{label}</Base.GroupLabel>}
      {items.map((item) => (
        <Base.Item
          key={item.itemKey}
          value={item.itemKey}
          className="tessel-menu-item"
          disabled={item.isDisabled}
          data-testid={item.testId}
          {...item.attributes}
        >
          <MenuRow item={item} isTicked={selectedKeys.includes(item.itemKey)} />
        </Base.Item>
      ))}
    </Base.Group>
  ));
}

function listLabels(rows: MenuItem[]): ReactNode {
  // Labels are joined as nodes, with a separator before each one but the first: two rows give
  // "Heading 2, Heading 3".
  return rows.map(({ itemKey, label }, index) => (
    <Fragment key={itemKey}>
      {index > 0 && ", "}
      {label}
    </Fragment>
  ));
}
