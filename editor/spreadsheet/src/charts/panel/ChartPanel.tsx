/*
 * Shows the chart selected in `chartSettingsStore` as a column of sections, or nothing if no chart
 * is selected. As an observer it renders again when the store's chart changes, and edits return
 * through the store's `change` or `changeTitle`, so the panel needs no copy of the chart. Of the
 * fields defined here, only the title is held as a draft while it is typed.
 */
import { Icon, Select, Switch, TextArea } from "@zorvy/design-system";
import { chartTypeOf, setChartLegend, setChartType } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { Fragment, type ReactNode } from "react";
import { useTextDraft } from "../../fields/useTextDraft.ts";
import { chartSettingsStore } from "../ChartSettingsStore.ts";
import { MAX_TITLE_LENGTH } from "../ChartTitleStore.ts";
import { chartTypes } from "../chartTypes.ts";
import { t } from "../messages.ts";
import { ChartColors } from "./ChartColors.tsx";
import { ChartData } from "./ChartData.tsx";
import "./ChartPanel.css";

/** The settings of the selected chart. Changes apply at once. */
export const ChartPanel = observer(() => {
  const { chart } = chartSettingsStore;
  if (!chart) return null;
  // An anchor index is unique only within its sheet, so the key needs both. The space matters:
  // without it, sheet 1 with anchor 10 and sheet 11 with anchor 0 would both give "110".
  const { sheet, anchorIndex, info, options } = chart;
  return (
    // Resets all fields and open sections when another chart is selected.
    <Fragment key={`${sheet} ${anchorIndex}`}>
      <Section title={t("data")} isOpen>
        <ChartData chart={chart} />
      </Section>
      <Section title={t("type")}>
        <Select
          label={t("type")}
          isLabelHidden
          testId="chart-type"
          items={chartTypes.flat().map(({ type, label, icon }) => ({ itemKey: type, label, icon }))}
          selectedKey={chartTypeOf(info)}
          onChange={(type) => chartSettingsStore.change("SetChartType", (...place) => setChartType(...place, type))}
        />
      </Section>
      <Section title={t("title")}>
        <Title text={options.title?.text ?? ""} />
      </Section>
      <Section title={t("legend")}>
        <Switch
          label={t("show_legend")}
          testId="chart-legend"
          isSelected={!!info.chart.legend}
          onChange={(display) =>
            chartSettingsStore.change("SetChartLegend", (...place) => setChartLegend(...place, { display }))
          }
        />
      </Section>
      <Section title={t("colors")}>
        <ChartColors chart={chart} />
      </Section>
    </Fragment>
  );
});

function Title({ text }: { text: string }) {
  // Used for the draft as well as for the error message, so that both keep to one limit. A title
  // of exactly `MAX_TITLE_LENGTH` is still accepted.
  const isWrong = ({ length }: string) => length > MAX_TITLE_LENGTH;
  const write = (title: string) => chartSettingsStore.changeTitle(title, "Sidebar");
  const draft = useTextDraft(text, write, { hasLines: true, isWrong });
  return (
    <TextArea
      {...draft}
      label={t("title")}
      isLabelHidden
      rows={1}
      testId="chart-title"
      error={isWrong(draft.value) ? t("title_too_long") : undefined}
    />
  );
}

/**
 * `isOpen` only sets the initial state. React doesn't write `open` again while the prop is
 * unchanged, so a section that the user has toggled stays as it is through later edits.
 */
function Section({ title, isOpen, children }: { title: string; isOpen?: boolean; children: ReactNode }) {
  return (
    <details className="zrv-chart-section" open={isOpen}>
      <summary>
        <Icon name="chevronRight" size="xs" />
        {title}
      </summary>
      <div>{children}</div>
    </details>
  );
}
