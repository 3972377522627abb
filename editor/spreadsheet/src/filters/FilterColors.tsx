/*
 * Lists the fill and font colours of a column with the number of cells for each. A click on a
 * colour filters by it, and further buttons sort one colour to the top or group the rows by
 * colour. The component keeps no state: choices are passed straight to the callbacks of its
 * parent.
 */
import { Button, ColorSwatch, IconButton } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import type { FilterColor, FilterColumnChoices, FilterColumnModel, SortOrder } from "@zorvy/sheet-operations";
import { t } from "./messages.ts";

interface Props {
  choices: FilterColumnChoices;
  /**
   * Called with `isCell` true for a fill colour and false for a font colour.
   */
  onFilter(color: NonNullable<FilterColumnModel["colorFilter"]>): void;
  onSort(order: SortOrder): void;
}

/** The colours of a column, which can be filtered by or sorted to the top. */
export function FilterColors({ choices, onFilter, onSort }: Props) {
  // A kind without colours renders no section. An entry without a colour can be filtered by, but
  // has no button for sorting it to the top, since that order needs a colour for `first`.
  const list = (kind: "cellColor" | "fontColor", colors: readonly FilterColor[]) =>
    colors.length > 0 && (
      <section aria-label={t(kind === "cellColor" ? "fill_color" : "font_color")}>
        <h3>{t(kind === "cellColor" ? "fill_color" : "font_color")}</h3>
        {colors.map(({ color, count }) => (
          <div key={color ?? ""} className="zrv-filter-color">
            <Button
              view="flat"
              data-color={color ?? "none"}
              title={t("show_color")}
              onClick={() => {
                actionTable.count("FilterSelectColor", "Popup");
                onFilter({ isCell: kind === "cellColor", value: color });
              }}
            >
              <ColorSwatch color={color} />
              <span>{color ?? t("no_color")}</span>
              <span className="zrv-filter-count">{count}</span>
            </Button>
            {color && (
              <IconButton
                icon="alignTop"
                label={t("color_first")}
                onClick={() => onSort({ color: kind, first: color })}
              />
            )}
          </div>
        ))}
        <Button view="flat" iconLeft="sortAscending" testId={`group-${kind}`} onClick={() => onSort({ color: kind })}>
          {t("group_by_color")}
        </Button>
      </section>
    );
  return (
    <>
      {list("cellColor", choices.fillColors)}
      {list("fontColor", choices.fontColors)}
    </>
  );
}
