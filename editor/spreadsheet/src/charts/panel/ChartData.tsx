/*
 * Edits where a chart takes its data from, and the names and colours of its series. The ranges
 * come from `chart.ranges`, while names and colours are looked up in `chart.options`; the two are
 * matched by `idx`. Each edit passes a callback to `chartSettingsStore.change`, which supplies the
 * leading arguments of the sheet operation. Apart from the drafts of names, the only state here is
 * whether the field for a new series is open.
 */
import { Button, IconButton, Select, SortableList, TextField } from "@zorvy/design-system";
import { absoluteReferenceText } from "@zorvy/formulas";
import { rangeOf } from "@zorvy/ranges";
import {
  addSeriesFromRange,
  deleteSeries,
  moveSeries,
  replaceChartRanges,
  type SeriesEntry,
  setCategories,
  setSeriesColor,
  updateSeries,
} from "@zorvy/sheet-operations";
import { useState } from "react";
import { ColorField } from "../../fields/ColorField.tsx";
import { RangeField } from "../../fields/RangeField.tsx";
import { useTextDraft } from "../../fields/useTextDraft.ts";
import { findRange } from "../../selection/goToRange.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { chartSettingsStore, type SelectedChart } from "../ChartSettingsStore.ts";
import { t } from "../messages.ts";

type Direction = "columns" | "rows";

/** The ranges of the chart: the whole range, that of the categories, and those of the series. */
export function ChartData({ chart }: { chart: SelectedChart }) {
  // While this is true, a range field takes the place of the button. Choosing a range or leaving
  // the field brings the button back.
  const [isAdding, setAdding] = useState(false);
  // A chart may come without `ranges`. Then only an empty range field is shown, as everything
  // below it needs at least one series; `Series` relies on that when it reads `ranges!`.
  const { fullRange = [], allSeries = [], catRange, isVertical } = chart.ranges ?? {};
  // A new range leaves `vertical` undefined, so no direction is imposed on it. The direction list
  // does the reverse: it passes the same ranges again, with true for columns and false for rows.
  const replace = (ranges: typeof fullRange, vertical?: boolean) =>
    chartSettingsStore.change("SetChartRange", (...place) => replaceChartRanges(...place, ranges, vertical));
  return (
    <>
      <RangeField label={t("range")} testId="chart-range" value={fullRange} onChange={(paths) => replace(paths)} />
      {allSeries.length > 0 && (
        <>
          <Select<Direction>
            label={t("series_in")}
            testId="chart-direction"
            items={[
              { itemKey: "columns", label: t("in_columns") },
              { itemKey: "rows", label: t("in_rows") },
            ]}
            selectedKey={isVertical ? "columns" : "rows"}
            onChange={(direction) => replace(fullRange, direction === "columns")}
          />
          <RangeField
            label={t(chart.info.kind === "scatter" ? "x_values" : "categories")}
            testId="chart-categories"
            value={catRange ? [catRange] : []}
            onChange={([path]) =>
              chartSettingsStore.change("SetChartCategories", (...place) => setCategories(...place, path))
            }
          />
          <SortableList
            label={t("series")}
            items={allSeries}
            keyOf={({ idx }) => `${idx}`}
            nameOf={({ idx }) => nameIn(chart, idx)}
            onMove={(from, to) =>
              chartSettingsStore.change("MoveSeries", (...place) =>
                moveSeries(...place, { prevId: allSeries[from]!.idx, newId: allSeries[to]!.idx }),
              )
            }
          >
            {(series) => <Series chart={chart} series={series} />}
          </SortableList>
          {isAdding ? (
            <RangeField
              isWaiting
              label={t("new_series")}
              testId="new-series"
              value={[]}
              onChange={([path]) => {
                // The field closes even if it was left empty; in that case no series is added.
                setAdding(false);
                if (path) chartSettingsStore.change("AddSeries", (...place) => addSeriesFromRange(...place, path));
              }}
              onLeave={() => setAdding(false)}
            />
          ) : (
            <Button iconLeft="add" testId="add-series" onClick={() => setAdding(true)}>
              {t("add_series")}
            </Button>
          )}
        </>
      )}
    </>
  );
}

interface SeriesProps {
  chart: SelectedChart;
  series: SeriesEntry;
}

/**
 * Searches all layers, because a series may be drawn in any of them: the one with `idx` 2 is found
 * even if it is the first of the second layer. Returns `undefined` if no layer draws it.
 */
function drawnSeries({ options }: SelectedChart, idx: number) {
  return options.layers.flatMap((layer) => layer.series).find((own) => own.idx === idx);
}

/**
 * A series that isn't drawn or has no name gives an empty text, so the list and the draft have a
 * string to work with.
 */
function nameIn(chart: SelectedChart, idx: number): string {
  return drawnSeries(chart, idx)?.name ?? "";
}

/**
 * One row of the series list. An emptied colour or values field changes nothing, since both
 * handlers need a value before they call the store.
 */
function Series({ chart, series: { idx, dataPath } }: SeriesProps) {
  const { ranges, info } = chart;
  // The colours of a round chart belong to its slices and are set in `ChartColors`, so an empty
  // element stands where the colour field would be.
  const isRound = info.kind === "pie" || info.kind === "doughnut";
  // `nameOf` runs inside the callback, so a reference is looked up only when the store carries out
  // the change. `void` keeps the result of `updateSeries` from reaching the store.
  const name = useTextDraft(nameIn(chart, idx), (text) =>
    chartSettingsStore.change(
      "RenameSeries",
      (...place) => void updateSeries(...place, { index: idx, name: nameOf(text) }),
    ),
  );
  return (
    <div className="zrv-chart-series" data-series={idx}>
      {isRound ? (
        <span />
      ) : (
        <ColorField
          isSmall
          label={t("series_color")}
          testId={`series-color-${idx}`}
          value={drawnSeries(chart, idx)?.color}
          onChange={(color) =>
            color &&
            chartSettingsStore.change("SetSeriesColor", (...place) => setSeriesColor(...place, { index: idx, color }))
          }
        />
      )}
      <TextField {...name} label={t("series_name")} isLabelHidden testId={`series-name-${idx}`} />
      <IconButton
        icon="delete"
        label={t("delete_series")}
        // A chart without series would be invisible.
        isDisabled={ranges!.allSeries.length === 1}
        onClick={() => chartSettingsStore.change("DeleteSeries", (...place) => deleteSeries(...place, idx))}
      />
      <RangeField
        label={t("series_values")}
        isLabelHidden
        testId={`series-values-${idx}`}
        value={[dataPath]}
        onChange={([path]) =>
          path &&
          chartSettingsStore.change("SetSeriesValues", (...place) => void updateSeries(...place, { index: idx, path }))
        }
      />
    </div>
  );
}

/** A name that begins with "=" is a reference to the cell with the name. */
function nameOf(text: string): string {
  // If nothing is found for the text after "=", the name is kept as typed, with its "=".
  const path = text.startsWith("=") ? findRange(text.slice(1)) : undefined;
  // The first item of a path is the index of its sheet. The sheet's name goes into the reference,
  // so it doesn't depend on which sheet is active.
  return path ? `=${absoluteReferenceText(sheetsStore.sheets[path[0]]!.name!, rangeOf(path))}` : text;
}
