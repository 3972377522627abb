/*
 * Shows colour fields for the chart area and, for a pie or doughnut, one field for each slice of
 * its first series. The colours come from `options`, and a choice goes to
 * `chartSettingsStore.change` as a callback that adds the colour to the arguments the store
 * supplies. No colour is kept in state here, so the values passed to the fields change only with
 * the `chart` prop.
 */
import { VirtualList } from "@zorvy/design-system";
import { setChartBackground, setChartBorder, setPointColor } from "@zorvy/sheet-operations";
import { ColorField } from "../../fields/ColorField.tsx";
import { chartSettingsStore, type SelectedChart } from "../ChartSettingsStore.ts";
import { t } from "../messages.ts";

/**
 * In pixels and rows: 3 slices make the list 96 high, while 20 slices stop at 8 rows, or 256.
 */
const [ROW_HEIGHT, MAX_VISIBLE_ROWS] = [32, 8];
/** The colour shown for a background or border without a colour of its own. */
const DEFAULT_COLOR = "#FFFFFF";

/** The colours of the chart area, and of the slices of a pie. */
export function ChartColors({ chart: { options } }: { chart: SelectedChart }) {
  const { backgroundColor = DEFAULT_COLOR, borderColor = DEFAULT_COLOR } = options.chartArea;
  const [layer] = options.layers;
  const isRound = layer?.type === "pie" || layer?.type === "doughnut";
  // Other chart types, and a round chart without point colours, both end up with an empty list,
  // which hides the slices.
  const slices = (isRound && layer.series[0]?.pointColors) || [];
  // Edits name a series by its `idx`, not by its position. The 0 is never used for a change, since
  // without a first series there are no slices.
  const index = layer?.series[0]?.idx ?? 0;
  return (
    <div className="zrv-chart-colors">
      <ColorField
        label={t("background")}
        testId="chart-background"
        value={backgroundColor}
        onChange={(color = "FFFFFF") =>
          chartSettingsStore.change("SetChartBackground", (...place) => setChartBackground(...place, color))
        }
      />
      <ColorField
        label={t("border")}
        testId="chart-border"
        value={borderColor}
        onChange={(color = "FFFFFF") =>
          chartSettingsStore.change("SetChartBorder", (...place) => setChartBorder(...place, color))
        }
      />
      {slices.length > 0 && (
        <div style={{ height: ROW_HEIGHT * Math.min(slices.length, MAX_VISIBLE_ROWS) }}>
          <VirtualList
            label={t("slices")}
            items={slices.map((color, point) => ({ color, point }))}
            keyOf={({ point }) => `${point}`}
            usualHeight={ROW_HEIGHT}
            gap={0}
          >
            {({ color, point }) => (
              <ColorField
                label={options.labels[point] || `${point + 1}`}
                testId={`slice-${point}`}
                value={color}
                emptyLabel={t("no_color")}
                onChange={(chosen) =>
                  chartSettingsStore.change("SetPointColor", (...place) =>
                    setPointColor(...place, { index, point, color: chosen }),
                  )
                }
              />
            )}
          </VirtualList>
        </div>
      )}
    </div>
  );
}
