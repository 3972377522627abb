/*
 * Edits the written values of a list as sortable rows of a colour, a text and a delete button. The
 * component keeps no copy of the items: each edit builds a new array and passes it to the draft
 * store, which supplies the items for the next render. Only the focus is tracked here, in a ref
 * that names the item whose field should take it once rendered. Keys and pasted text end up in the
 * same insert and remove steps as the buttons.
 */
import { Button, IconButton, SortableList, TextField, Typography } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { type ClipboardEvent, type KeyboardEvent, useRef } from "react";
import { ColorField } from "../../fields/ColorField.tsx";
import type { ListItem } from "./ListForm.ts";
import { t } from "./messages.ts";
import { validationDraftStore as draft } from "./ValidationDraftStore.ts";

/** The fields for the values of a list, one per value. Pasting several lines adds several values. */
export const ItemsField = observer(({ items }: { items: readonly ListItem[] }) => {
  const { faults } = draft;
  /** The key of the item whose field takes the focus when it is rendered. */
  const next = useRef(items.length === 1 && !items[0]!.text ? items[0]!.key : undefined);
  /** The text of the focused item before the user began to edit it. */
  const former = useRef("");
  const change = (changed: readonly ListItem[]) => draft.change({ items: changed });
  // Finds the item by identity, so it must come from the `items` of the current render. The others
  // keep their objects.
  const set = (item: ListItem, fields: Partial<ListItem>) =>
    change(items.map((other) => (other === item ? { ...item, ...fields } : other)));

  /** Inserts items after another one. */
  const insert = (index: number, texts: readonly string[], before = items) => {
    // One above the highest key in use: keys 0 and 3 give 4, and an empty list gives 0. Positions
    // wouldn't do as keys, because they change when items are moved or removed.
    const firstKey = Math.max(-1, ...before.map(({ key }) => key)) + 1;
    const added = texts.map((text, at) => ({ key: firstKey + at, text }));
    // Must be set before the change, whose render looks for this key. `texts` must not be empty,
    // or there is no last item to focus.
    next.current = added.at(-1)!.key;
    change([...before.slice(0, index + 1), ...added, ...before.slice(index + 1)]);
  };
  const remove = (index: number) => {
    // The focus goes to the item above, or to the one below if the first is removed.
    next.current = (items[index - 1] ?? items[index + 1])?.key;
    change(items.toSpliced(index, 1));
    actionTable.count("DataValidationListDeleteCriteria", "Sidebar");
  };

  const takeKey = (event: KeyboardEvent, index: number) => {
    // During composition with an input method, Enter confirms the composed text and must not add
    // an item.
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Enter") insert(index, [""]);
    else if (event.key === "Backspace" && !items[index]!.text && items.length > 1) remove(index);
    else return;
    // Keeps the browser from also acting on a key that has already changed the list. Other keys
    // have returned above and edit the text as usual.
    event.preventDefault();
  };
  const paste = (event: ClipboardEvent<HTMLInputElement>, index: number) => {
    const lines = event.clipboardData.getData("text/plain").split(/[\r\n\t]+/);
    // Blank lines are dropped, so a trailing line break adds no empty item. Tabs separate values
    // too, which splits cells copied from one row.
    const [first, ...others] = lines.filter((line) => line.trim());
    // A single value is left to the browser's own paste.
    if (!others.length) return;
    event.preventDefault();
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    // The first line replaces the selection in the field: pasting the lines "1" and "2" between
    // "ab" and "cd" gives "ab1cd", followed by a new item "2".
    const text = value.slice(0, selectionStart!) + first + value.slice(selectionEnd!);
    // The edited item goes in through `before`, so that both changes reach the draft in one array.
    // Two separate changes would each start from the same `items`, and the second would undo the
    // first.
    insert(index, others, items.with(index, { ...items[index]!, text }));
  };
  return (
    <>
      <SortableList
        label={t("values")}
        items={items}
        keyOf={({ key }) => `${key}`}
        nameOf={({ text }) => text}
        onMove={(from, to) => change(items.toSpliced(from, 1).toSpliced(to, 0, items[from]!))}
      >
        {(item, index) => (
          <div className="zrv-list-item">
            <ColorField
              isSmall
              label={t("color_of", { value: item.text })}
              emptyLabel={t("no_color")}
              testId={`item-color-${index}`}
              value={item.color}
              onChange={(color) => set(item, { color: color && `#${color}` })}
            />
            <TextField
              ref={(input) => {
                if (input && next.current === item.key) {
                  // Cleared at once, because this inline ref runs again on later renders and would
                  // pull the focus back.
                  next.current = undefined;
                  input.focus();
                }
              }}
              label={t("value")}
              isLabelHidden
              testId={`item-${index}`}
              value={item.text}
              error={faults.commas?.includes(item.key) ? t("comma") : undefined}
              onChange={(text) => set(item, { text })}
              onFocus={() => (former.current = item.text)}
              onBlur={() => {
                // Counts one edit per visit to the field, not one per keystroke, and none if the
                // text ends up as it was.
                if (item.text !== former.current) actionTable.count("DataValidationListChangeCriteria", "Sidebar");
              }}
              onKeyDown={(event) => takeKey(event, index)}
              onPaste={(event) => paste(event, index)}
            />
            <IconButton
              icon="delete"
              label={t("remove")}
              testId={`remove-item-${index}`}
              isDisabled={items.length === 1}
              onClick={() => remove(index)}
            />
          </div>
        )}
      </SortableList>
      {faults.items && (
        <Typography role="alert" color="danger">
          {t(faults.items)}
        </Typography>
      )}
      <Button iconLeft="add" testId="add-item" onClick={() => insert(items.length - 1, [""])}>
        {t("add_value")}
      </Button>
    </>
  );
});
