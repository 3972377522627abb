/*
 * Shows one colour field for each value that the source cells offer, and writes the picked colours
 * into the draft of the validation. The choices are read from the workbook's model and the colours
 * come from the draft's form, so a pick goes to the draft and not to the workbook.
 */
import { VirtualList } from "@zorvy/design-system";
import type { RangePath } from "@zorvy/ranges";
import { listChoices, listKeyOf } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../../editing/CommandManager.ts";
import { ColorField } from "../../fields/ColorField.tsx";
import { t } from "./messages.ts";
import { validationDraftStore as draft } from "./ValidationDraftStore.ts";

const [ROW_HEIGHT, MAX_VISIBLE_ROWS] = [32, 8];

interface Props {
  source: RangePath;
  colors: ReadonlyMap<string, string>;
}

/** The colours of the values that a list takes from cells. */
export const SourceColors = observer(({ source, colors }: Props) => {
  const choices = listChoices(commandManager.model, { cells: source });
  // Texts are compared by their list keys here and in `set`, so that a colour is found even if its
  // text is written differently in the cell.
  const known = new Map([...colors].map(([text, color]) => [listKeyOf(text), color]));
  const set = (text: string, color: string | undefined) => {
    const others = [...colors].filter(([other]) => listKeyOf(other) !== listKeyOf(text));
    // The form's map is read-only, so a pick replaces it with a new one. Without a colour, the
    // entry is left out.
    draft.change({ colors: new Map(color ? [...others, [text, `#${color}`]] : others) });
  };
  if (!choices.length) return null;
  return (
    <div className="zrv-source-colors" style={{ height: ROW_HEIGHT * Math.min(choices.length, MAX_VISIBLE_ROWS) }}>
      <VirtualList label={t("colors")} items={choices} keyOf={({ text }) => text} usualHeight={ROW_HEIGHT} gap={0}>
        {({ text }) => (
          <ColorField
            label={text}
            emptyLabel={t("no_color")}
            testId={`source-color-${text}`}
            value={known.get(listKeyOf(text))}
            onChange={(color) => set(text, color)}
          />
        )}
      </VirtualList>
    </div>
  );
});
